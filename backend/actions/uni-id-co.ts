import { isPassword } from '../accounts/passwords.ts'
import { endSession, openSession } from '../accounts/sessions.ts'
import { action, refuseAndKeep } from '../call.ts'
import { id, object, text } from '../input.ts'

const TRIES = 5
const PAUSE = 600_000

interface Account {
  id: string
  password: string
  failures: number
  failed: number
}

export const login = action({
  access: 'none',
  writes: true,
  input: object({ username: text(64), mobile: text(11), password: text(64) }),
  async before({ db }, { username, mobile, password }) {
    const name = username || mobile
    const account = db.one<Account>(
      `select id, password, failures, failed from account where ${username ? 'username' : 'mobile'} = :name`,
      { name },
    )
    return { account, right: await isPassword(password, account?.password) }
  },
  run({ db, now }, _, { account, right }) {
    if (account && account.failures >= TRIES && now - account.failed < PAUSE) {
      return refuseAndKeep('密码错误次数过多，请稍后再试')
    }
    if (!account || !right) {
      if (account) {
        db.run('update account set failures = failures + 1, failed = :now where id = :id', { now, id: account.id })
      }
      return refuseAndKeep('用户名或密码错误')
    }
    db.run('update account set failures = 0 where id = :id', { id: account.id })
    return { uid: account.id, ...openSession(db, account.id, now) }
  },
})

/** A token that is already dead has nothing left to end. */
export const logout = action({
  access: 'none',
  run({ db, token }) {
    endSession(db, token)
    return {}
  },
})

export const setPushCid = action({
  access: 'login',
  writes: true,
  input: object({ pushClientId: id }),
  run({ db, account }, { pushClientId }) {
    // One phone belongs to the account that used it last.
    db.run(`update account set data = json_remove(data, '$.push') where data ->> 'push' = :pushClientId`, {
      pushClientId,
    })
    db.run(`update account set data = json_set(data, '$.push', :pushClientId) where id = :account`, {
      account,
      pushClientId,
    })
    return {}
  },
})
