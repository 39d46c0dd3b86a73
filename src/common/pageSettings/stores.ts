import type { PageTheme } from './types'

/** Customers and visits. */
export const storeSettings = {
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
} satisfies Record<string, PageTheme>
