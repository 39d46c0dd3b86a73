import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { startServer } from '../backend/server.ts'
import { buildWhenOld } from '../build/fresh.ts'
import { signUp } from '../backend/caller.ts'
import { benchApp } from './bench/app.ts'
import { benchGoods } from './bench/goods.ts'
import { PASSWORD } from './bench/browser.ts'
import { benchLines } from './bench/lines.ts'
import { benchPicks } from './bench/picks.ts'
import { benchPopups } from './bench/popups.ts'
import { benchStock } from './bench/stock.ts'

/** Measures the app on data of its own making and prints medians. */
const site = await buildWhenOld()
const dataFolder = mkdtempSync(join(tmpdir(), 'quovix-bench-'))
const { address, db, stop } = await startServer({ port: 0, dataFolder, site })
const owner = await signUp(db, { username: 'bench', password: PASSWORD, nickname: '测量' })
const form = { name: '测量商行', contact: '测量', telephone: '', trade: 10 }
owner.company = (await owner.call('company/createCompany', form)).id

await benchApp(address, owner, 'bench')
await benchGoods(address, owner, 'bench')
await benchStock(address, owner)
await benchLines(address, owner, 'bench')
await benchPopups(dataFolder)
await stop()
await benchPicks(dataFolder, 'bench')

rmSync(dataFolder, { recursive: true, force: true })
