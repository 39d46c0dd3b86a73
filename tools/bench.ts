/*
 * Starts a server of its own on an empty temporary folder, signs up one owner and hands both to
 * the wanted measurements in a fixed order. The order counts, because the parts share the server,
 * its database and the one `owner` object, whose company changes on the way. The server is stopped
 * and the folder removed at the end.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { startServer } from '../backend/server.ts'
import { buildWhenOld } from '../build/fresh.ts'
import { signUp } from '../backend/caller.ts'
import { benchApp } from './bench/app.ts'
import { benchGoods, makeCatalogue } from './bench/goods.ts'
import { PASSWORD } from './bench/browser.ts'
import { benchLines } from './bench/lines.ts'
import { benchMap } from './bench/map.ts'
import { benchPaper } from './bench/paper.ts'
import { benchPicks } from './bench/picks.ts'
import { benchPictures } from './bench/pictures.ts'
import { benchPopups } from './bench/popups.ts'
import { benchShop } from './bench/shop.ts'
import { benchStock } from './bench/stock.ts'
import { benchTrade } from './bench/trade.ts'

/** Measures the app on data of its own making and prints medians: all of it, or the parts that are named. */
const SMALL = ['app', 'lines', 'popups', 'map', 'paper', 'pictures']
/**
 * These three need the large catalogue, which is built once for them.
 */
const LARGE = ['goods', 'picks', 'stock']
const PARTS = [...SMALL, 'shop', ...LARGE, 'trade']
const named = process.argv.slice(2)
/**
 * A misspelt name ends the run here, before the build and the server cost any time.
 */
const unknown = named.filter((part) => !PARTS.includes(part))
if (unknown.length) {
  console.error(`没有这一部分：${unknown.join('、')}。可选：${PARTS.join('、')}`)
  process.exit(1)
}
const isWanted = (part: string) => !named.length || named.includes(part)

const site = await buildWhenOld()
const dataFolder = mkdtempSync(join(tmpdir(), 'quovix-bench-'))
const { address, db, stop } = await startServer({ port: 0, dataFolder, site })
const owner = await signUp(db, { username: 'bench', password: PASSWORD, nickname: '测量' })
const form = { name: '测量商行', contact: '测量', telephone: '', trade: 10 }
// The parts call through this same object, so what they save lands in this company until another
// is set.
owner.company = (await owner.call('company/createCompany', form)).id

if (isWanted('app')) await benchApp(address, owner, 'bench')
if (isWanted('lines')) await benchLines(address, owner, 'bench')
if (isWanted('popups')) await benchPopups(dataFolder)
if (isWanted('map')) await benchMap(dataFolder)
if (isWanted('paper')) await benchPaper()
if (isWanted('pictures')) await benchPictures(address, owner, 'bench')
if (isWanted('shop')) await benchShop(address, db, owner, dataFolder)
// `makeCatalogue` puts a new company on `owner`, so the parts that want the small one have to run
// earlier. `trade` then works in whichever company was set last.
if (LARGE.some(isWanted)) {
  const categories = await makeCatalogue(db, owner)
  if (isWanted('goods')) await benchGoods(address, owner, 'bench', categories)
  if (isWanted('picks')) await benchPicks(address, 'bench')
  if (isWanted('stock')) await benchStock(address, db, owner)
}
if (isWanted('trade')) await benchTrade(address, db, owner, 'bench')
// The server goes first, as it works in the folder that is deleted next.
await stop()
rmSync(dataFolder, { recursive: true, force: true })
