interface Limit {
  ms: number
  /** What the user is told when it has passed. */
  message: string
}

/** What a printer that has a line of its own may take to answer it. */
export const CONNECTING: Limit = { ms: 3500, message: '连接打印设备失败, 请检查设备是否正常' }

/** What one printer is asked for: one thing at a time, in the order of asking. */
export class JobQueue {
  private last: Promise<unknown> = Promise.resolve()
  private readonly pending = new Set<(reason: Error) => void>()

  /** The limit counts from the job's own turn: whoever hears of a failure must not find it printed later. */
  add<T>(run: () => Promise<T>, limit?: Limit): Promise<T> {
    const before = this.last
    const job = new Promise<T>((resolve, reject) => {
      this.pending.add(reject)
      void before.then(async () => {
        if (!this.pending.has(reject)) return
        const timer = limit && setTimeout(reject, limit.ms, new Error(limit.message))
        try {
          resolve(await run())
        } catch (error) {
          reject(error)
        }
        clearTimeout(timer)
        this.pending.delete(reject)
      })
    })
    this.last = before.then(() => job).catch(() => {}) // told by whoever has asked for it
    return job
  }

  clear(): void {
    for (const reject of this.pending) reject(new Error('打印任务被清空'))
    this.pending.clear()
  }
}
