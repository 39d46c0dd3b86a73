import { ref } from 'vue'
import { onPageScroll } from '@/host'

const channels = (colour: string) => colour.split(',').map(Number)

/** Fades a page's top area in while the page scrolls. Colours are three channels, "255,255,255". */
export function navShadeMixin({
  shadeBackground,
  shadeTextColor,
}: {
  shadeBackground: string
  shadeTextColor?: string
}) {
  const navBgColor = ref('rgba(0,0,0,0)')
  const navTextColor = ref('rgba(0,0,0,1)')
  onPageScroll(({ offset }) => {
    navBgColor.value = `rgba(${shadeBackground},${Math.min(offset / 100, 1)})`
    if (!shadeTextColor) return
    // Black at the top, white while the ground is still clear, then the page's own colour.
    const mix = Math.min(offset, 255) / 255
    const base = Math.min(5 * offset, 255)
    const text = channels(shadeTextColor).map((channel) => Math.min(base + (channel - base) * mix, 255))
    navTextColor.value = `rgba(${text.join(',')},1)`
  })
  return { navBgColor, navTextColor }
}
