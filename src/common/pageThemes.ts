/*
 * Holds the default settings and the editing rows of each page, print and document picture, and
 * hands out copies of the defaults by name. An entry pairs a flat record with its rows, and a row
 * finds its value through a `name` that equals a key of the record. Most pages are written out in
 * full, while the simpler pictures come from plainView with PLAIN_VIEWS, and the prints come from
 * printTheme, which picks rows out of one master list. Rows, option lists and some records are
 * shared between entries by reference, so change settings on a copy from getThemeDefaults and
 * leave pageThemes as it is.
 */
import { tableColumnPresets, type TableColumn } from './tableColumns'

/** Settings of one page, as the company keeps them: a flat record from setting to value. */
export type ThemeData = Record<string, any> & { expireTime?: number }

/**
 * One choice of a checkbox or radio row. The defaults in `data` refer to choices by `name`: a
 * checkbox setting holds a list of names, such as ['camera', 'album'], and a radio setting a
 * single one, such as 'table'. Labels can be reworded freely, but renaming a choice orphans the
 * values already kept under the old name.
 */
export interface ThemeOption {
  label: string
  /**
   * Has to be of the same type as the kept value, since 1 and '1' are different values. visitTypes
   * defaults to [1, 2, 3] and its choices are named 1, 2 and 3; distanceVal defaults to 100 and
   * its choices are 50, 100, 200 and 500.
   */
  name: string | number
  /**
   * Says nothing about whether the choice is selected. In storeList 'all' is disabled and part of
   * the defaults, while in purchaseOrdersForm 'exchange' is disabled and absent from them, so the
   * default list alone decides which state a disabled choice has.
   */
  disabled?: boolean
}

/** One row of the settings popup. */
export interface ThemeView {
  /**
   * The control has to fit the value in `data`: a switch goes with a boolean, a checkbox with an
   * array of option names, a radio with one option name, and input and textarea with a string. The
   * compiler doesn't check the pairing, because the values of ThemeData are `any`.
   */
  uiType: 'switch' | 'checkbox' | 'radio' | 'input' | 'textarea'
  /** The setting that the row edits. */
  name: string
  /**
   * Text for the reader, which may differ from page to page for the same setting:
   * showUnSettleAccumulate reads '累计欠款' on the sales print and '显示欠款' on the sales picture. Code
   * should therefore look a row up by `name`.
   */
  label: string
  /**
   * A print can get its own through the `changes` of printTheme. The showWxQrcode row of
   * PRINT_VIEWS has none, for example, and only salesOrdersPrint adds one; salesRefundPrint shows
   * the same row without it.
   */
  desc?: string
  /**
   * In this table it goes with the free-text rows, input and textarea. For the title of a print it
   * also tells the user what appears if he enters nothing, namely the merchant's name.
   */
  placeholder?: string
  /**
   * Optional in the type because switches and text rows have no choices; each checkbox and radio
   * row in this table brings a list. One array may serve several rows, as VIEW_OPTIONS does, so
   * altering an element in place alters it on all those pages.
   */
  options?: ThemeOption[]
  /** The row is shown only while this other setting is on. */
  visibleRef?: string
  /** Setting whose list, when it holds any, takes the place of `options`. */
  optionsDynamicRef?: string
  /** Column list that "更多设置" opens. */
  moreSet?: string
  /**
   * Concerns the row as a whole. To disable a single choice, set the flag of the same name on its
   * ThemeOption.
   */
  disabled?: boolean
}

/**
 * The two halves needn't cover each other completely. Some keys have no row, such as expireTime,
 * template and themeRange, and are thus data without a control. The reverse occurs in
 * salesOrdersPrint, where `qrcodeText: {}` in the changes brings in a row that has no default, so
 * whoever reads that setting must expect undefined until a text has been kept.
 */
