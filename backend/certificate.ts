import { createPrivateKey, X509Certificate } from 'node:crypto'
import { readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { networkInterfaces } from 'node:os'
import { join } from 'node:path'
import { generate } from 'selfsigned'

/** The addresses under which others in the network reach this machine. */
export const networkAddresses = (): string[] =>
  Object.values(networkInterfaces()).flatMap(
    (list) =>
      list?.filter(({ internal, family }) => !internal && family === 'IPv4').map(({ address }) => address) ?? [],
  )

interface Certificate {
  key: string
  cert: string
}

/** The one that phones have accepted. None when there is none yet, or when a full disk has left only part of it. */
function readCertificate(file: string): Certificate | undefined {
  try {
    const { key, cert } = JSON.parse(readFileSync(file, 'utf8'))
    return new X509Certificate(cert).checkPrivateKey(createPrivateKey(key)) ? { key, cert } : undefined
  } catch {
    return undefined
  }
}

function writeCertificate(file: string, certificate: Certificate): void {
  const part = `${file}.part`
  try {
    writeFileSync(part, JSON.stringify(certificate), { mode: 0o600, flush: true })
    renameSync(part, file)
  } catch (error) {
    rmSync(part, { force: true })
    // It serves until the server stops.
    console.error(`证书没有保存，下次启动时手机需要重新确认。（${(error as Error).message}）`)
  }
}

/** Phones give camera and position to secure pages only: in the shop's network the server speaks https. */
export async function ownCertificate(folder: string): Promise<Certificate> {
  const file = join(folder, 'certificate.json')
  const known = readCertificate(file)
  if (known) return known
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
  writeCertificate(file, { key, cert })
  return { key, cert }
}
