import { fork, type ChildProcess } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import type { CallRequest, Reply } from './call.ts'

const PROGRAM = fileURLToPath(new URL('./readerProcess.ts', import.meta.url))

/**
 * Reads what takes long in a process of its own, so that the server goes on answering everybody else, also when the reader
 * runs out of memory. One request after the other: a second reader would take as much memory again.
 */
export function openReader(folder: string) {
  let reader: ChildProcess | undefined
  let isReady = false
  let answer: (reply?: Reply) => void = () => {}
  let line: Promise<unknown> = Promise.resolve()
  let isStopped = false

  function start(): ChildProcess {
    const started = fork(PROGRAM, [folder], {
      execArgv: ['--import', import.meta.resolve('tsx')],
      // Spreadsheets are no JSON.
      serialization: 'advanced',
    })
    const fail = (reason: unknown) => {
      if (reader !== started) return
      reader = undefined
      isReady = false
      started.kill('SIGKILL')
      console.error('reader', reason)
      answer()
    }
    started.once('message', () => {
      isReady = true
      started.on('message', (reply) => answer(reply as Reply))
    })
    started.on('error', fail)
    started.on('exit', (code, signal) => fail(signal ?? code))
    return started
  }

  const ask = (request: CallRequest) =>
    new Promise<Reply | undefined>((done) => {
      // Whoever still waits has been cut off.
      if (isStopped) return
      reader ??= start()
      if (!isReady) return done(undefined)
      answer = done
      reader.send(request)
    })

  reader = start()
  return {
    /** Answers nothing when the reader has failed or isn't there yet: the server then reads by itself. */
    read(request: CallRequest): Promise<Reply | undefined> {
      const turn = line.then(() => ask(request)).catch((error) => void console.error('reader', error))
      line = turn
      return turn
    },
    /** Reading can be cut short at any moment. */
    async stop(): Promise<void> {
      isStopped = true
      const last = reader
      reader = undefined
      if (!last) return
      const ended = new Promise((done) => last.once('exit', done))
      last.kill('SIGKILL')
      await ended
    },
  }
}
