/** Where something that is dragged and zoomed may lie. All lengths in px. */

export interface Size {
  width: number
  height: number
}

/** What is wider than its window covers it; what is narrower stays inside. An edge may be pulled `safe` beyond. */
export function boundPlace(place: number, area: number, content: number, safe = 0): number {
  const between = (least: number, most: number) => Math.min(Math.max(place, least), most)
  if (content <= area) return between(-safe, area - content + safe)
  if (place < 0 && place + content > area) return place
  return place < 0 ? Math.max(place, area - content - safe) : between(0, safe)
}

/** How far something must shrink to show its whole width with a little room beside it. */
export const fittingScale = (area: number, content: number): number =>
  area >= content + 20 ? 1 : area / (content + 20)

export const centredPlace = (area: number, content: number, scale: number): number => (area - content * scale) / 2
