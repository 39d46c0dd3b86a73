/*
 * Sets up a complete trading business in an empty data folder. It refuses a folder with accounts,
 * signs up the owner, creates the company, and then runs the filling steps one after another.
 * Their order matters: staff are made before the customers and sales that receive them, and the
 * shop has to exist before its id can go into the printed link.
 */
import { randomBytes } from 'node:crypto'
import { openFiles } from '../backend/files/index.ts'
import { signUp } from '../backend/caller.ts'
import { openRecords } from '../backend/open.ts'
import { fillDaily } from './demo/daily.ts'
import { fillDictionaries } from './demo/dictionaries.ts'
import { fillGoods } from './demo/goods.ts'
import { fillMoney } from './demo/money.ts'
import { writeOperator } from './demo/operator.ts'
import { fillPainter } from './demo/painter.ts'
import { fillParties } from './demo/parties.ts'
import { fillShop } from './demo/shop.ts'
import { fillStaff } from './demo/staff.ts'
import { fillStock } from './demo/stock.ts'
import { fillTrade } from './demo/trade.ts'

/** Fills an empty data folder with a business to try the app with, and prints the logins of its people. */
const folder = process.env.DATA_DIR || 'data'
const db = openRecords(folder)
// A single account is enough to end the run with exit code 1 before the sign-up, so demo data
// never mixes with an existing business.
if (db.one('select 1 from account limit 1')) {
  console.error('数据目录已有账号，演示数据只能写入空目录（DATA_DIR）。')
  process.exit(1)
}

/**
 * Nine random bytes give twelve characters, new on every run and printed at the end.
 */
const password = randomBytes(9).toString('base64url')
const owner = await signUp(db, { username: 'demo', password, nickname: '陈晓梅' })
const { id } = await owner.call('company/createCompany', {
  name: '宏达粮油副食商行',
  contact: '陈晓梅',
  telephone: '0571-88231066',
  trade: 11,
})
// Has to be set before the filling steps, and `keepIn` builds its file paths from it.
owner.company = id

await fillDictionaries(owner)
const { staff, logins } = await fillStaff(db, owner, password)
await fillParties(owner, staff.sales)
const files = openFiles(db, folder)
const keepIn = (place: string) => (name: string, content: Buffer) =>
  files.save(owner.account, `cloud-file/${owner.company}/${place}/${name}`, [content], Date.now())
await fillGoods(owner, keepIn('goods'))
await fillTrade(db, owner, staff)
await fillDaily(owner)
await fillStock(owner)
await fillMoney(db, owner)
await fillPainter(db, owner, keepIn('painter'))
const shop = await fillShop(db, owner, keepIn('ziruzu'))
await writeOperator(folder)

db.close()
const link = `http://localhost:8260/#/pages_shops/home-index?spsid=${shop}`
console.info([`演示账号 demo，密码 ${password}`, ...logins, `订货店铺 ${link}`].join('\n'))
