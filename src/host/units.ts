/** Length in layout units (1/750 of the screen's width) as style text, for styles bound in templates. */
export const unit = (value: number | string): string => `calc(${Number(value)} * var(--ui-rpx))`

/** Length in layout units as px, for sums. Wide windows count as 375 px, like in the style sheets. */
export function unitToPx(value: number): number {
  const width = window.innerWidth > 960 ? 375 : window.innerWidth
  return (value * width) / 750
}
