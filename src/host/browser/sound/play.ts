/*
 * Plays a fetched file through an object URL, which is held until playback ends, fails or is
 * aborted; an abort resolves quietly.
 */
import type { Failure } from '../../contract'
import { asWave } from './format'

export async function play(path: string, until?: AbortSignal): Promise<void> {
  let address = ''
  try {
    address = URL.createObjectURL(asWave(await (await fetch(path)).arrayBuffer()))
    if (until?.aborted) return
    const player = new Audio(address)
    await new Promise<unknown>((ended, failed) => {
      player.onended = ended
      until?.addEventListener('abort', (event) => {
        // Settles first: pausing can make a pending play() reject, which then no longer counts as
        // a failure.
        ended(event)
        player.pause()
      })
      player.onerror = () => failed(player.error)
      player.play().catch(failed)
    })
  } catch (error) {
    console.warn('sound', error)
    throw { message: '录音无法播放' } satisfies Failure
  } finally {
    URL.revokeObjectURL(address)
  }
}
