/*
 * Keeps the address list of one account, each address as JSON in a row of the table address.
 * addressFields describes the form, writeAddress checks what has to be filled in and then updates
 * or inserts, and listAddresses gives the stored fields back page by page with the row's id as
 * _id. Both put the account into their conditions, so an id of somebody else's address matches
 * nothing.
 */
import { z } from 'zod'
import { newId, type Database } from '../database/index.ts'
import { text } from '../input.ts'
import { refuse } from '../refuse.ts'

const MOST = 50

/** [longitude, latitude], or an empty list. */
export const point = z.preprocess(
  (value) => (Array.isArray(value) && value.length === 2 ? value.map(Number) : []),
  z.array(z.number().min(-180).max(180)).max(2),
)
/** A mobile number and nothing else. */
export const isReachable = (telephone: string): boolean => /^1[3-9]\d{9}$/.test(telephone)

export const addressFields = z.object({
  name: text(50),
  gender: text(1),
  telephone: text(20),
  location: point,
  locaname: text(100),
  address: text(200),
})
type Address = z.infer<typeof addressFields>

/**
 * Pages count from 1: page 3 of 20 skips 40 rows. The id settles the order of rows with the same
 * create_time, so that none shows up on two pages.
 */
export const listAddresses = (
  db: Database,
  account: string,
  { pageNo, pageSize }: Record<'pageNo' | 'pageSize', number>,
) =>
  db
    .all<{ id: string; data: string }>(
      `select id, data from address where account = :account order by create_time desc, id desc
       limit :pageSize offset :offset`,
      { account, pageSize, offset: (pageNo - 1) * pageSize },
    )
    .map(({ id, data }) => ({ ...JSON.parse(data), _id: id }))

export function writeAddress(db: Database, account: string, id: string, address: Address, now: number): void {
  if (address.name.length < 2) refuse('请完善联系人姓名')
  if (!['1', '2'].includes(address.gender)) refuse('请完善性别')
  if (!isReachable(address.telephone)) refuse('请完善手机号')
  if (!address.locaname && !address.address) refuse('请完善地址')
  const data = JSON.stringify(address)
  // An empty id means a new address. Changing one returns before the count, so a full list can
  // still be edited.
  if (id) {
    const changed = db.run('update address set data = :data where account = :account and id = :id', {
      account,
      id,
      data,
    })
    if (!changed) refuse('该地址已删除')
    return
  }
  const { count } = db.one<{ count: number }>('select count(*) count from address where account = :account', {
    account,
  })!
  if (count >= MOST) refuse(`最多保存${MOST}个地址`)
  db.run('insert into address (account, id, create_time, data) values (:account, :id, :now, :data)', {
    account,
    id: newId(),
    now,
    data,
  })
}
