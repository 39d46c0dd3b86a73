import { encode } from '@/paper/gb18030'
import type { CommandData, CommandLine } from '@/records/print'

const NEW_LINE = [13, 10]
const bytesOf = (line: CommandLine): ArrayLike<number> => (typeof line === 'string' ? encode(line) : line)

/** Commands as a printer takes them over the air: pictures on labels are bytes already. */
export function commandBytes({ type, data }: CommandData): number[] {
  if (type === 'esc') return data as number[]
  if (type === 'ym-html') return encode(data as string)
  if (type !== 'cpcl' && type !== 'tspl') throw new Error('仅支持蓝牙小票模板')
  return (data as CommandLine[]).flatMap((line) => [...Array.from(bytesOf(line)), ...NEW_LINE])
}