export interface PageTheme {
  /**
   * Two entries may hold the very same object: purchaseOrdersPrint and purchaseRefundPrint both
   * point to PURCHASE_PRINT, so a write through one would show up in the other. getThemeDefaults
   * clones the record, nested lists included, and gives an empty record for a name that isn't in
   * the table.
   */
  data: ThemeData
  /**
   * Position carries meaning. salesRefundView cuts PLAIN_VIEWS by index to fit in a row of its
   * own, and printTheme keeps the order of PRINT_VIEWS, whatever the order of the keys in `data`.
   */
  views: ThemeView[]
}

/**
 * Makes checkbox choices out of table columns and drops whatever else a column holds. `disabled`
 * is spread in only if it is truthy, as spreading false or undefined adds nothing: a column with
 * disabled: false yields just { label, name }. The calls run once, while pageThemes is being
 * built, so a later change to the presets doesn't reach these lists. On the sales order form and
 * detail, a company's own columns come in through optionsDynamicRef instead.
 */
const columnOptions = (columns: TableColumn[]): ThemeOption[] =>
  columns.map(({ name, label, disabled }) => ({ label, name, ...(disabled && { disabled }) }))

/** Goods columns of document pictures. */
const VIEW_FIELDS = ['goods_name', 'goods_spec', 'goods_unit', 'goods_cnt', 'goods_price', 'total_money', 'remark']
/**
 * Eight columns are on offer and VIEW_FIELDS selects seven of them; goods_no is the one that a
 * company has to switch on itself. Keep each name of VIEW_FIELDS in this list too, or a column
 * would be on by default with no box to take it off. All four document pictures use this one
 * array.
 */
