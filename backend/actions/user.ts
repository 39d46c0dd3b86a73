/*
 * Answers what signed-in users ask about themselves: profile, companies, signatures and addresses.
 * The account comes from the context and not from the input, and goes along into each query or
 * helper. Nickname and picture live in the JSON column data of the account, which userInfo reads
 * and updateUserInfo patches. The url of a picture or signature is checked before it is stored.
 */
import { addressFields, listAddresses, writeAddress } from '../accounts/addresses.ts'
import { companyInfo, defaultCompany } from '../accounts/companies.ts'
import { addSignature, deleteSignature, listSignatures, setDefaultSignature } from '../accounts/signatures.ts'
import { action, page, refuse } from '../action.ts'
import type { Database } from '../database/index.ts'
import { checkAvatar, checkOwnFile, dropAvatar } from '../files/accountFiles.ts'
import { flag, id, object, paging, text } from '../input.ts'

/**
 * The account must exist, since a missing row is not handled; the callers pass that of a signed-in
 * session. A null username or mobile leaves as ''.
 */
function userInfo(db: Database, account: string) {
  const row = db.one<{ username: string | null; mobile: string | null; data: string }>(
    'select username, mobile, data from account where id = :account',
    { account },
  )!
  const { nickname = '', avatar_file } = JSON.parse(row.data)
  return {
    _id: account,
    username: row.username ?? '',
    nickname,
    avatar: avatar_file?.url ?? '',
    avatar_file,
    mobile: row.mobile ?? '',
  }
}

export const getUserInfo = action({ access: 'login', run: ({ db, account }) => userInfo(db, account) })

export const getUserLoginInfo = action({
  access: 'login',
  run: ({ db, account }) => ({
    userInfo: userInfo(db, account),
    companyInfo: companyInfo(db, defaultCompany(db, account), account),
  }),
})

/** Tests the company that is asked for: on a switch the envelope still carries the old one. */
export const getUserCompany = action({
  access: 'login',
  input: object({ companyId: id, setDefault: flag }),
  run({ db, account }, { companyId, setDefault }) {
    const company = companyId || defaultCompany(db, account)
    // Without a companyId the stored default is used, and an account that has none gets undefined
    // rather than a refusal.
    if (!company) return undefined
    const info = companyInfo(db, company, account)
    if (!info) refuse('您不是该商户的成员，请切换商户', 'uni-id-company-auth-failed')
    // Written only after companyInfo has found the caller in the company, so a refused switch
    // leaves the old default in place.
    if (setDefault) db.run('update account set company = :company where id = :account', { company, account })
    return info
  },
})

export const getUserCompanys = action({
  access: 'login',
  // company breaks the tie between memberships with the same create_time, so the order is the same
  // on each call.
  run: ({ db, account }) =>
    db
      .all<{ company: string }>(
        'select company from member where account = :account and enabled = 1 order by create_time, company',
        { account },
      )
      .map(({ company }) => {
        const { _id, name, role_name } = companyInfo(db, company, account)!
        return { _id, name, role_name }
      }),
})

/** The caller's own nickname or picture, and nothing else of the account. */
export const updateUserInfo = action({
  access: 'login',
  writes: true,
  input: object({
    nickname: text(32),
    avatar_file: object({ extname: text(8), name: text(300), url: text(500) }).optional(),
  }),
  run({ db, account, removeFile }, { nickname, avatar_file }) {
    if (avatar_file) {
      // The new file is checked before the old one goes, and both steps precede the update, which
      // overwrites the old avatar_file.
      checkAvatar(db, account, avatar_file.url)
      dropAvatar(db, account, avatar_file.url, removeFile)
    }
    // An empty nickname spreads to nothing, so the old one stays: { nickname: '' } alone ends in
    // updated 0.
    const changes = { ...(nickname && { nickname }), ...(avatar_file && { avatar_file }) }
    if (!Object.keys(changes).length) return { updated: 0 }
    // json_patch merges, so keys that changes lacks survive, such as push, which setPushCid
    // writes.
    const updated = db.run('update account set data = json_patch(data, :changes) where id = :account', {
      account,
      changes: JSON.stringify(changes),
    })
    return { updated }
  },
})

export const listSign = action({
  access: 'login',
  input: object({ lastId: id, pageSize: paging.pageSize }),
  run({ db, account }, { lastId, pageSize }) {
    const { rows, total } = listSignatures(db, account, lastId, pageSize)
    return page(rows, total)
  },
})

export const saveSign = action({
  access: 'login',
  writes: true,
  input: object({ data: object({ signUrl: text(500) }) }),
  run({ db, account, now }, { data: { signUrl } }) {
    // Must pass before addSignature, or a refused file would end up among the signatures.
    checkOwnFile(db, account, signUrl)
    addSignature(db, account, signUrl, now)
  },
})

export const setDefaultSign = action({
  access: 'login',
  writes: true,
  input: object({ signId: id }),
  run: ({ db, account }, { signId }) => setDefaultSignature(db, account, signId),
})

export const deleteSign = action({
  access: 'login',
  writes: true,
  input: object({ signId: id }),
  run: ({ db, account }, { signId }) => deleteSignature(db, account, signId),
})

export const listAddress = action({
  access: 'login',
  input: object(paging),
  run: ({ db, account }, query) => listAddresses(db, account, query),
})

export const saveAddress = action({
  access: 'login',
  writes: true,
  input: object({ addrId: id, data: addressFields }),
  run: ({ db, account, now }, { addrId, data }) => writeAddress(db, account, addrId, data, now),
})
export const deleteAddress = action({
  access: 'login',
  writes: true,
  input: object({ addrId: id }),
  // With account in the condition, the id of somebody else's address deletes nothing, and neither
  // does an unknown one. void drops the result, so the reply does not tell these cases from a real
  // deletion.
  run: ({ db, account }, { addrId }) =>
    void db.run('delete from address where account = :account and id = :addrId', { account, addrId }),
})
