import type { Ref } from 'vue'
import { ordersApi } from '@/api/orders'
import { deliverOrders } from '@/api/salesv2'
import { getSimpleOrdersList } from '@/api/stockv2'
import { common } from '@/common/common'
import { config } from '@/common/config'
import { paperPage } from '@/common/orders/paperPages'
import { confirm } from '@/common/confirm'
import { toldByRequestLayer, type ApiReply } from '@/common/http'
import { trades } from '@/common/orders/kinds'
import { isResized, leftToMove, resizedText } from '@/common/orders/lines'
import { allows, type TradeAction } from '@/common/orders/rules'
import { settleForm, settleWays } from '@/common/orders/settleWays'
import { $hasPermission, ruleUser } from '@/app/authorize'
import { routes } from '@/common/routes'
import { getParams } from '@/common/text'
import { pages } from '@/host'
import type { Orders, OrdersLink } from '@/records/orders'
import type { ActionSheetItem, ActionSheetOptions } from '../../kit/au-action-sheet/au-action-sheet.vue'
import type { ShareMenu, ShareOptions } from '../../kit/aux-share/aux-share.vue'
import { parties, type OrdersListTable } from './list'

/** What the page of a list lends to its buttons. */
interface Page {
  dataList: Ref<Orders[]>
  refresh(): unknown
  /** Whether it shows documents of some states only. */
  hasStates(): boolean
  sheet(options: ActionSheetOptions): void
  /** Asks for the warehouse through which all goods go. */
  warehouse(chosen: (warehouse: { value: string }) => unknown): void
  share(options: ShareOptions): void
  copyText(orders: Orders): void
  /** Opens what an order may be given later; sales alone have it. `change` leads to where it gets another customer. */
  supplement(orders: Orders, done: () => unknown, change?: () => unknown): void
}

export interface CardButton {
  text: string
  /** The document waits for it. */
  isStep?: boolean
  run(orders: Orders): unknown
}

