import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'

const derive = (password: string, salt: Buffer): Promise<Buffer> =>
  new Promise((resolve, reject) =>
    scrypt(password.normalize(), salt, 32, { N: 16384, r: 8, p: 1 }, (error, key) =>
      error ? reject(error) : resolve(key),
    ),
  )

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16)
  return `${salt.toString('base64')}:${(await derive(password, salt)).toString('base64')}`
}

const NOBODY = `${Buffer.alloc(16).toString('base64')}:${Buffer.alloc(32).toString('base64')}`

/** An unknown account costs as much time as a wrong password, so the answer tells nobody which names exist. */
export async function isPassword(password: string, stored = ''): Promise<boolean> {
  const [salt, key] = (stored || NOBODY).split(':').map((part) => Buffer.from(part, 'base64'))
  return timingSafeEqual(await derive(password, salt!), key!)
}
