import { onBeforeUnmount, onMounted, watch, type ShallowRef } from 'vue'
import {
  ArcElement,
  BarController,
  BarElement,
  CategoryScale,
  Chart,
  DoughnutController,
  LinearScale,
  LineController,
  LineElement,
  PointElement,
  Tooltip,
  type ChartConfiguration,
} from 'chart.js'

Chart.register(
  ArcElement,
  BarController,
  BarElement,
  CategoryScale,
  DoughnutController,
  LinearScale,
  LineController,
  LineElement,
  PointElement,
  Tooltip,
)

/** The colours of charts in their order; groups after the fifth are grey. */
export const chartColour = (place: number): string => (place < 5 ? `--ui-chart-${place + 1}` : '--ui-outline')

/** Reads the value of a token, which differs between the light and the dark style. */
export type Token = (name: string) => string

/** Draws a chart, and draws it again when its data or the style of the app change. */
export function useChart(
  canvas: Readonly<ShallowRef<HTMLCanvasElement | null>>,
  configure: (token: Token) => ChartConfiguration,
): void {
  let chart: Chart | undefined
  function draw() {
    const styles = getComputedStyle(document.documentElement)
    chart?.destroy()
    chart = new Chart(
      canvas.value!,
      configure((name) => styles.getPropertyValue(name).trim()),
    )
  }
  const styles = new MutationObserver(draw)
  onMounted(() => {
    styles.observe(document.documentElement, { attributeFilter: ['class'] })
    watch(() => configure((name) => name), draw, { immediate: true })
  })
  onBeforeUnmount(() => {
    styles.disconnect()
    chart?.destroy()
  })
}
