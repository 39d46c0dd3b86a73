import type { PageTheme, PageSettings, SettingOption, SettingRow } from './types'

const PURCHASE_FIELDS: SettingOption[] = [
  { label: '商品序号', name: 'table_no' },
  { label: '商品编号', name: 'goods_no' },
  { label: '商品单位', name: 'goods_unit' },
  { label: '商品规格', name: 'goods_spec' },
]
const SALES_FIELDS: SettingOption[] = [...PURCHASE_FIELDS, { label: '结算方式', name: 'settle_type' }]

/** All that a print can be told; each print shows the rows of its own settings, in this order. */
const PRINT_VIEWS: SettingRow[] = [
  { uiType: 'input', name: 'title', label: '标题内容', placeholder: '默认显示商户名称' },
  { uiType: 'switch', name: 'showBizInfo', label: '联系信息', desc: '显示联系人、电话、地址等信息' },
  { uiType: 'switch', name: 'showCreator', label: '经办人员', desc: '显示开单的业务员姓名' },
  { uiType: 'switch', name: 'showUnSettleAccumulate', label: '累计欠款', desc: '显示客户累计欠款' },
  { uiType: 'switch', name: 'showRemark', label: '备注信息' },
  { uiType: 'switch', name: 'showRecrecy', label: '隐私加密', desc: '隐藏加密客户手机号、联系电话等敏感信息' },
  { uiType: 'switch', name: 'showWxQrcode', label: '小程序码' },
  { uiType: 'switch', name: 'showQrcode', label: '二维码', desc: '显示二维码，内容可配置' },
  {
    uiType: 'textarea',
    name: 'qrcodeText',
    label: '二维码内容',
    placeholder: '请输入二维码内容',
    visibleRef: 'showQrcode',
  },
  { uiType: 'checkbox', name: 'fieldItems', label: '其他字段', options: PURCHASE_FIELDS },
  { uiType: 'textarea', name: 'footerText', label: '页脚信息', placeholder: '自定义显示在底部的提示信息' },
]

/** A print with its defaults; `changes` alter single rows, or add the row of a setting without a default. */
const printTheme = (data: PageSettings, changes: Record<string, Partial<SettingRow>> = {}): PageTheme => ({
  data,
  views: PRINT_VIEWS.filter(({ name }) => name in data || name in changes).map((view) => ({
    ...view,
    ...changes[view.name],
  })),
})
const PURCHASE_PRINT: PageSettings = {
  title: '',
  showBizInfo: true,
  showCreator: false,
  showUnSettleAccumulate: false,
  showRemark: true,
  fieldItems: ['goods_unit', 'goods_spec'],
  footerText: '',
}

/** Printed documents. */
export const printSettings = {
  salesOrdersPrint: printTheme(
    {
      title: '',
      showBizInfo: true,
      showCreator: false,
      showUnSettleAccumulate: false,
      showRemark: true,
      showRecrecy: false,
      showWxQrcode: false,
      showQrcode: false,
      fieldItems: ['goods_unit', 'goods_spec'],
      footerText: '',
    },
    { qrcodeText: {}, showWxQrcode: { desc: '显示电子单据小程序码' }, fieldItems: { options: SALES_FIELDS } },
  ),
  salesRefundPrint: printTheme(
    {
      title: '',
      showBizInfo: true,
      showCreator: true,
      showUnSettleAccumulate: false,
      showRemark: true,
      showRecrecy: false,
      showWxQrcode: false,
      fieldItems: ['goods_unit', 'goods_spec'],
      footerText: '',
    },
    { fieldItems: { options: SALES_FIELDS } },
  ),
  purchaseOrdersPrint: printTheme(PURCHASE_PRINT),
  purchaseRefundPrint: printTheme(PURCHASE_PRINT),
  receiptPrint: printTheme({
    title: '',
    showCreator: true,
    showUnSettleAccumulate: false,
    showRemark: true,
    showWxQrcode: false,
    footerText: '',
  }),
  paymentPrint: printTheme({ title: '', showCreator: true, showRemark: true, showWxQrcode: false, footerText: '' }),
} satisfies Record<string, PageTheme>
