import { computed, nextTick, onBeforeUnmount, onMounted, ref, toRaw, type Ref } from 'vue'
import type { GoodsRow } from '@/records/selected'

export const ROW_HEIGHT = 46
/** Rows drawn beyond both ends of the screen. */
const SPARE = 8

/** Of a long document only the lines on the screen are drawn. */
export function visibleRows(
  rows: Ref<GoodsRow[]>,
  { root, body, scrolled }: { root(): Element | null; body(): Element | null; scrolled(): void },
) {
  const width = ref(390)
  const shown = ref({ from: 0, to: 30 })
  const visible = computed(() => rows.value.slice(shown.value.from, shown.value.to))

  const keys = new WeakMap<GoodsRow, number>()
  let lastKey = 0
  function keyOf(row: GoodsRow): number {
    const raw = toRaw(row)
    if (!keys.has(raw)) keys.set(raw, ++lastKey)
    return keys.get(raw)!
  }

  function measure(): void {
    const place = body()
    if (!place) return
    const { top } = place.getBoundingClientRect()
    const from = Math.max(0, Math.floor(-top / ROW_HEIGHT) - SPARE)
    const to = Math.max(from, Math.ceil((innerHeight - top) / ROW_HEIGHT) + SPARE)
    if (from !== shown.value.from || to !== shown.value.to) shown.value = { from, to }
  }
  let frame = 0
  function moved(): void {
    scrolled()
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(measure)
  }
  const sizes = new ResizeObserver(([entry]) => {
    if (entry!.contentRect.width) width.value = entry!.contentRect.width
    measure()
  })
  onMounted(() => {
    sizes.observe(root()!)
    // The page scrolls, not the table.
    document.addEventListener('scroll', moved, { capture: true, passive: true })
    void nextTick(measure)
  })
  onBeforeUnmount(() => {
    sizes.disconnect()
    document.removeEventListener('scroll', moved, { capture: true })
  })
  return { width, shown, visible, keyOf }
}
