/** The middle of the measured values, and the value that 95 of 100 stay below. */
export function summary(values: number[]): { median: number; p95: number } {
  const sorted = [...values].sort((one, other) => one - other)
  const at = (part: number) => sorted[Math.min(sorted.length - 1, Math.floor(sorted.length * part))]!
  return { median: at(0.5), p95: at(0.95) }
}

export function report(what: string, values: number[], unit = 'ms'): void {
  const { median, p95 } = summary(values)
  console.info(`${what}: 中位数 ${median.toFixed(1)} ${unit}，95% ${p95.toFixed(1)} ${unit}（${values.length} 次）`)
}

/** Does a thing so many times and reports how long it took. */
export async function measure(what: string, runs: number, act: (run: number) => Promise<unknown>): Promise<void> {
  const times: number[] = []
  for (let run = 0; run < runs; run++) {
    const start = performance.now()
    await act(run)
    times.push(performance.now() - start)
  }
  report(what, times)
}
