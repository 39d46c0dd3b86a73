/*
 * Makes the plain element objects that receipts and labels are put together from. Small makers
 * fill in a type and defaults, and larger ones build the parts of an order on them, such as title,
 * fees, settlement and debts. Visibility and wording are named by string keys that are spread into
 * an element. Constants such as `fees` are the same objects in each template that uses them, so
 * they must not be written to.
 */
import type { PrintColumn, PrintElement } from '@/records/print'

/** Short ways to write down what receipts consist of. */

type More = Omit<PrintElement, 'type'>

/**
 * `more` comes last and so replaces defaults, even the label or field.
 */
export const text = (label: string, field: string, more: More = {}): PrintElement => ({
  type: 'text',
  label,
  field,
  ...more,
})
export const rule = (fill = '-', more: More = {}): PrintElement => ({ type: 'hline', label: '分隔线', fill, ...more })
/** Texts at both ends of a line, or spread over it. */
export const row = (label: string, children: PrintElement[], more: More = {}): PrintElement => ({
  type: 'view',
  label,
  display: 'flex',
  justifyContent: 'space-between',
  children,
  ...more,
})
export const table = (columns: PrintColumn[], more: More = {}): PrintElement => ({
  type: 'table',
  label: '商品清单',
  field: 'ordersDetail.orders_goods',
  columns,
  ...more,
})
export const column = (label: string, name: string, more: PrintColumn = {}): PrintColumn => ({ label, name, ...more })

/**
 * An element has one such key: of two conditions spread into it, the later one wins.
 */
export const shownBy = (name: string) => ({ visibleFormatter: `visibleFormatter.${name}` })
export const worded = (name: string) => ({ formatter: `formatter.${name}` })
export const bare = { hideLabel: true }
export const centred = { align: 'center' }

/**
 * The dot belongs to it: `${settled}remark` is ordersDetail.remark.
 */
const settled = 'ordersDetail.'
/**
 * With "(销售单)" the first element also gets the text 商户名称 and the second "(销售单)"; without an
 * argument neither has a `text`.
 */
export const title = (text = ''): PrintElement[] => [
  {
    type: 'text',
    label: '商户名称',
    field: 'company.name',
    ...(text && { text: '商户名称' }),
    ...centred,
    bold: true,
    fontSize: 'md',
    underline: false,
    reversemode: false,
    ...bare,
    ...worded('ordersTitle'),
  },
  {
    type: 'text',
    label: '业务类型',
    field: 'ordersType',
    ...(text && { text }),
    ...centred,
    ...bare,
    ...worded('ordersType'),
  },
]
export const date = (more: More = {}): PrintElement => text('日期', `${settled}orders_date`, { align: 'left', ...more })
export const maker = (): PrintElement =>
  text('经办人', `${settled}create_uname`, { align: 'left', ...shownBy('ordersCreator') })
export const contact = (): PrintElement =>
  text('联系人', 'bizInfo.contact', { ...bare, ...worded('bizInfo.contactInfo'), ...shownBy('ordersBizInfo') })
export const party = (more: More = {}): PrintElement =>
  text('客户', 'bizInfo.name', { fontSize: 'sd-h-md', ...bare, ...worded('bizInfo.name'), ...more })
export const fees: PrintElement[] = [
  text('订单费用', `${settled}orders_extend_fee`, shownBy('value')),
  text('整单优惠', `${settled}orders_discount_money`, shownBy('value')),
]
export const total = (more: More = {}): PrintElement =>
  text('合计', `${settled}orders_total_money`, { fontSize: 'md', align: 'right', ...more })
export const settlement: PrintElement[] = [
  text('结算方式', `${settled}settle_type_text`, shownBy('ordersSettleType')),
  text('结算金额', `${settled}settle_money`, { ...bare, ...worded('ordersSettleMoneyInfo'), ...shownBy('value') }),
]
/** What was let off, so that payment and debts add up. */
export const letOff = text('优惠金额', `${settled}discount_money`, shownBy('value'))
/**
 * An argument replaces the default condition instead of adding to it. `debts({})` is therefore
 * unconditional, for callers that put `shownBy` on the row around both.
 */
export const debts = (more: More = shownBy('ordersUnSettle')): PrintElement[] => [
  text('前期欠款', `${settled}prev_unsettle_money`, more),
  text('累计欠款', `${settled}total_unsettle_money`, more),
]
export const remark = (label = '备注'): PrintElement =>
  text(label, `${settled}remark`, { fontSize: 'sd-h-md', ...shownBy('ordersRemark') })
/**
 * The condition is spread after `more`, so callers can set the alignment but not drop the
 * condition.
 */
export const seller = (more: More = centred): PrintElement[] => [
  text('电话', 'company.telephone', { ...more, ...shownBy('value') }),
  text('地址', 'company.address', { ...more, ...shownBy('value') }),
]
/**
 * The caption stays hidden whatever `more` says.
 */
export const footer = (more: More = centred, label = '页脚信息'): PrintElement =>
  text(label, 'printSet.footerText', { ...more, ...bare })
export const orderCode = (more: More = {}): PrintElement => ({
  type: 'image',
  label: '扫码查看订单',
  field: `${settled}orders_qrcode`,
  width: 200,
  ...centred,
  ...shownBy('ordersQrcode'),
  ...more,
})
/**
 * The code's content comes from qrcodeText, while `visibleRef` names a second field, showQrcode,
 * for the condition.
 */
export const ownCode = (label: string, more: More = {}): PrintElement => ({
  type: 'qrcode',
  label,
  field: 'printSet.qrcodeText',
  ...centred,
  ...shownBy('visibleRef'),
  visibleRef: 'printSet.showQrcode',
  ...more,
})
