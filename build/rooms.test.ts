/*
 * Checks the imports of the app and the backend against a table of which room may use which. A
 * generator reads the source files as text and yields each import it finds; the test turns both
 * ends into rooms and gathers the offences, so that one run shows them all. Files listed as joints
 * escape the table, but not the rule that actions stand alone.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'
import { expect, test } from 'vitest'

/**
 * Rooms open to pages and components alike. No area of pages is in it, so neither may import one.
 */
const SHARED = ['host', 'look', 'records', 'common', 'api', 'store', 'app', 'components', 'paper'].map(
  (room) => `src/${room}`,
)

/** Which rooms of the house each room may use, beside itself. Areas of pages use no other area. */
const ROOMS: Record<string, string[]> = {
  'src/records': [],
  'src/look': [],
  'src/host': ['src/look'],
  'src/common': ['src/host', 'src/records'],
  'src/paper': ['src/common', 'src/records'],
  'src/api': ['src/common', 'src/host', 'src/records'],
  'src/store': ['src/api', 'src/common', 'src/host', 'src/records'],
  'src/app': ['src/api', 'src/common', 'src/host', 'src/records', 'src/store'],
  'src/components': SHARED,
  'src/pages': SHARED,
  'backend/base': [],
  'backend/shared': ['src/common', 'src/paper', 'src/records'],
  'backend/database': ['backend/base', 'backend/shared'],
  'backend/outbox': ['backend/base'],
  'backend/files': ['backend/accounts', 'backend/base', 'backend/database'],
  'backend/accounts': ['backend/base', 'backend/database', 'backend/outbox', 'backend/shared'],
  'backend/operator': ['backend/files', 'backend/shared'],
  'backend/printing': ['action', 'base', 'database', 'files', 'operator', 'shared'].map((room) => `backend/${room}`),
  'backend/ledgers': ['backend/accounts', 'backend/base', 'backend/database', 'backend/shared'],
  'backend/action': ['accounts', 'base', 'database', 'operator', 'outbox', 'shared'].map((room) => `backend/${room}`),
  'backend/catalogue': ['accounts', 'action', 'base', 'database', 'ledgers', 'shared'].map((room) => `backend/${room}`),
  'backend/documents': ['accounts', 'action', 'base', 'catalogue', 'database', 'files', 'ledgers', 'shared'].map(
    (room) => `backend/${room}`,
  ),
  'backend/shop': ['accounts', 'action', 'base', 'catalogue', 'database', 'documents', 'shared'].map(
    (room) => `backend/${room}`,
  ),
  'backend/reports': ['accounts', 'base', 'catalogue', 'database', 'documents', 'ledgers', 'shared'].map(
    (room) => `backend/${room}`,
  ),
}

/** Files that bind rooms together. */
const JOINTS = [
  'src/main.ts',
  'src/types/',
  'src/components/kit/barSizes.ts',
  'backend/actions/',
  'backend/call.ts',
  'backend/caller.ts',
  'backend/newCompany.ts',
  'backend/open.ts',
  'backend/reader',
  'backend/server.ts',
  'backend/site.ts',
]
/** What every layer of the backend may use. */
const BASE = ['exact', 'input', 'period', 'page', 'refuse', 'envelope', 'certificate', 'service', 'gate']

/**
 * The room is the first name below src or backend, be it folder or file: "backend/shop/shops.ts"
 * gives "backend/shop", "backend/call.ts" gives "backend/call". Files in BASE count as one room,
 * so "backend/refuse.ts" gives "backend/base".
 */
function roomOf(path: string): string {
  const [side, name = ''] = path.split('/')
  const file = name.replace(/\.ts$/, '')
  if (side === 'backend' && BASE.includes(file)) return 'backend/base'
  return `${side}/${file}`
}

const root = join(import.meta.dirname, '..')
/**
 * Matches "from '…'", a bare "import '…'" and "import('…')" alike.
 */
const IMPORT = /(?:\bfrom|\bimport)\s*\(?\s*['"]([^'"]+)['"]/g

function* imports() {
  const files = ['src', 'backend'].flatMap((side) =>
    readdirSync(join(root, side), { recursive: true, encoding: 'utf8' }).map((file) => join(side, file)),
  )
  for (const file of files) {
    // Tests and their helpers, such as shopTesting.ts, may import across rooms.
    if (!/\.(ts|vue)$/.test(file) || /\.test\.ts$|[tT]esting\.ts$/.test(file)) continue
    for (const [, name] of readFileSync(join(root, file), 'utf8').matchAll(IMPORT)) yield { file, name: name! }
  }
}

test('every room of the house uses those below it alone', () => {
  const wrong: string[] = []
  let seen = 0
  for (const { file, name } of imports()) {
    // Only the database room may import the driver. This comes before the next line, which passes
    // over packages.
    if (name === 'libsql' && !file.startsWith('backend/database/')) wrong.push(`${file}: ${name}`)
    if (!/^(\.|@\/)/.test(name)) continue
    seen++
    // Both forms become paths from the root: in backend/shop/shops.ts, "../refuse.ts" becomes
    // "backend/refuse.ts".
    const used = name.startsWith('@/') ? `src/${name.slice(2)}` : relative(root, join(root, dirname(file), name))
    const [from, to] = [roomOf(file), roomOf(used)]
    const isJoint = JOINTS.some((joint) => file.startsWith(joint))
    // All areas of pages share one rule, yet from keeps its own name: an import from one area into
    // another differs in room, is not in the list and counts as wrong.
    const rules = from.startsWith('src/pages') ? 'src/pages' : from
    // An action stands alone: what two of them need lies in a room.
    const isAction = to === 'backend/actions' && file !== 'backend/call.ts'
    // A joint fails only by importing an action, and that holds for actions among themselves, as
    // they are joints too; call.ts is exempt. Any other file may use its own room and those listed
    // for it. A room without an entry in ROOMS may use no other, so a new room needs one.
    if (isJoint ? isAction : from !== to && !ROOMS[rules]?.includes(to)) wrong.push(`${file}: ${name}`)
  }
  // Guards the check itself: if the pattern or the folders stopped matching, wrong would be empty
  // and the test would pass unseen.
  expect(seen).toBeGreaterThan(500)
  expect(wrong).toEqual([])
})