/** What the buttons of a trade document do, and which of them it offers to whom. */
export function ordersMixin(list: OrdersListTable, page: Page) {
  const { kind } = list
  const { party, goods, isRefund } = trades[kind]
  const api = ordersApi(kind)
  const { dataList, sheet } = page

  const may = (action: TradeAction, orders: Orders): boolean => allows(kind, action, orders, ruleUser)
  const partyId = (orders: Orders) => (party === 'store' ? orders.store_id : orders.supplier_id) ?? ''

  const takeOff = (orders: Orders) => (dataList.value = dataList.value.filter(({ _id }) => _id !== orders._id))
  /** Reads one document again. Meanwhile it may stand elsewhere in the list, or have gone. */
  async function quietingUpdateOrders(orders: Orders): Promise<void> {
    orders.dataLoading = true
    try {
      const { data } = await api.getOrders(orders._id)
      // Only the list of all documents has those that were voided.
      if (data.state === -1 && orders.state !== -1 && page.hasStates()) return void takeOff(orders)
      const place = dataList.value.findIndex(({ _id }) => _id === orders._id)
      if (place >= 0) dataList.value[place] = data
    } catch (failure) {
      // Told by the request layer.
      if ((failure as ApiReply).code === 'document-gone') takeOff(orders)
    } finally {
      // Somebody may be choosing the warehouse for it meanwhile.
      orders.dataLoading = false
    }
  }
  const readSoon = (orders: Orders) => common.delay(500, () => quietingUpdateOrders(orders))
  /** What is done to the document on a page of its own, or on one that follows, shows on its card. */
  let opened = ''
  function openPage(address: string, orders: Orders) {
    opened = orders._id
    return pages.push(address, { refreshData: () => quietingUpdateOrders(orders) })
  }
  function readOpened() {
    const orders = dataList.value.find(({ _id }) => _id === opened)
    if (orders && !orders.dataLoading) void quietingUpdateOrders(orders)
  }

  /** From the tap until it has been read again the card takes no other: a second tap would meet another state. */
  async function step(orders: Orders, run: () => Promise<ApiReply>, said = ''): Promise<void> {
    if (orders.dataLoading) return
    orders.dataLoading = true
    const reply = await toldByRequestLayer(run())
    // What the card offers may be out of date.
    if (!reply) return quietingUpdateOrders(orders)
    common.msg(reply.message || said, 1500, false, 'success')
    readSoon(orders)
  }

  const approvedOrders = (orders: Orders) => step(orders, () => api.approvedOrders(orders), list.approved)
  const completedOrders = (orders: Orders) => step(orders, () => api.completeOrders(orders), list.completed)

  // Goods -----------------------------------------------------------------------------------------------------------

  function openStockForm(orders: Orders): void {
    const form = goods === '出库' ? routes.stock.stockOut : routes.stock.stockInto
    void openPage(form + getParams({ ordersId: orders._id, ordersType: kind }), orders)
  }
  async function moveAll(orders: Orders): Promise<void> {
    // Whoever hands over boxes of today would be some bottles off.
    const resized = orders.orders_goods?.filter((line) => leftToMove(line) && isResized(line)).map(resizedText) ?? []
    const content = `${resized.join('；')}。\n将按下单时的数量${goods}，是否继续？`
    if (resized.length && !(await confirm({ title: `全部${goods}`, content }))) return
    page.warehouse(({ value }) => step(orders, () => api.applyStockOrders(orders, value), `${goods}成功`))
  }

  function applyStockOrders(orders: Orders): void {
    // Serial numbers and batches are picked in the form.
    if (orders.has_trace || orders.orders_goods?.some(({ trace_type = 0 }) => trace_type > 0)) {
      return openStockForm(orders)
    }
    sheet({
      tips: { text: `选择${goods}操作` },
      actionList: [
        { text: `全部${goods}`, run: () => moveAll(orders) },
        { text: `部份${goods}`, run: () => openStockForm(orders) },
      ],
    })
  }

  const toDeliverPage = (orders: Orders, type = '') =>
    openPage(routes.sales.ordersDeliver + getParams({ id: orders._id, type }), orders)
  const chooseDelivery = (orders: Orders) =>
    sheet({
      actionList: [
        { text: '添加物流/快递单', run: () => toDeliverPage(orders, 'add') },
        { text: '标记发货完成', run: () => step(orders, () => deliverOrders(orders), '操作完成') },
      ],
    })

  // One step back ---------------------------------------------------------------------------------------------------

  type Undone = Parameters<typeof api.cancelOrders>[1]

  /** What keeps the customer or the price of a document, and what nobody gets back: known before, not after. */
  async function consequences(orders: Orders, type: Undone, relOrdersId: string): Promise<string[]> {
    const unsigned = type !== 'stock' && orders.signature_time ? ['客户的签名将一并撤销，需重新签收。'] : []
    if (type !== 'stock' && type !== 'all') return type === 'deliver' ? unsigned : []
    const numbers = (links: OrdersLink[] = []) => links.map(({ orders_no }) => orders_no).join('、')
    if (goods === '入库') await api.listMovedOn(orders._id, relOrdersId)
    const who = party === 'store' ? '客户' : '供应商'
    return [
      ...unsigned,
      orders.settle_orders?.length &&
        `已有结算单${numbers(orders.settle_orders)}：作废后才能更换${who}，或把金额改到已结算金额以下。`,
      orders.refund_orders?.length && `已有退货单${numbers(orders.refund_orders)}：删除后才能更换${who}。`,
    ].filter((text) => !!text) as string[]
  }
  async function undo(orders: Orders, text: string, type: Undone, relOrdersId = '') {
    const known = await toldByRequestLayer(consequences(orders, type, relOrdersId))
    // The goods have gone on, and nothing is left to ask.
    if (!known) return quietingUpdateOrders(orders)
    if (await confirm({ title: '提示', content: [`确认要${text}嘛？`, ...known].join('\n'), confirmColour: '' })) {
      await step(orders, () => api.cancelOrders(orders, type, relOrdersId))
    }
  }

  async function undoStock(orders: Orders): Promise<void> {
    const ids = orders.stock_orders_ids ?? []
    if (ids.length <= 1) return undo(orders, `撤销${goods}`, 'stock')
    const reply = await toldByRequestLayer(getSimpleOrdersList(ids))
    if (!reply) return
    const entry = (text: string, id?: string) => ({ text, run: () => undo(orders, text, 'stock', id) })
    sheet({
      tips: { text: `选择撤销${goods}操作` },
      actionList: [
        entry(`撤销全部${goods}单`),
        ...reply.data.map(({ _id, orders_no }) => entry(`撤销${orders_no}单`, _id)),
      ],
    })
  }

  const allSteps = ({ state = 0, deliver_state, has_booked, signature_time }: Orders): string =>
    [state >= 9 && '完成', deliver_state === 9 && (signature_time ? '签收和发货' : '发货'), has_booked && goods]
      .filter(Boolean)
      .join('、')
  function cancelOrders(orders: Orders, tips = '选择撤销操作', toEdit = false): void {
    const entries: [TradeAction, ActionSheetItem][] = [
      ['cancelStock', { text: `撤销${goods}`, run: () => undoStock(orders) }],
      ['cancelDeliver', { text: '撤销发货', run: () => undo(orders, '撤销发货', 'deliver') }],
      ['cancelComplete', { text: '撤销完成', run: () => undo(orders, '撤销完成', 'complete') }],
      ['cancelAll', { text: `一次撤销${allSteps(orders)}`, run: () => undo(orders, `撤销${allSteps(orders)}`, 'all') }],
    ]
    const offered = entries.filter(([action]) => may(action, orders))
    // A single step would not lead there.
    const whole = offered.filter(([action]) => toEdit && action === 'cancelAll')
    sheet({ tips: { text: tips }, actionList: (whole.length ? whole : offered).map(([, item]) => item) })
  }

  // Other documents -------------------------------------------------------------------------------------------------

  function settleOrders(orders: Orders): void {
    const open = ({ settleType }: (typeof ways)[number]) => openPage(settleForm(kind, orders, settleType), orders)
    const ways = settleWays(kind, orders, ruleUser)
    if (ways.length === 1) return void open(ways[0]!)
    sheet({
      tips: { text: list.settle.tips ?? '可以选择以下结算方式' },
      actionList: ways.map((way) => ({ text: way.text, run: () => open(way) })),
    })
  }

  /** The document that a form starts from may turn out to be gone: its card is looked at again afterwards. */
  function openForm(
    form: string,
    query: { id?: string; srcId?: string; [name: string]: unknown },
    refreshData: () => unknown = page.refresh,
  ) {
    opened = query.id ?? query.srcId ?? ''
    return pages.push(form + getParams(query), { refreshData })
  }
  const createOrders = () => openForm(list.form, { referer: 'list' })
  const editOrders = (orders: Orders) =>
    openForm(list.form, { id: orders._id, referer: 'list', state: orders.state ?? 0 }, () => readSoon(orders))

  function refundOrders(orders: Orders): void {
    const form = party === 'store' ? routes.sales.refundCreate : routes.purchase.refundCreate
    void openForm(form, { [`${party}Id`]: partyId(orders), srcId: orders._id })
  }
  async function transferOrders({ _id: id }: Orders): Promise<void> {
    const { title, content, form } = list.turn!
    const type = kind === 'sales' ? 'fromSales' : 'fromPurchase'
    if (await confirm({ title, content })) await openForm(form, { type, id })
  }
  async function copyOrders({ _id: id }: Orders): Promise<void> {
    if (list.askBeforeCopy && !(await confirm({ title: '复制订单', content: '确认复制该订单？' }))) return
    await openForm(list.form, { type: 'copyAdd', id, referer: 'list' })
  }

  /** Who owes is changed in the form, which opens once what has been done is taken back. */
  const changeParty = (orders: Orders): (() => unknown) | undefined =>
    may('edit', orders)
      ? () => editOrders(orders)
      : may('cancel', orders)
        ? () => cancelOrders(orders, `先撤销，再点“编辑”更换${party === 'store' ? '客户' : '供应商'}`, true)
        : undefined

  /** Deleting voids a document first; a voided one that is deleted again is gone for good. */
  async function deleteOrders(orders: Orders): Promise<void> {
    const isVoided = orders.state === -1
    const stock = orders.has_booked ? `并撤销${goods}` : ''
    const voiding = `单据将作废${stock}，之后仍可在“全部”中查看。\n确认要删除单据？`
    if (!(await confirm({ title: '危险提示', content: isVoided ? list.askDelete : voiding }))) return
    const reply = await toldByRequestLayer(api.deleteOrders(orders))
    if (reply && isVoided) takeOff(orders)
    else await quietingUpdateOrders(orders)
    if (kind !== 'sales') common.msg('操作成功', 1500, false, 'success')
  }

  // To others -------------------------------------------------------------------------------------------------------

  const printOrders = (orders: Orders) => openPage(paperPage('print', kind, orders._id), orders)

  function shareOrders(orders: Orders): void {
    const { wechatfriend, build, copy, more } = routes.images.sharemenu
    const path = `${list.detail}?share=true&id=${orders._id}`
    const picture = { img: build, handle: () => openPage(paperPage('picture', kind, orders._id), orders) }
    const { shareAppId: id } = config.weixin
    const menus: ShareMenu[] =
      kind === 'sales'
        ? [
            {
              img: wechatfriend,
              text: '微信分享',
              share: {
                provider: 'weixin',
                scene: 'WXSceneSession',
                type: 5,
                miniProgram: { id, path, webUrl: path, type: 0 },
              },
            },
            { ...picture, text: '单据生图' },
            { img: copy, text: '复制文本', handle: () => page.copyText(orders) },
            { img: more, text: '更多', share: 'shareSystem' },
          ]
        : [{ ...picture, text: '单据生成' }]
    page.share({
      content: {
        type: 0,
        href: `${config.shareBaseUrl}/app/#${path}`,
        title: `您好${orders[party]?.name ?? ''}, 请查收订单`,
        summary: `单号：${orders.orders_no}`,
        imageUrl: routes.images.share.default,
      },
      menus,
      cancelText: '取消',
    })
  }

  // What is offered -------------------------------------------------------------------------------------------------

  type Entry = [action: TradeAction, item: { text: string; icon: string; color?: string }, run: CardButton['run']]
  const copyEntry: Entry = ['copy', { text: '复 制', icon: 'copy' }, copyOrders]
  const editEntry: Entry = ['edit', { text: '编 辑', icon: 'edit' }, editOrders]
  const entries: Entry[] = [
    ['settle', { text: list.settle.text, icon: 'payment-wechat' }, settleOrders],
    ['cancel', { text: '撤 销', icon: 'left-circle' }, (orders) => cancelOrders(orders)],
    [
      'supplement',
      { text: '补充资料', icon: 'edit-form' },
      (orders) => page.supplement(orders, () => readSoon(orders), changeParty(orders)),
    ],
    ['courier', { text: '物流/快递', icon: 'logistics' }, (orders) => toDeliverPage(orders)],
    ['refund', { text: '退 货', icon: 'login' }, refundOrders],
    ['turn', { text: list.turn?.text ?? '', icon: 'share-circle' }, transferOrders],
    ...(isRefund ? [editEntry, copyEntry] : [copyEntry, editEntry]),
    ['delete', { text: '删 除', icon: 'delete', color: 'var(--ui-alarm)' }, deleteOrders],
  ]
  const isPlain = kind === 'purchase-refund'
  const moreOf = (orders: Orders) => entries.filter(([action]) => may(action, orders))
  const moreOrders = (orders: Orders) =>
    sheet({
      tips: { text: '选择以下订单操作' },
      mode: isPlain ? 'items' : 'grid',
      actionList: moreOf(orders).map(([action, item, run]) => ({
        ...item,
        ...(isPlain && { icon: undefined }),
        // Of a purchase return everybody but an administrator takes the goods back alone.
        ...(action === 'cancel' && kind === 'purchase-refund' && orders.state === 2 && { text: `撤销${goods}` }),
        run: () => run(orders),
      })),
    })
  const hasMore = (orders: Orders): boolean => moreOf(orders).length > 0

  const buttons: [TradeAction, CardButton][] = [
    ['approve', { text: '审核', isStep: true, run: approvedOrders }],
    ['move', { text: goods, isStep: true, run: applyStockOrders }],
    ['deliver', { text: '发货', isStep: true, run: chooseDelivery }],
    ['complete', { text: '完成', isStep: true, run: completedOrders }],
    ['share', { text: '分享', run: shareOrders }],
    ['print', { text: '打印', run: printOrders }],
  ]
  const buttonsOf = (orders: Orders): CardButton[] =>
    buttons.filter(([action]) => may(action, orders)).map(([, button]) => button)

  /** A colleague's customer has no page for this member. */
  const mayOpenParty = ({ is_own_party }: Orders): boolean =>
    $hasPermission(parties[party].right) &&
    (party === 'supplier' || !!is_own_party || $hasPermission(['query-store-all', 'settle-store-stats']))

  return {
    buttonsOf,
    hasMore,
    moreOrders,
    createOrders,
    readOpened,
    toOrderDetail: (orders: Orders) => openPage(list.detail + getParams({ id: orders._id }), orders),
    /** Whoever may not see the party means its document. */
    toBizHome: (orders: Orders) =>
      openPage(
        mayOpenParty(orders) ? parties[party].home + partyId(orders) : list.detail + getParams({ id: orders._id }),
        orders,
      ),
    mayOpenParty,
    partyId,
  }
}
