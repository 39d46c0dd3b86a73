/*
 * Caches the goods categories of the current session for a short time. Loading fills the list and
 * starts its lifetime; expiring ends the lifetime but leaves the list on show until the next load.
 */
import { defineStore } from 'pinia'
import { ref } from 'vue'
import { listCategory } from '@/api/goodsv2'
import type { GoodsCategory } from '@/records/goods'
import { sameSession } from '../session'

const LIFETIME = 180_000

export const useComData = defineStore('comData', () => {
  const categoryList = ref<GoodsCategory[]>([])
  const categoryExpire = ref(0)

  function updateCategoryList(list: GoodsCategory[]) {
    categoryList.value = list
    categoryExpire.value = Date.now() + LIFETIME
  }
  const expireCategory = () => void (categoryExpire.value = 0)

  async function loadGoodsCategoryAll(force = false) {
    // An empty list is fetched again even within its three minutes.
    if (categoryList.value.length && Date.now() <= categoryExpire.value && !force) return
    const current = sameSession()
    const { data } = await listCategory({ all: true })
    // An answer that arrives after the session has changed is dropped.
    if (current()) updateCategoryList(Array.isArray(data) ? data : [])
  }

  function clear() {
    categoryList.value = []
    categoryExpire.value = 0
  }

  return { categoryList, categoryExpire, updateCategoryList, expireCategory, loadGoodsCategoryAll, clear }
})
