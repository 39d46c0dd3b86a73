/** A column of the goods table of every document. */
export interface TableColumn {
  /** Field of the line that the column shows and edits. */
  name: string
  label: string
  /** Share of the table's width in percent. */
  width: string
  widthPc?: number
  inputType?: 'text' | 'number' | 'digit' | 'amount' | 'boolean' | 'checkbox' | 'radio' | 'switch' | 'image'
  valueType?: 'text' | 'number' | 'amount' | 'money' | 'boolean' | 'array'
  /** What a "radio" offers; `name` is stored. */
  options?: { name: string; label: string }[]
  /** Hint of the empty input in the card editor. */
  placeholder?: string
  readonly?: boolean
  /** Enter passes it by: what is seldom typed would push the names off the screen. */
  passedBy?: boolean
  required?: boolean
  /** The settings page refuses to remove it. */
  disabled?: boolean
  /** Starts empty when goods are picked. */
  cancelFill?: boolean
  /** Editing the cell recalculates the line. */
  inputTrigger?: boolean
  sum?: boolean
  /** Too much reads "+2" in green, too little "-2" in red. */
  signed?: boolean
  /** Row function that computes the column's own value. */
  valueFunc?: string
  /** Field that `refFieldFunc` computes whenever the line is recalculated. */
  refField?: string
  refFieldFunc?: string
  /** Further fields taken from the goods record. */
  needFields?: string[]
  subItems?: boolean
  subItemsField?: string
  subItemsNum?: number
  /** Group of the column: packing, cloth trade or weights. */
  type?: 'pack' | 'bh' | 'sx'
  desc?: string
  /** Fields that the calculation reads; without them those that the row function itself declares. */
  valueUsing?: string | string[]
  /** The script that the row function runs. */
  valueArgs?: string
  /** Made by the user in the column settings. */
  custom?: boolean
}

const NAME: TableColumn = { name: 'goods_name', label: '名称', width: '35' }
const PICTURE: TableColumn = { name: 'goods_img', label: '图片', width: '20', inputType: 'image', readonly: true }
const NUMBER: TableColumn = { name: 'goods_no', label: '编号', width: '25' }
const SPEC: TableColumn = { name: 'goods_spec', label: '规格', width: '25' }
const UNIT: TableColumn = { name: 'goods_unit', label: '单位', width: '15' }
const COUNT: TableColumn = {
  name: 'goods_cnt',
  label: '数量',
  width: '20',
  inputType: 'number',
  valueType: 'number',
  inputTrigger: true,
  sum: true,
}
const PRICE: TableColumn = {
  name: 'goods_price',
  label: '单价',
  width: '25',
  inputType: 'number',
  valueType: 'amount',
  inputTrigger: true,
}
const TOTAL: TableColumn = {
  name: 'total_money',
  label: '小计',
  width: '25',
  valueType: 'amount',
  readonly: true,
  sum: true,
}
const REMARK: TableColumn = { name: 'remark', label: '备注', width: '35' }

/** Prices of the goods record, to be looked at beside the one that is typed. */
const goodsPrice = (name: string, label: string): TableColumn => ({
  name,
  label,
  width: '25',
  inputType: 'number',
  valueType: 'amount',
  readonly: true,
})

const SOLD_NAME: TableColumn = { ...NAME, disabled: true, required: true, cancelFill: false }
const SOLD_TOTAL: TableColumn = { ...TOTAL, inputType: 'number' }

/** Columns that a company can add to its documents. */
const SYSTEM_FIELDS: TableColumn[] = [
  SOLD_NAME,
  PICTURE,
  NUMBER,
  SPEC,
  UNIT,
  COUNT,
  PRICE,
  SOLD_TOTAL,
  REMARK,
  goodsPrice('price', '售价'),
  goodsPrice('bid_price', '进价'),
  goodsPrice('market_price', '零售价'),
  goodsPrice('cost_price', '成本价'),
  goodsPrice('last_price', '最后售价'),
  goodsPrice('last_bid_price', '最后进价'),
  { ...goodsPrice('goods_ori_price', '原价'), inputTrigger: true },
  {
    name: 'goods_rate',
    label: '折扣%',
    width: '25',
    inputType: 'number',
    valueType: 'number',
    inputTrigger: true,
    valueFunc: 'comGoodsRateFunc',
  },
  { name: 'weight', label: '重量', width: '25', inputType: 'number', valueType: 'number', sum: true },
  { name: 'volume', label: '体积', width: '25', inputType: 'number', valueType: 'number', sum: true },
  { name: 'gift', label: '赠品', width: '15', inputType: 'boolean', valueType: 'boolean', widthPc: 60 },
  { name: 'brand_name', label: '品牌', width: '25', inputType: 'text', valueType: 'text' },
  { name: 'supplier_name', label: '供应商', width: '25', inputType: 'text', valueType: 'text' },
]

