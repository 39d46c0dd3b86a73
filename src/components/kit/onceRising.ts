/**
 * Runs when a sheet that opens now has begun to rise. Heavy content is drawn while it moves: before, it would hold the
 * sheet back after the tap.
 */
export function onceRising(run: () => void): void {
  // The first frame shows the sheet at its start, from the second on it moves by itself.
  requestAnimationFrame(() => requestAnimationFrame(run))
}
