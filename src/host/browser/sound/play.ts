import type { Failure } from '../../contract'
import { asWave } from './format'

export async function play(path: string): Promise<void> {
  let address = ''
  try {
    address = URL.createObjectURL(asWave(await (await fetch(path)).arrayBuffer()))
    const player = new Audio(address)
    await new Promise((ended, failed) => {
      player.onended = ended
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
