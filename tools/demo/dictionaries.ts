/*
 * Fills a company's units, brands and goods categories by calling the save actions one after
 * another. Categories are two levels deep: a top one is saved with an empty pid, looked up again
 * for its id, and that id becomes the pid of its children.
 */
import type { Caller } from '../../backend/caller.ts'

const CATEGORIES: Record<string, string[]> = {
  粮油调味: ['大米', '面粉', '食用油', '酱油醋', '调味料'],
  方便速食: ['方便面', '挂面', '罐头'],
  休闲零食: ['饼干', '坚果', '糖果'],
  酒水饮料: ['白酒', '啤酒', '饮料', '饮用水'],
  日化纸品: ['抽纸', '洗涤用品'],
  干货腌腊: ['菌菇', '腊味'],
  冷冻食品: ['水饺汤圆', '丸子'],
  厨房用具: [],
}

/** Units, brands and categories of a grocery wholesaler. */
export async function fillDictionaries(owner: Caller): Promise<void> {
  for (const name of ['袋', '盒', '提', '罐', '斤'])
    await owner.call('goodsv2/units/saveUnit', { data: { name }, id: '' })

  for (const name of ['金龙鱼', '福临门', '海天', '李锦记', '中粮', '太太乐', '千禾', '康师傅', '统一', '农夫山泉']) {
    await owner.call('goodsv2/brand/saveBrand', { data: { name }, id: '' })
  }

  for (const [name, children] of Object.entries(CATEGORIES)) {
    await owner.call('goodsv2/category/saveCategory', { data: { name, pid: '' }, id: '' })
    const top: { _id: string; name: string }[] = await owner.call('goodsv2/category/listCategory', { parentId: '' })
    // Found by name, so a top name should occur just once in the company's list; the first match
    // wins.
    const pid = top.find((row) => row.name === name)!._id
    for (const child of children)
      await owner.call('goodsv2/category/saveCategory', { data: { name: child, pid }, id: '' })
  }
}
