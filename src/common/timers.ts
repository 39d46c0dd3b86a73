type Call = (...values: any[]) => unknown

/** Runs once things have been quiet for `wait` ms; with `immediate` at the first call, and then not before a quiet period. */
export function debounce<F extends Call>(run: F, wait = 1000, immediate = false): (...values: Parameters<F>) => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  return (...values) => {
    const first = immediate && timer === undefined
    clearTimeout(timer)
    timer = setTimeout(() => {
      timer = undefined
      if (!immediate) run(...values)
    }, wait)
    if (first) run(...values)
  }
}

/** Runs at most once in `wait` ms: at the end of that time, or with `leading` at its start. */
export function throttle<F extends Call>(run: F, wait = 1000, leading = false): (...values: Parameters<F>) => void {
  let last = -Infinity
  let timer: ReturnType<typeof setTimeout> | undefined
  return (...values) => {
    if (leading) {
      if (Date.now() - last <= wait) return
      last = Date.now()
      run(...values)
    } else if (timer === undefined) {
      timer = setTimeout(() => {
        timer = undefined
        run(...values)
      }, wait)
    }
  }
}
