/*
 * Compares a whole masked copy, so that fields which must stay readable are checked too.
 */
import { expect, test } from 'vitest'
import { masked } from './log'

test('tokens, passwords and codes never reach the log; failure codes do', () => {
  const form = { oldPassword: 'a', newPassword2: 'b', captcha: 'ABCD', code: '123456', mobile: '13800138000' }
  // Only a code of six digits is covered, and an empty password stays empty.
  expect(masked([{ data: form, uni_id_token: 't', code: 'refused', password: '' }])).toEqual([
    {
      data: { oldPassword: '***', newPassword2: '***', captcha: '***', code: '***', mobile: '13800138000' },
      uni_id_token: '***',
      code: 'refused',
      password: '',
    },
  ])
})
