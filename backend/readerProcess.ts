import { constants, setPriority } from 'node:os'
import { callActions, readActions, type CallRequest, type Reply } from './call.ts'
import { openReading } from './database/index.ts'
import { openOperator } from './operator/index.ts'

const [, , folder = ''] = process.argv
const db = openReading(folder)
const call = callActions({
  db,
  send() {
    throw new Error('who only reads sends nothing')
  },
  actions: await readActions(),
  operator: openOperator(folder).settings,
  isReader: true,
})

// Where cores are few, the server goes first.
setPriority(constants.priority.PRIORITY_BELOW_NORMAL)

// Ctrl+C reaches both: the server is the one to stop.
process.on('SIGINT', () => {})

/** The server sends one request at a time. When it ends, so does this process. */
process.on('message', async (request: CallRequest) => {
  // All figures of a report are of one moment, though others go on saving.
  db.script('begin')
  const { body, ...reply } = await call(request)
  db.script('commit')
  const text = 'prepared' in reply ? undefined : JSON.stringify(body)
  process.send!({ ...reply, body: {}, text } satisfies Reply)
})
process.send!('ready')
