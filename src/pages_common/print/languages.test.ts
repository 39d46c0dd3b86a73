/*
 * Checks with a single page whether a printer's kind takes its language.
 */
import { expect, test } from 'vitest'
import type { CmdType } from '@/records/print'
import { suits } from './languages'

// No kind counts as bluetooth, so 'esc' passes; 'toString' must not find what objects inherit.
test.each<[printer: string, language: CmdType, isTaken: boolean]>([
  ['', 'esc', true],
  ['bluetooth', 'cpcl', true],
  ['bluetooth', 'image', false],
  ['lk-cloud-print', 'image', true],
  ['fe-cloud-print', 'esc', false],
  ['new-cloud-print', 'esc', false],
  ['toString', 'esc', false],
])('a printer of kind "%s" and %s: %s', (printer, type, isTaken) =>
  expect(suits([{ templateData: {}, commandData: { type, data: '' } }], printer)).toBe(isTaken),
)
