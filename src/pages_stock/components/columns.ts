import type { TableColumn } from '@/common/tableColumns'

const name: TableColumn = { name: 'goods_name', label: '名称', width: '35', disabled: true, readonly: true }
const spec: TableColumn = { name: 'goods_spec', label: '规格', width: '25', readonly: true }
const unit: TableColumn = { name: 'goods_unit', label: '单位', width: '15', readonly: true }
const remark: TableColumn = { name: 'remark', label: '备注', width: '35' }
const count: TableColumn = {
  name: 'goods_cnt',
  label: '数量',
  width: '15',
  inputType: 'number',
  valueType: 'number',
  inputTrigger: true,
  sum: true,
}
const price: TableColumn = {
  name: 'goods_price',
  label: '单价',
  width: '25',
  inputType: 'number',
  valueType: 'amount',
  inputTrigger: true,
}
const total: TableColumn = {
  name: 'total_money',
  label: '小计',
  width: '25',
  valueType: 'amount',
  readonly: true,
  sum: true,
}

/** Of stock-in and stock-out orders; traced goods add columns of their own. */
export const stockInOutColumns = ({ hasSerials, hasBatches }: { hasSerials: boolean; hasBatches: boolean }) => [
  name,
  spec,
  unit,
  count,
  { ...price, label: '成本价' },
  { ...total, label: '成本金额' },
  ...(hasSerials
    ? [{ name: 'snlist', label: '序列号', width: '25', valueType: 'array', readonly: true } as const]
    : []),
  ...(hasBatches
    ? [
        { name: 'bnlist', label: '批次号', width: '25', valueType: 'array', readonly: true } as const,
        { name: 'prod_date', label: '生产日期', width: '40', readonly: true },
        { name: 'period_num', label: '保质期', width: '20', readonly: true },
        { name: 'expire_date', label: '到期日期', width: '40', readonly: true },
      ]
    : []),
  remark,
]

export const stockTransferOrdersColumns: TableColumn[] = [
  name,
  spec,
  unit,
  { name: 'stock_num', label: '库存量', width: '20', valueType: 'number', readonly: true, sum: true },
  { ...count, label: '调拨量', width: '25' },
  price,
  total,
  remark,
]

export const invetakOrdersColumns: TableColumn[] = [
  name,
  spec,
  unit,
  { ...count, label: '实际数量', width: '20' },
  {
    name: 'diff_cnt',
    label: '盈亏数量',
    width: '25',
    valueType: 'number',
    readonly: true,
    signed: true,
    valueFunc: 'stPDDiffCntFunc',
  },
  price,
  total,
  remark,
]
