/*
 * Keeps the state of a list that shows either customers or the groups they are sorted into. The
 * tab, the chosen group, the keyword and the filter make up the query. changeTab, search,
 * applyFilter, changeDistance and chooseGroup alter parts of it and then refresh, and load asks
 * for groups or customers depending on showsGroups. Choosing a group writes its id into reqData,
 * which turns the same tab into a list of that group's customers. loadGroups and changeTab draw on
 * one newestOnly counter, so a later start of either makes the earlier one give up.
 */
import { computed, reactive, ref, watch } from 'vue'
import { listStore } from '@/api/storev2'
import { $hasPermission } from '@/app/authorize'
import { pageMixin } from '@/app/pageMixin'
import { common } from '@/common/common'
import { toldByRequestLayer } from '@/common/http'
import { newestOnly } from '@/common/once'
import { usePage } from '@/host'
import type { Store, StoreGroup } from '@/records/store'
import { appStore } from '@/store'
import { groupKinds, storeListTabs, type GroupName, type StoreListTab } from './groups'
import type { StoreFilter } from './store-filter-popup.vue'

/** What the list of customers shows: a tab, one of its groups, what was searched for and filtered. */
export function browseStores(isMultiple: boolean) {
  const page = usePage()
  const { pageRequest, ...list } = pageMixin<Store>()

  const tabs = computed(() => {
    const { tabItems = [] } = appStore.theme.storeList!
    // An empty tabItems setting allows each tab. Group tabs need 'store-query' on top of their own
    // permission: members asks for both 'query-store-all' and 'store-query', routes for the latter
    // alone.
    return storeListTabs.filter(({ value, permission }) => {
      const isGroup = value in groupKinds
      return (
        (!tabItems.length || tabItems.includes(value)) &&
        (!permission || $hasPermission(permission)) &&
        (!isGroup || $hasPermission('store-query'))
      )
    })
  })
  const tab = ref<StoreListTab['value']>('all')
  // Is -1 when the current tab is no longer among the visible ones, which the watcher below relies
  // on.
  const navIndex = computed(() => tabs.value.findIndex(({ value }) => value === tab.value))
  /** The way to group customers that the tab stands for. */
  const kind = computed(() => groupKinds[tab.value as GroupName])

  const noGroup = { cateId: '', tagId: '', memberId: '', routeId: '' }
  const reqData = reactive({
    ...noGroup,
    keyword: '',
    location: '' as [number, number] | '',
    distance: '' as [number, number] | '',
    warning: '' as true | '',
    simple: true,
    pageSize: 20,
  })
  const highFilters = ref<StoreFilter>()
  /** What was searched for counts in the numbers of the groups too. */
  const filters = computed(() => ({ ...highFilters.value, keyword: reqData.keyword }))
  const chosenGroup = ref<StoreGroup>()
  const userLocation = ref<[number, number]>()
  // For 'all', 'location' and 'warning' kind is undefined in spite of its type, so this must be
  // true before kind is used to load groups.
  const showsGroups = computed(() => !!kind.value && !chosenGroup.value && !isMultiple)

  const groupList = ref<StoreGroup[]>([])
  const groupState = ref<'loading' | 'loaded' | 'failed'>('loading')
  const begin = newestOnly()

  async function loadGroups() {
    const isNewest = begin()
    groupState.value = 'loading'
    const reply = await toldByRequestLayer(kind.value.list(filters.value))
    // Overtaken by a newer load or tab: neither the groups, the state nor the pull-down belong to
    // this call any more.
    if (!isNewest()) return
    // Without a reply the groups shown before stay, and just the state tells of the failure.
    if (reply) groupList.value = reply.data
    groupState.value = reply ? 'loaded' : 'failed'
    page.endPullDown()
  }

  async function load(mode: 'append' | 'refresh' = 'append') {
    if (!appStore.hasLogin) return page.endPullDown()
    // Groups come in one piece, so a call to append does nothing while they show.
    if (!showsGroups.value) await pageRequest(listStore, { ...reqData, filters: filters.value }, mode)
    else if (mode === 'refresh') await loadGroups()
  }
  const refresh = () => load('refresh')

  async function locate() {
    const { longitude, latitude } = await appStore.dispatch('user/loadLocation')
    userLocation.value = [Number(longitude), Number(latitude)]
  }

  /** By its name: which tabs there are changes with the settings, and with one's rights. The first stands in for others. */
  async function changeTab(name?: string) {
    // No name, or one that is not visible, leads to the first visible tab, and to 'all' if none is
    // visible.
    const { value } = tabs.value.find(({ value }) => value === name) ?? tabs.value[0] ?? storeListTabs[0]!
    tab.value = value
    Object.assign(reqData, noGroup, { location: '', distance: '', warning: tab.value === 'warning' || '' })
    chosenGroup.value = undefined
    groupList.value = []
    list.dataList.value = []
    // Needed for customer tabs too: groups still under way must not fill groupList after it was
    // emptied.
    const isNewest = begin()
    if (tab.value === 'location' || tab.value === 'routes') {
      try {
        await locate()
      } catch (error) {
        common.msg((error as Error).message || '操作失败')
        // Routes can be read without knowing where one is.
        if (tab.value === 'location') return
      }
      // Another tab may have been opened while the location was awaited.
      if (!isNewest()) return
      if (tab.value === 'location') Object.assign(reqData, { location: userLocation.value, distance: [0, 5000] })
    }
    await refresh()
  }
  watch(navIndex, (index) => index < 0 && void changeTab())

  function changeDistance([from, to]: readonly [number, number]) {
    reqData.distance = [from, to]
    void refresh()
  }

  function search(keyword: string) {
    reqData.keyword = keyword
    // Under these tabs the search moves on to customers. Under cates the tab stays, and while no
    // group is chosen the keyword narrows the categories through filters.
    if (['tags', 'members', 'routes'].includes(tab.value)) tab.value = 'all'
    void refresh()
  }

  function applyFilter(filter: StoreFilter) {
    highFilters.value = filter
    // In filters the keyword of reqData overrides that of highFilters, so without this copy the
    // previous search would win.
    reqData.keyword = filter.keyword
    void refresh()
  }

  function chooseGroup(group: StoreGroup) {
    chosenGroup.value = group
    // For a category this sets cateId. As chosenGroup is already set, showsGroups is false and the
    // refresh loads customers.
    reqData[kind.value.field] = group._id
    void refresh()
  }

  return {
    ...list,
    tabs,
    navIndex,
    tab,
    kind,
    reqData,
    highFilters,
    filters,
    chosenGroup,
    userLocation,
    showsGroups,
    groupList,
    groupState,
    load,
    refresh,
    changeTab,
    changeDistance,
    search,
    applyFilter,
    chooseGroup,
  }
}
