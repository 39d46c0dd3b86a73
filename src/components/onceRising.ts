/**
 * Runs when a sheet that opens now has begun to rise. Heavy content is drawn while it moves: before, it would hold the
 * sheet back after the tap.
 */
export function onceRising(run: () => void): void {
  // The kit's transition starts in the second frame.
  let frames = 3
  const step = () => (frames-- ? requestAnimationFrame(step) : run())
  step()
}