const VIEW_OPTIONS: ThemeOption[] = [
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
const plainView = (template: string): ThemeData => ({
  template,
  expireTime: 0,
  showWxQrcode: true,
  tableItems: [...VIEW_FIELDS],
  showRemark: true,
  showUnSettleAccumulate: false,
  explainText: '',
})
/**
 * Five rows for the seven keys that plainView sets; template and expireTime have no control.
 * salesRefundView cuts the list at index 2: slice(0, 2) gives showWxQrcode and tableItems, then
 * comes its own showGoodsSummary, then slice(2) gives showRemark, showUnSettleAccumulate and
 * explainText. A row added at the front would move that cut, so that showGoodsSummary no longer
 * followed the goods columns. Both purchase pictures hold this array itself, whereas plainView
 * builds a new record on each call.
 */
const PLAIN_VIEWS: ThemeView[] = [
  { uiType: 'switch', name: 'showWxQrcode', label: '小程序码' },
  { uiType: 'checkbox', name: 'tableItems', label: '商品显示', options: VIEW_OPTIONS },
  { uiType: 'switch', name: 'showRemark', label: '显示备注' },
  { uiType: 'switch', name: 'showUnSettleAccumulate', label: '显示欠款' },
  { uiType: 'input', name: 'explainText', label: '注意信息', placeholder: '自定义订单上注意提示信息' },
]

/**
 * The standard choices of the fieldItems row in PRINT_VIEWS. The purchase prints take them as they
 * are, and the two sales prints replace them with SALES_FIELDS. By default goods_unit and
 * goods_spec are selected, so the row number and the goods number stay off until a company wants
 * them. Receipt and payment prints have no fieldItems key and therefore don't get the row.
 */
const PURCHASE_FIELDS: ThemeOption[] = [
  { label: '商品序号', name: 'table_no' },
  { label: '商品编号', name: 'goods_no' },
  { label: '商品单位', name: 'goods_unit' },
  { label: '商品规格', name: 'goods_spec' },
]
/**
 * Five choices: the four for purchases, then the settlement method. The list has to be complete,
 * because printTheme merges a row only one level deep, so `options` from the changes replaces the
 * standard list and isn't added to it. The spread copies the array but not the option objects,
 * which both lists share.
 */
const SALES_FIELDS: ThemeOption[] = [...PURCHASE_FIELDS, { label: '结算方式', name: 'settle_type' }]

/** All that a print can be told; each print shows the rows of its own settings, in this order. */
const PRINT_VIEWS: ThemeView[] = [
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
const printTheme = (data: ThemeData, changes: Record<string, Partial<ThemeView>> = {}): PageTheme => ({
  data,
  views: PRINT_VIEWS.filter(({ name }) => name in data || name in changes).map((view) => ({
    ...view,
    ...changes[view.name],
  })),
})
/**
 * The keys decide which rows the purchase prints show. printTheme tests `name in data`, so a
 * setting that is false or empty still gets its row, and only a missing key leaves it out. These
 * seven keys give seven rows; showRecrecy, showWxQrcode, showQrcode and qrcodeText are absent, and
 * so are their rows. To offer one of them on purchase prints, add its key with a default here,
 * which affects orders and refunds alike.
 */
const PURCHASE_PRINT: ThemeData = {
  title: '',
  showBizInfo: true,
  showCreator: false,
  showUnSettleAccumulate: false,
  showRemark: true,
  fieldItems: ['goods_unit', 'goods_spec'],
  footerText: '',
}

/** What a company can tailor on each page, print and document picture, with the controls that edit it. */
export const pageThemes: Record<string, PageTheme> = {
  storeList: {
    data: {
      tabItems: ['all', 'cates', 'tags', 'members', 'routes', 'location', 'warning'],
      storeFields: [],
      showRecrecy: false,
      expireTime: 0,
    },
    views: [
      {
        uiType: 'checkbox',
        name: 'tabItems',
        label: '导航栏目',
        options: [
          { label: '全 部', name: 'all', disabled: true },
          { label: '按分类', name: 'cates' },
          { label: '按标签', name: 'tags' },
          { label: '按成员', name: 'members' },
          { label: '按路线', name: 'routes' },
          { label: '附近客户', name: 'location' },
          { label: '预警客户', name: 'warning' },
        ],
      },
      {
        uiType: 'checkbox',
        name: 'storeFields',
        label: '客户条目',
        desc: '每个客户条目下显示附加信息',
        options: [
          { label: '成员', name: 'member' },
          { label: '分类', name: 'cates' },
          { label: '标签', name: 'tags' },
          { label: '区域', name: 'areas' },
        ],
      },
      { uiType: 'switch', name: 'showRecrecy', label: '隐私加密', desc: '隐藏加密客户手机/电话号等敏感信息' },
    ],
  },
  storeForm: {
    data: {
      showMainImg: false,
      showLocation: false,
      showAreas: true,
      showSaleGrade: true,
      showCreditAmount: true,
      showIdentify: false,
      showMember: false,
      expireTime: 0,
    },
    views: [
      { uiType: 'switch', name: 'showMainImg', label: '门头照片', desc: '设置门头照，方便辨识客户' },
      { uiType: 'switch', name: 'showLocation', label: '地图定位', desc: '设置客户定位，方便导航拜访问客户。' },
      { uiType: 'switch', name: 'showAreas', label: '所属区域' },
      { uiType: 'switch', name: 'showSaleGrade', label: '售价等级', desc: '支持设置客户固定折扣、商品优惠' },
      { uiType: 'switch', name: 'showCreditAmount', label: '信用额度' },
      { uiType: 'switch', name: 'showIdentify', label: '开票设置' },
      { uiType: 'switch', name: 'showMember', label: '成员设置', desc: '允许管理员修改客户所属成员' },
    ],
  },
  visitForm: {
    data: {
      visitTypes: [1, 2, 3],
      photoTypes: ['camera', 'album'],
      showAttitude: true,
      enableDistance: false,
      distanceVal: 100,
      expireTime: 0,
    },
    views: [
      {
        uiType: 'checkbox',
        name: 'visitTypes',
        label: '拜访方式',
        options: [
          { label: '上门', name: 1 },
          { label: '致 电', name: 2 },
          { label: '微 信', name: 3 },
        ],
      },
      {
        uiType: 'checkbox',
        name: 'photoTypes',
        label: '允许图片',
        options: [
          { label: '相机', name: 'camera' },
          { label: '相册', name: 'album' },
        ],
      },
      { uiType: 'switch', name: 'showAttitude', label: '客户态度', desc: '显示客户态度选项' },
      { uiType: 'switch', name: 'enableDistance', label: '打卡限制', desc: '启用打卡距离限制' },
      {
        uiType: 'radio',
        name: 'distanceVal',
        label: '距离限制',
        visibleRef: 'enableDistance',
        options: [
          { label: '<50m', name: 50 },
          { label: '<100m', name: 100 },
          { label: '<200m', name: 200 },
          { label: '<500m', name: 500 },
        ],
      },
    ],
  },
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
      {
        uiType: 'radio',
        name: 'tableMode',
        label: '商品清单',
        options: [
          { label: '表格模式', name: 'table' },
          { label: '卡片模式', name: 'card' },
        ],
      },
      {
        uiType: 'checkbox',
        name: 'tableItems',
        label: '商品字段',
        options: columnOptions(tableColumnPresets.salesOrdersTableColumns),
        optionsDynamicRef: 'tableColumns',
        moreSet: 'salesOrdersTable',
      },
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
      {
        uiType: 'radio',
        name: 'tableMode',
        label: '商品清单',
        options: [
          { label: '表格模式', name: 'table' },
          { label: '卡片模式', name: 'card' },
        ],
      },
      {
        uiType: 'checkbox',
        name: 'tableItems',
        label: '商品字段',
        options: columnOptions(tableColumnPresets.salesOrdersTableColumns),
        optionsDynamicRef: 'tableColumns',
        moreSet: 'salesOrdersTable',
      },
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
      {
        uiType: 'radio',
        name: 'navMode',
        label: '顶部导航',
        options: [
          { label: '标准模式', name: 'default' },
          { label: '搜索模式', name: 'search' },
        ],
      },
      { uiType: 'switch', name: 'showGoods', label: '商品清单' },
      { uiType: 'switch', name: 'showRemark', label: '订单备注', desc: '在订单下面显示订单备注' },
      { uiType: 'switch', name: 'showInnerRemark', label: '内部备注', desc: '在订单下面显示内部备注' },
      { uiType: 'switch', name: 'showCost', label: '成本/毛利', desc: '开启后在订单下面显示成本及毛利' },
    ],
  },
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
      {
        uiType: 'radio',
        name: 'tableMode',
        label: '商品清单',
        options: [
          { label: '表格模式', name: 'table' },
          { label: '卡片模式', name: 'card' },
        ],
      },
      {
        uiType: 'checkbox',
        name: 'tableItems',
        label: '商品字段',
        options: columnOptions(tableColumnPresets.purchaseOrdersTableColumns),
      },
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
      {
        uiType: 'radio',
        name: 'tableMode',
        label: '商品清单',
        options: [
          { label: '表格模式', name: 'table' },
          { label: '卡片模式', name: 'card' },
        ],
      },
      {
        uiType: 'checkbox',
        name: 'tableItems',
        label: '商品字段',
        options: columnOptions(tableColumnPresets.purchaseOrdersTableColumns),
      },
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
      {
        uiType: 'radio',
        name: 'navMode',
        label: '顶部导航',
        options: [
          { label: '标准模式', name: 'default' },
          { label: '搜索模式', name: 'search' },
        ],
      },
      { uiType: 'switch', name: 'showGoods', label: '商品清单' },
      { uiType: 'switch', name: 'showRemark', label: '订单备注', desc: '开启后在订单下面显示订单备注' },
    ],
  },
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
}

/** A fresh copy of the defaults; the constant itself never changes. */
export const getThemeDefaults = (themeName: string): ThemeData => structuredClone(pageThemes[themeName]?.data ?? {})
