/*
 * Runs the checks of numbers, names and passwords against texts at the edges of their rules. The
 * two fault functions return a message or "", so `!` turns them into "will do".
 */
import { expect, test } from 'vitest'
import { isMobile, mobileOf, passwordFault, usernameFault } from './credentials'

test.each([
  ['12345678', true],
  ['pass word 16 cha', true],
  ['密码也可以用汉字', true],
  ['1234567', false],
  ['12345678901234567', false],
  [' 12345678', false],
  ['12345678 ', false],
  ['1234\n5678', false],
])('the password %j will do: %s', (password, fits) => expect(!passwordFault(password)).toBe(fits))

// Ten digits pass, but eleven starting with 1 read as a mobile number, also behind 86.
test.each([
  ['shop88', true],
  ['2026', true],
  ['1380013800', true],
  ['13800138000', false],
  ['8613800138000', false],
  ['my shop', false],
  ['店主', false],
  ['ab', false],
  ['', false],
])('the user name %j will do: %s', (username, fits) => expect(!usernameFault(username)).toBe(fits))

test.each([
  ['13800138000', true],
  ['23800138000', false],
  ['138 0013 8000', false],
  ['13800138000\n', false],
])('%j is a mobile number: %s', (text, is) => expect(isMobile(text)).toBe(is))

// Wide digits are folded to plain ones before the prefix is cut.
test.each(['+86 139 0000-0002', '0086 13900000002', '8613900000002', '86 139 0000 0002', '１３９００００００02'])(
  'the number %s is 13900000002',
  (text) => expect(mobileOf(text)).toBe('13900000002'),
)
