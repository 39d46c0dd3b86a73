import type { Caller } from '../../backend/caller.ts'

/** Name, contact, telephone and address. */
const STORES = [
  ['惠民生活超市', '周建国', '138 5715 2206', '青石镇解放路118号（菜市场东门）'],
  ['老街口便利店', '吴秀英', '139 5812 0037', '青石镇老街3号'],
  ['阿坤饭店', '林坤', '136 0571 9942', '青石镇滨河路56号'],
  ['城南农贸市场8号摊', '马大姐', '150 6817 3320', '城南农贸市场'],
  ['福满楼酒家', '郑经理', '0571-88236600', '人民东路201号'],
  ['小红帽幼儿园食堂', '沈老师', '137 3541 8805', '文教路17号'],
  ['云栖社区团购', '丁倩', '188 6715 4012', '云栖路9号3幢'],
  ['新华副食店', '何新华', '135 8801 7764', '新华街42号'],
  ['平安建筑工地食堂', '老贺', '159 6713 2218', '开发区平安路'],
  ['好又多连锁（东门店）', '徐敏', '0571-88270915', '东门广场1楼'],
  ['张记面馆', '张师傅', '181 5712 6603', '学院路77号'],
  ['溪口供销社', '陶主任', '0571-88410226', '溪口村委旁'],
]
const SUPPLIERS = [
  ['丰收粮油厂', '刘厂长', '0571-86330118', '临平工业区丰收路8号'],
  ['海天调味（杭州）配送中心', '孙敏', '0571-85120066', '良渚物流园B2'],
  ['康师傅经销处', '罗军', '138 0571 4470', '勾庄批发市场12号'],
  ['洁柔纸品华东仓', '蒋丽', '021-57660231', '上海市松江区新飞路'],
  ['浙北冷冻食品', '施老板', '139 6720 1183', '湖州市吴兴区'],
  ['老陈干货行', '陈根生', '137 5812 9006', '粮油市场C区9号'],
]
const AREAS: Record<string, string[]> = {
  青石镇: ['老街片', '滨河片', '菜市场'],
  城南: ['农贸市场', '文教路'],
  开发区: ['平安路', '物流园'],
  溪口: [],
}

/** Customers, suppliers and sales areas of a wholesaler. */
export async function fillParties(owner: Caller): Promise<void> {
  const record = ([name, contact, telephone, address]: string[]) => ({ name, contact, telephone, address })
  for (const store of STORES) await owner.call('storev2/index/saveStore', { storeId: '', data: record(store) })
  for (const supplier of SUPPLIERS) {
    await owner.call('supplierv2/index/saveSupplier', { supplierId: '', data: record(supplier) })
  }
  for (const [name, children] of Object.entries(AREAS)) {
    await owner.call('system/area/saveArea', { data: { name, parent_id: '' } })
    const top = await owner.call<{ _id: string; name: string }[]>('system/area/listArea')
    const parent_id = top.find((area) => area.name === name)!._id
    for (const child of children) await owner.call('system/area/saveArea', { data: { name: child, parent_id } })
  }
}
