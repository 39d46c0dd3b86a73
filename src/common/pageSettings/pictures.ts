import type { PageTheme, PageSettings, SettingOption, SettingRow } from './types'

/** Goods columns of document pictures. */
const VIEW_FIELDS = ['goods_name', 'goods_spec', 'goods_unit', 'goods_cnt', 'goods_price', 'total_money', 'remark']
const VIEW_OPTIONS: SettingOption[] = [
  { label: '名称', name: 'goods_name' },
  { label: '编号', name: 'goods_no' },
  { label: '规格', name: 'goods_spec' },
  { label: '单位', name: 'goods_unit' },
  { label: '数量', name: 'goods_cnt' },
  { label: '单价', name: 'goods_price' },
  { label: '小计', name: 'total_money' },
  { label: '备注', name: 'remark' },
]

/** Pictures of returns and purchases share their settings. */
const plainView = (template: string): PageSettings => ({
  template,
  expireTime: 0,
  showWxQrcode: true,
  tableItems: [...VIEW_FIELDS],
  showRemark: true,
  showUnSettleAccumulate: false,
  explainText: '',
})
const PLAIN_VIEWS: SettingRow[] = [
  { uiType: 'switch', name: 'showWxQrcode', label: '小程序码' },
  { uiType: 'checkbox', name: 'tableItems', label: '商品显示', options: VIEW_OPTIONS },
  { uiType: 'switch', name: 'showRemark', label: '显示备注' },
  { uiType: 'switch', name: 'showUnSettleAccumulate', label: '显示欠款' },
  { uiType: 'input', name: 'explainText', label: '注意信息', placeholder: '自定义订单上注意提示信息' },
]

/** Pictures of documents. */
export const pictureSettings = {
  salesOrdersView: {
    data: {
      template: 'default',
      expireTime: 0,
      showWxQrcode: true,
      showStoreIdentity: false,
      tableItems: [...VIEW_FIELDS],
      showGoodsSummary: false,
      showGoodsDiscount: false,
      showSummary: true,
      showUnSettleAccumulate: false,
      showRemark: true,
      explainText: '',
      footerText: '',
    },
    views: [
      { uiType: 'switch', name: 'showWxQrcode', label: '小程序码' },
      { uiType: 'switch', name: 'showStoreIdentity', label: '购货单位' },
      { uiType: 'checkbox', name: 'tableItems', label: '商品显示', options: VIEW_OPTIONS },
      { uiType: 'switch', name: 'showGoodsSummary', label: '商品合计', desc: '显示商品数量合计、金额合计' },
      { uiType: 'switch', name: 'showGoodsDiscount', label: '商品优惠', desc: '显示商品原价金额、优惠/折扣' },
      { uiType: 'switch', name: 'showSummary', label: '订单合计' },
      { uiType: 'switch', name: 'showUnSettleAccumulate', label: '显示欠款', desc: '显示客户前期欠款、收款、累计欠款' },
      { uiType: 'switch', name: 'showRemark', label: '显示备注' },
      { uiType: 'textarea', name: 'explainText', label: '注意信息', placeholder: '自定义订单注意提示信息' },
      { uiType: 'textarea', name: 'footerText', label: '底部信息', placeholder: '自定义订单底部显示信息' },
    ],
  },
  salesRefundView: {
    data: { ...plainView('refundDefault'), showGoodsSummary: false },
    views: [
      ...PLAIN_VIEWS.slice(0, 2),
      { uiType: 'switch', name: 'showGoodsSummary', label: '商品合计', desc: '显示商品数量合计、金额合计' },
      ...PLAIN_VIEWS.slice(2),
    ],
  },
  purchaseOrdersView: { data: plainView('purchaseDefault'), views: PLAIN_VIEWS },
  purchaseRefundView: { data: plainView('purchaseRefund'), views: PLAIN_VIEWS },
} satisfies Record<string, PageTheme>
