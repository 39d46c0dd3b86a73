import { openDatabase } from '../backend/database/index.ts'
import { randomPassword, signUp } from './backend.ts'

/** Fills an empty data folder with a business to try the app with, and prints its login. */
const db = openDatabase(process.env.DATA_DIR || 'data')
if (db.one('select 1 from account limit 1')) {
  console.error('数据目录已有账号，演示数据只能写入空目录（DATA_DIR）。')
  process.exit(1)
}

const password = randomPassword()
const owner = await signUp(db, { username: 'demo', password, nickname: '陈晓梅' })
const { id } = await owner.call('company/createCompany', {
  name: '宏达粮油副食商行',
  contact: '陈晓梅',
  telephone: '0571-88231066',
  trade: 11,
})
owner.company = id

for (const name of ['袋', '盒', '提', '罐', '斤'])
  await owner.call('goodsv2/units/saveUnit', { data: { name }, id: '' })

for (const name of ['金龙鱼', '福临门', '海天', '李锦记', '中粮', '太太乐', '千禾', '康师傅', '统一', '农夫山泉']) {
  await owner.call('goodsv2/brand/saveBrand', { data: { name }, id: '' })
}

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
for (const [name, children] of Object.entries(CATEGORIES)) {
  await owner.call('goodsv2/category/saveCategory', { data: { name, pid: '' }, id: '' })
  const top: { _id: string; name: string }[] = await owner.call('goodsv2/category/listCategory', { parentId: '' })
  const pid = top.find((row) => row.name === name)!._id
  for (const child of children)
    await owner.call('goodsv2/category/saveCategory', { data: { name: child, pid }, id: '' })
}

db.close()
console.info(`演示账号 demo，密码 ${password}`)
