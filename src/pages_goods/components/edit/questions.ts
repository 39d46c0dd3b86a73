import type { GoodsAnswers } from '@/api/goodsv2'
import { common } from '@/common/common'
import { addedSpecs } from '@/common/goodsUtils'
import { errorRegistry, type ApiReply } from '@/common/http'
import { messages, pages } from '@/host'
import { routes } from '@/common/routes'
import type { BarcodeGoods, GoodsData } from '@/records/goods'

type Counted = Pick<GoodsData, 'unit' | 'unit_list' | 'spec_list'>

/** Lets the user choose one of a few texts once he has read what it is about; nothing when he gives up. */
async function choose(title: string, content: string, texts: string[]): Promise<string | undefined> {
  const { confirmed } = await messages.ask({ title, content, confirmText: '选择' })
  return confirmed ? messages.choose(texts) : undefined
}

/**
 * What a changed goods means for the stock and documents that are there, which only the user can tell. Nothing when he
 * gives up.
 */
export async function askAnswers(before: Counted, after: Counted): Promise<GoodsAnswers | undefined> {
  const answers: GoodsAnswers = {}
  const has = ({ unit_list }: Counted, name: string) => unit_list.some(({ unit }) => unit === name)
  if (before.unit !== after.unit && !has(before, after.unit) && !has(after, before.unit)) {
    const same = `只是改名：1${before.unit} = 1${after.unit}`
    const content = `基本单位由“${before.unit}”改为“${after.unit}”。只是换个名称，还是另一种计量？`
    const chosen = await choose('基本单位已修改', content, [same, '另一种计量单位'])
    if (!chosen) return undefined
    answers.isOtherMeasure = chosen !== same
  }
  const belongs: string[] = []
  for (const place of addedSpecs(before.spec_list, after.spec_list)) {
    const { name, values } = after.spec_list[place]!
    const content = `商品增加了“${name}”。原有的库存、批次和单据属于哪一个？`
    const chosen = await choose(`原有库存的${name}`, content, values)
    if (!chosen) return undefined
    belongs.push(chosen)
  }
  return belongs.length ? { ...answers, belongs } : answers
}

/** Says which article has a code already, and leads there. */
export async function offerOwner({ name, goods_id }: Partial<BarcodeGoods>): Promise<void> {
  const question = {
    title: '编号已被使用',
    content: `“${name}”已使用该编号。`,
    confirmText: '查看商品',
    cancelText: '知道了',
  }
  if ((await messages.ask(question)).confirmed) void pages.push(`${routes.goods.detail}?id=${goods_id}`)
}

// What stands in the way is too much for a text that goes by itself.
errorRegistry.register('specs-held', ({ message }) => void common.alert(message))

// The form asks instead.
errorRegistry.register('code-taken', () => {})
/** Whether the goods is saved though another one has a code of it: a scanned code finds only one of them. */
export async function mayShareCodes({ code, message }: ApiReply): Promise<boolean> {
  if (code !== 'code-taken') return false
  const question = { title: '编号已被使用', content: `${message}。仍要保存吗？`, confirmText: '仍要保存' }
  return (await messages.ask(question)).confirmed
}
