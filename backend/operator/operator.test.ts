/*
 * These tests run openOperator on a real temporary folder, made anew for each test and removed
 * after it. They write operator.json or pictures there, then look at the settings that come back,
 * the warnings on the console and the files that are handed out.
 */
import { mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openOperator, unknownOperator } from './index.ts'

let folder: string
let time = 1_700_000_000
beforeEach(() => void (folder = mkdtempSync(join(tmpdir(), 'quovix-'))))
afterEach(() => rmSync(folder, { recursive: true, force: true }))

/**
 * The reader parses again when the file's modification time differs from the one it knows. Two
 * quick writes could carry the same time, so each write sets one a second later than the last:
 * 1700000001, then 1700000002.
 */
const write = (settings: string) => {
  writeFileSync(join(folder, 'operator.json'), settings)
  utimesSync(join(folder, 'operator.json'), ++time, time)
}

test('a change counts at once; a file with a fault is named and leaves what was there', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const operator = openOperator(folder)
  expect(operator.settings()).toEqual(unknownOperator)
  write('{"telephone": "40012345678", "banner": [{"img": "春季.png", "url": "/pages_mine/about/about"}]}')
  const { telephone, banner } = operator.settings()
  expect(telephone).toBe('40012345678')
  expect(banner).toEqual([
    { img: `/qv-app/${encodeURIComponent('春季.png')}`, url: '/pages_mine/about/about', type: 'page', title: '' },
  ])
  // In order: broken JSON, an unknown key, an address that is not http, a download without https,
  // a picture name with a slash, a map address with a foreign word, and one without {y}.
  for (const fault of [
    '{"telephone": ',
    '{"telefone": "1"}',
    '{"helpUrl": "javascript:alert(1)"}',
    '{"android": {"downloadUrl": "http://example.com/a.apk"}}',
    '{"banner": [{"img": "../quovix.db"}]}',
    '{"map": {"url": "https://{s}.example.com/{z}/{x}/{y}.png"}}',
    '{"map": {"url": "https://example.com/{z}/{x}.png"}}',
  ]) {
    warn.mockClear()
    write(fault)
    // The fault stands on both sides so that a failing comparison shows which one it was.
    expect([fault, operator.settings().telephone]).toEqual([fault, '40012345678'])
    expect(warn).toHaveBeenCalledOnce()
  }
})

test('a fault beside a key does not bring the key into the log', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  // The key lacks its quotes, so JSON.parse fails right there and its message would quote the text
  // around it.
  write('{"printClouds": {"feie": {"user": "me", "key": a1b2c3d4}}}')
  openOperator(folder).settings()
  expect(warn).toHaveBeenCalledOnce()
  expect(warn.mock.calls.join()).not.toMatch(/a1b2/)
})

test('only the agreements and real pictures leave the data folder', async () => {
  const operator = openOperator(folder)
  const text = async (name: string) => (await operator.file(name))?.content.toString()
  expect(await text('privacy-agreement.html')).toContain('隐私协议')
  writeFileSync(join(folder, 'privacy-agreement.html'), '自己的协议')
  expect(await text('privacy-agreement.html')).toBe('自己的协议')

  writeFileSync(join(folder, 'outbox.jsonl'), '{}')
  writeFileSync(join(folder, 'fake.png'), '<script>')
  // Latin1 writes \x89 as one byte; UTF-8 would make two of it and the PNG signature would no
  // longer be recognised.
  writeFileSync(join(folder, 'code.png'), '\x89PNG\r\n\x1a\n', 'latin1')
  // The picture code.png does exist, but with "../" before it the name is refused for its slash.
  // By contrast, fake.png has a fitting name and fails by its content.
  for (const name of ['outbox.jsonl', 'operator.json', 'quovix.db', 'fake.png', '../code.png', 'none.png']) {
    expect([name, await text(name)]).toEqual([name, undefined])
  }
  expect(await operator.file('code.png')).toMatchObject({ type: 'image/png' })
})
