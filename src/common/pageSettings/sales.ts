import { tableColumnPresets } from '../tableColumns'
import { navMode, tableItems, tableMode } from './rows'
import type { PageTheme, SettingRow } from './types'

/** A company may have columns of its own, which take the place of these. */
const salesColumns: SettingRow = {
  ...tableItems(tableColumnPresets.salesOrdersTableColumns),
  optionsDynamicRef: 'tableColumns',
  moreSet: 'salesOrdersTable',
}

/** Sales documents. */
export const salesSettings = {
  salesOrdersForm: {
    data: {
      storeSet: ['enable', 'required'],
      returnSet: ['return'],
      tableMode: 'table',
      tableItems: ['goods_name', 'goods_unit', 'goods_cnt', 'goods_price', 'total_money', 'remark'],
      tableSummary: true,
      showExtendFee: true,
      showDiscount: true,
      showCreateRemark: false,
      showGoodsIdentify: false,
      showStock: false,
      autoAmtZero: false,
      storagePrice: false,
      smartSearch: true,
    },
    views: [
      {
        uiType: 'checkbox',
        name: 'storeSet',
        label: '客户选择',
        options: [
          { label: '启用', name: 'enable' },
          { label: '必填', name: 'required' },
        ],
      },
      {
        uiType: 'checkbox',
        name: 'returnSet',
        label: '开启退换',
        desc: '销售单开启直接退货和换货功能',
        options: [
          { label: '退货', name: 'return' },
          { label: '换货', name: 'exchange' },
        ],
      },
      tableMode,
      salesColumns,
      { uiType: 'switch', name: 'tableSummary', label: '商品合计', desc: '在商品表格下面显示合计项' },
      { uiType: 'switch', name: 'showExtendFee', label: '其他费用' },
      { uiType: 'switch', name: 'showDiscount', label: '整单优惠' },
      { uiType: 'switch', name: 'showCreateRemark', label: '附加备注' },
      { uiType: 'switch', name: 'showGoodsIdentify', label: '商品追踪' },
      { uiType: 'switch', name: 'showStock', label: '直接出库', desc: '开启后将允许提交订单后直接出库。' },
      { uiType: 'switch', name: 'autoAmtZero', label: '自动抹零', desc: '将订单金额自动抹零取整(四舍五入法)' },
      {
        uiType: 'switch',
        name: 'storagePrice',
        label: '价格记忆',
        desc: '自动记录客户商品销售价，后续开单默认使用该价格。',
      },
      { uiType: 'switch', name: 'smartSearch', label: '智能搜索', desc: '自动根据关键词，实时搜索商品，开单更高效。' },
    ],
  },
  salesOrdersDetail: {
    data: {
      showState: true,
      tableMode: 'table',
      tableItems: ['goods_name', 'goods_spec', 'goods_unit', 'goods_cnt', 'goods_price', 'total_money', 'remark'],
      tableSummary: true,
      showSignature: true,
      themeRange: 'all',
      showUnSettleAccumulate: false,
      showCostProfit: false,
      expireTime: 0,
    },
    views: [
      { uiType: 'switch', name: 'showState', label: '顶部状态' },
      tableMode,
      salesColumns,
      { uiType: 'switch', name: 'tableSummary', label: '清单合计', desc: '在商品清单下面显示合计项' },
      { uiType: 'switch', name: 'showSignature', label: '客户签收', desc: '开启订单签收功能，客户签名' },
      { uiType: 'switch', name: 'showUnSettleAccumulate', label: '显示欠款', desc: '在订单下面显示客户累计欠款' },
      { uiType: 'switch', name: 'showCostProfit', label: '成本利润', desc: '在订单下面显示成本及利润' },
    ],
  },
  salesOrdersList: {
    data: {
      navMode: 'default',
      showGoods: true,
      showRemark: false,
      showInnerRemark: false,
      showCost: false,
    },
    views: [
      navMode,
      { uiType: 'switch', name: 'showGoods', label: '商品清单' },
      { uiType: 'switch', name: 'showRemark', label: '订单备注', desc: '在订单下面显示订单备注' },
      { uiType: 'switch', name: 'showInnerRemark', label: '内部备注', desc: '在订单下面显示内部备注' },
      { uiType: 'switch', name: 'showCost', label: '成本/毛利', desc: '开启后在订单下面显示成本及毛利' },
    ],
  },
} satisfies Record<string, PageTheme>
