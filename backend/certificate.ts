import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { networkInterfaces } from 'node:os'
import { join } from 'node:path'
import { generate } from 'selfsigned'

/** The addresses under which others in the network reach this machine. */
export const networkAddresses = (): string[] =>
  Object.values(networkInterfaces()).flatMap(
    (list) =>
      list?.filter(({ internal, family }) => !internal && family === 'IPv4').map(({ address }) => address) ?? [],
  )

/** Phones give camera and position to secure pages only: in the shop's network the server speaks https. */
export async function ownCertificate(folder: string): Promise<{ key: string; cert: string }> {
  const file = join(folder, 'certificate.json')
  if (existsSync(file)) return JSON.parse(readFileSync(file, 'utf8'))
  const ends = new Date()
  ends.setFullYear(ends.getFullYear() + 2)
  const { private: key, cert } = await generate([{ name: 'commonName', value: 'Quovix' }], {
    keySize: 2048,
    algorithm: 'sha256',
    notAfterDate: ends,
    extensions: [
      {
        name: 'subjectAltName',
        altNames: [
          { type: 2, value: 'localhost' },
          ...['127.0.0.1', ...networkAddresses()].map((ip) => ({ type: 7 as const, ip })),
        ],
      },
    ],
  })
  writeFileSync(file, JSON.stringify({ key, cert }), { mode: 0o600 })
  return { key, cert }
}
