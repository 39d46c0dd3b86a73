/*
 * Sends one JSON text with lone surrogates through `readEnvelope`, and as stored data through
 * `removeHalves`: both have to leave the same.
 */
import { expect, test } from 'vitest'
import { readEnvelope } from '../envelope.ts'
import { removeHalves } from './halves.ts'
import { testBackend } from '../testing.ts'

const SENT = String.raw`{"action": "a", "data": {"nickname": "小\ud83d周\ud83d\ude00😀", "path": ["\\ud83d"], "\ude00": 1}}`
const WHOLE = { nickname: '小周😀😀', path: [String.raw`\ud83d`] }

test('half a smiley neither comes in nor stays: the database would end the server over it', async () => {
  expect(readEnvelope(SENT)?.data).toEqual(WHOLE)
  using backend = testBackend()
  await backend.owner()
  const data = JSON.stringify(JSON.parse(SENT).data)
  backend.db.run('update account set data = :data', { data })
  removeHalves(backend.db)
  expect(backend.db.one(`select data ->> '$.nickname' name, data from account`)).toEqual({
    name: WHOLE.nickname,
    data: JSON.stringify(WHOLE),
  })
})