/** Further columns for single trades. */
const OTHER_FIELDS_LIST: { name: string; children: TableColumn[] }[] = [
  {
    name: '包装字段',
    children: [
      { name: 'pack_name', label: '包名称', width: '25', readonly: true, type: 'pack' },
      {
        name: 'pack_num',
        label: '包数量',
        width: '20',
        inputType: 'number',
        valueType: 'number',
        inputTrigger: true,
        refField: 'goods_cnt',
        refFieldFunc: 'comPackGoodsCntFunc',
        needFields: ['pack_name', 'pack_scale', 'pack_unit'],
        type: 'pack',
      },
      { name: 'pack_unit', label: '包单位', width: '15', readonly: true, type: 'pack' },
      { name: 'pack_desc', label: '包说明', width: '25', readonly: true, type: 'pack' },
    ],
  },
  {
    name: '布行字段',
    children: [
      {
        name: 'goods_cnt',
        label: '数量',
        desc: '（支持子项编辑）',
        width: '20',
        inputType: 'number',
        valueType: 'number',
        inputTrigger: true,
        sum: true,
        valueFunc: 'bhGoodsCntFunc',
        subItems: true,
        subItemsField: 'goods_cnt_items',
        subItemsNum: 8,
        type: 'bh',
      },
      {
        name: 'bh_size_cnt',
        label: '码数',
        desc: '（= 数量 ÷ 0.9144）',
        width: '25',
        inputType: 'number',
        valueType: 'number',
        readonly: true,
        sum: true,
        valueFunc: 'bhSizeCntFunc',
        type: 'bh',
      },
      {
        name: 'total_money',
        label: '金额',
        desc: '（= 码数 × 单价）',
        width: '35',
        inputType: 'number',
        valueType: 'amount',
        readonly: true,
        sum: true,
        valueFunc: 'bhTotalMoneyFunc',
        type: 'bh',
      },
      {
        name: 'total_money',
        label: '金额',
        desc: '（= 数量 × 单价）',
        width: '35',
        inputType: 'number',
        valueType: 'amount',
        readonly: true,
        sum: true,
        valueFunc: 'comTotalMoneyFunc',
        type: 'bh',
      },
    ],
  },
  {
    name: '重量字段',
    children: [
      {
        name: 'weight',
        label: '毛重',
        width: '25',
        inputType: 'number',
        valueType: 'number',
        inputTrigger: true,
        sum: true,
        type: 'sx',
      },
      {
        name: 'frame_weight',
        label: '皮重',
        width: '25',
        inputType: 'number',
        valueType: 'number',
        inputTrigger: true,
        sum: true,
        valueFunc: 'sxFrameWeightFunc',
        type: 'sx',
      },
      {
        name: 'net_weight',
        label: '净重',
        desc: '（= 毛重 - 皮重）',
        width: '25',
        inputType: 'number',
        valueType: 'number',
        inputTrigger: true,
        sum: true,
        valueFunc: 'sxNetWeightFunc',
        type: 'sx',
      },
    ],
  },
]

const fixed = (column: TableColumn): TableColumn => ({ ...column, readonly: true })

/** What a new shop sells with, until it adds others. */
const SALES_COLUMNS = [SOLD_NAME, PICTURE, NUMBER, SPEC, UNIT, COUNT, PRICE, SOLD_TOTAL, REMARK]

export const tableColumnPresets = {
  SYSTEM_FIELDS,
  OTHER_FIELDS_LIST,
  salesOrdersTable: SALES_COLUMNS,
  salesOrdersTableColumns: SALES_COLUMNS,
  salesRefundTableColumns: [NAME, SPEC, UNIT, { ...COUNT, label: '退货量' }, PRICE, TOTAL, REMARK],
  purchaseOrdersTableColumns: [
    { ...NAME, disabled: true },
    PICTURE,
    NUMBER,
    SPEC,
    UNIT,
    { ...COUNT, width: '15' },
    { ...PRICE, label: '进价' },
    TOTAL,
    REMARK,
  ],
  purchaseRefundTableColumns: [
    { ...fixed(NAME), disabled: true },
    fixed(SPEC),
    fixed(UNIT),
    { ...COUNT, label: '退货量' },
    { ...PRICE, label: '进价' },
    TOTAL,
    REMARK,
  ],
  stockOrdersTableColumns: [
    { ...fixed(NAME), disabled: true },
    PICTURE,
    fixed(NUMBER),
    fixed(SPEC),
    fixed(UNIT),
    { ...COUNT, width: '15' },
    PRICE,
    TOTAL,
    REMARK,
  ],
}
