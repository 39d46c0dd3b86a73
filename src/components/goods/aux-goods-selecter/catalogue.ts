import { computed, markRaw, reactive, ref } from 'vue'
import { listGoods } from '@/api/goodsv2'
import { getWarehouseDetail } from '@/api/stockv2'
import { pageMixin } from '@/app/pageMixin'
import { common } from '@/common/common'
import { toldByRequestLayer } from '@/common/http'
import { storedFilter, type GoodsField, type GoodsFilter } from '@/components/goods/aux-goods-filter-popup/filter'
import type { Goods } from '@/records/goods'
import type { ListedGoods } from './picks'

interface Wanted {
  storeId: string
  /** Stands above the warehouse that the user filters by. */
  warehouseId: string
  showStock: boolean
}

/** The goods that the selector lists: by category, keyword and filter, with the prices and stock of its form. */
export function browseGoods(wanted: () => Wanted, prepare: (record: Goods) => ListedGoods, onRefresh: () => void) {
  const stored = storedFilter()
  const showFields = ref<GoodsField[]>(stored.showFields ?? ['image', 'code', 'spec'])
  const request = reactive({ cid: '', keyword: '', isStar: false, dataType: stored.dataType ?? '', warehouseId: '' })
  const keyword = ref('')
  // Lines are made of these records: forms get plain ones.
  const list = pageMixin<ListedGoods>({ formatDatas: (rows) => rows.map((row) => markRaw(prepare(row))) })

  const warehouse = computed(() => wanted().warehouseId || request.warehouseId)
  const warehouseNames = reactive<Record<string, string>>({})
  /** Whose prices and stock count. */
  const of = computed(() => ({ storeId: wanted().storeId, warehouseId: warehouse.value }))

  function load(mode: 'append' | 'refresh' = 'append') {
    const { showStock } = wanted()
    return list.pageRequest(listGoods, { ...request, ...of.value, showSkus: true, showStock }, mode)
  }
  function refresh() {
    onRefresh()
    return load('refresh')
  }

  async function nameWarehouse(id: string) {
    if (!id || warehouseNames[id]) return
    const reply = await toldByRequestLayer(getWarehouseDetail(id))
    if (reply) warehouseNames[id] = reply.data.name
  }

  function start() {
    void refresh()
    void nameWarehouse(warehouse.value)
  }

  const category = computed(() => (request.isStar ? 'star' : request.cid))
  /** Refused while goods are loading. */
  function chooseCategory(id: string): boolean {
    if (list.dataLoading.value) {
      common.msg('正在查询数据～')
      return false
    }
    const isStar = id === 'star'
    Object.assign(request, { keyword: '', isStar, cid: isStar ? '' : id })
    keyword.value = ''
    void refresh()
    return true
  }

  function search(text: string) {
    request.keyword = text.trim()
    void refresh()
  }
  const forget = () => void (keyword.value = request.keyword = '')

  function applyFilter(filter: GoodsFilter) {
    showFields.value = filter.showFields
    request.dataType = filter.dataType
    request.warehouseId = filter.warehouseId ?? ''
    if (filter.warehouseId) warehouseNames[filter.warehouseId] = filter.warehouseName ?? ''
    void refresh()
  }

  function clearWarehouse() {
    request.warehouseId = ''
    void refresh()
  }

  const warehouseName = computed(() => warehouseNames[warehouse.value])
  return {
    ...list,
    of,
    showFields,
    keyword,
    category,
    warehouseName,
    start,
    load,
    refresh,
    chooseCategory,
    search,
    forget,
    applyFilter,
    clearWarehouse,
  }
}
