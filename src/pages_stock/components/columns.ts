import { tableColumnPresets, type TableColumn } from '@/common/tableColumns'

const column = (name: string): TableColumn =>
  tableColumnPresets.stockOrdersTableColumns.find((preset) => preset.name === name)!
const name = column('goods_name')
const spec = column('goods_spec')
const unit = column('goods_unit')
const count = column('goods_cnt')
const price = column('goods_price')
/** Where goods are counted, nobody enters what they cost. */
const knownPrice: TableColumn = { ...price, passedBy: true }
const total = column('total_money')
const remark = column('remark')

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
  knownPrice,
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
  { ...price, readonly: true },
  { ...total, valueFunc: 'stPDTotalMoneyFunc' },
  remark,
]
