/*
 * Keeps the measure units and goods properties that forms choose from. Both start with the
 * built-in constants and are replaced by what the server returns, provided the session is still
 * the one that asked.
 */
import { defineStore } from 'pinia'
import { ref } from 'vue'
import { listProps, listUnit } from '@/api/goodsv2'
import { constant } from '@/common/constant'
import type { GoodsProp, MeasureUnit } from '@/records/goods'
import { sameSession } from '../session'

/**
 * Copies each entry, so that a change to the store's list cannot reach the shared constant; the
 * properties below copy their `values` too.
 */
const defaultUnits = (): MeasureUnit[] => constant.GOODS_UNITS.map((unit) => ({ ...unit }))
const systemProps = (): GoodsProp[] => constant.SYSTEM_PROPS.map((prop) => ({ ...prop, values: [...prop.values] }))

export const useDictionary = defineStore('dictionary', () => {
  const goodsUnits = ref(defaultUnits())
  const goodsProps = ref(systemProps())

  const SET_GOODS_UNITS = (list: MeasureUnit[]) => void (goodsUnits.value = list)
  const SET_GOODS_PROPS = (list: GoodsProp[]) => void (goodsProps.value = list)

  async function loadGoodsUnits() {
    const current = sameSession()
    const { data } = await listUnit()
    // A company without units of its own gets the built-in ones.
    if (current()) SET_GOODS_UNITS(data.length ? data : defaultUnits())
  }

  async function loadGoodsProps() {
    const current = sameSession()
    const { data } = await listProps()
    // Here the built-in entries always stay, in front of the company's own.
    if (current()) SET_GOODS_PROPS([...systemProps(), ...(Array.isArray(data) ? data : [])])
  }

  function clear() {
    // Leaves both lists empty, without the built-in entries, until the next load.
    SET_GOODS_UNITS([])
    SET_GOODS_PROPS([])
  }

  return {
    goodsUnits,
    goodsProps,
    SET_GOODS_UNITS,
    SET_GOODS_PROPS,
    setGoodsUnits: SET_GOODS_UNITS,
    setGoodsProps: SET_GOODS_PROPS,
    loadGoodsUnits,
    loadGoodsProps,
    clear,
  }
})
