import { device } from '@/host'

/** What a bar at the bottom keeps free under its controls: the safe area less 14 px, which the bar's own space covers. */
export const bottomInset = (): number => Math.max(0, (device.info().safeArea.bottom ?? 0) - 14)
