import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'
import { refuse } from '../refuse.ts'

/** Hashing is slow on purpose. Two at a time leave room for pictures; one address may not queue up for everybody. */
const AT_ONCE = 2
const MOST_WAITING = 20
let running = 0
const waiting: { address: string; start: () => void }[] = []

async function derive(address: string, password: string, salt: Buffer): Promise<Buffer> {
  if (waiting.filter((other) => other.address === address).length >= MOST_WAITING) {
    refuse('操作过于频繁，请稍后再试', 'too-often')
  }
  if (running >= AT_ONCE) await new Promise<void>((start) => waiting.push({ address, start }))
  running++
  try {
    return await hash(password, salt)
  } finally {
    running--
    waiting.shift()?.start()
  }
}

const hash = (password: string, salt: Buffer): Promise<Buffer> =>
  new Promise((resolve, reject) =>
    scrypt(password.normalize(), salt, 32, { N: 16384, r: 8, p: 1 }, (error, key) =>
      error ? reject(error) : resolve(key),
    ),
  )

export async function hashPassword(address: string, password: string): Promise<string> {
  const salt = randomBytes(16)
  return `${salt.toString('base64')}:${(await derive(address, password, salt)).toString('base64')}`
}

const NOBODY = `${Buffer.alloc(16).toString('base64')}:${Buffer.alloc(32).toString('base64')}`

/** An unknown account costs as much time as a wrong password, so the answer tells nobody which names exist. */
export async function isPassword(address: string, password: string, stored = ''): Promise<boolean> {
  const [salt, key] = (stored || NOBODY).split(':').map((part) => Buffer.from(part, 'base64'))
  return timingSafeEqual(await derive(address, password, salt!), key!)
}
