import { tableColumnPresets } from '../tableColumns'
import { navMode, tableItems, tableMode } from './rows'
import type { PageTheme } from './types'

/** Purchase documents. */
export const purchaseSettings = {
  purchaseOrdersForm: {
    data: {
      returnSet: ['return'],
      tableMode: 'table',
      tableItems: ['goods_name', 'goods_unit', 'goods_cnt', 'goods_price', 'total_money', 'remark'],
      showDiscount: true,
      showStock: true,
      autoAmtZero: false,
      expireTime: 0,
    },
    views: [
      {
        uiType: 'checkbox',
        name: 'returnSet',
        label: '开启退换',
        desc: '开启直接退货和换货功能',
        options: [
          { label: '退货', name: 'return' },
          { label: '换货', name: 'exchange', disabled: true },
        ],
      },
      tableMode,
      tableItems(tableColumnPresets.purchaseOrdersTableColumns),
      { uiType: 'switch', name: 'showDiscount', label: '整单优惠' },
      { uiType: 'switch', name: 'showStock', label: '直接入库' },
      { uiType: 'switch', name: 'autoAmtZero', label: '自动抹零', desc: '将订单金额自动抹零取整(四舍五入法)' },
    ],
  },
  purchaseOrdersDetail: {
    data: {
      tableMode: 'table',
      tableItems: ['goods_name', 'goods_unit', 'goods_cnt', 'goods_price', 'total_money', 'remark'],
      showState: true,
      showUnSettleAccumulate: false,
      expireTime: 0,
    },
    views: [
      tableMode,
      tableItems(tableColumnPresets.purchaseOrdersTableColumns),
      { uiType: 'switch', name: 'showState', label: '顶部状态' },
      { uiType: 'switch', name: 'showUnSettleAccumulate', label: '累计欠款' },
    ],
  },
  purchaseOrdersList: {
    data: {
      navMode: 'default',
      showGoods: true,
      showRemark: false,
    },
    views: [
      navMode,
      { uiType: 'switch', name: 'showGoods', label: '商品清单' },
      { uiType: 'switch', name: 'showRemark', label: '订单备注', desc: '开启后在订单下面显示订单备注' },
    ],
  },
} satisfies Record<string, PageTheme>
