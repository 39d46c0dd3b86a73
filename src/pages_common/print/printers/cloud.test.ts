/*
 * Compares the content that `documentOf` makes for five languages.
 */
import { expect, test } from 'vitest'
import type { CommandData } from '@/records/print'
import { documentOf } from './cloud'

const hex = (content: string) => Buffer.from(content, 'base64').toString('hex')

test('commands reach the backend as bytes, labels as text while they are nothing else', () => {
  const contentOf = (type: CommandData['type'], data: CommandData['data']) => documentOf({ type, data }).content
  expect(hex(contentOf('esc', [27, 64]))).toBe('1b40')
  expect(contentOf('cpcl', ['合计', 'PRINT'])).toBe(Buffer.from('合计\r\nPRINT\r\n').toString('base64'))
  // One line of bytes turns the whole label into bytes: 合 becomes `bacf` in GBK, not UTF-8, and
  // each line still ends in `0d0a`.
  expect(hex(contentOf('tspl', ['合', Uint8Array.of(255, 0)]))).toBe('bacf0d0aff000d0a')
  expect(contentOf('fe-tk', ['<B>合计', '</B>'])).toBe('<B>合计</B>')
  // The same markup, but in base64.
  expect(contentOf('xh-tk', ['<B>合计', '</B>'])).toBe(Buffer.from('<B>合计</B>').toString('base64'))
})
