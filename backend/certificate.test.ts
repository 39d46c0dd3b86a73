/*
 * Asks for the certificate of one temporary folder again and again: a file that can be read gives
 * the same pair, a broken one gives way to a new pair that then stays.
 */
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { ownCertificate } from './certificate.ts'

const folder = mkdtempSync(join(tmpdir(), 'quovix-'))
afterAll(() => rmSync(folder, { recursive: true, force: true }))

test('phones keep the certificate that they have accepted; what a full disk has left of one is replaced', async () => {
  const first = await ownCertificate(folder)
  expect(await ownCertificate(folder)).toEqual(first)
  // The empty and the cut text fail at `JSON.parse`, the other two only when `X509Certificate`
  // gets no usable `cert`.
  for (const rest of ['', '{}', JSON.stringify(first).slice(0, 900), JSON.stringify({ ...first, cert: '' })]) {
    writeFileSync(join(folder, 'certificate.json'), rest)
    const next = await ownCertificate(folder)
    expect(next.cert).toContain('BEGIN CERTIFICATE')
    expect(await ownCertificate(folder)).toEqual(next)
  }
  expect(readdirSync(folder)).toEqual(['certificate.json'])
})
