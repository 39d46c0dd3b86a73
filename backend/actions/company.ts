/*
 * Creates, reads and edits companies. Creating needs only a login and is guarded against double
 * submission, reading depends on whether the member has work in the company, and editing is left
 * to admins. Both forms go through checkTrade before anything is written.
 */
import { hasWork } from '../accounts/members.ts'
import { findCompany, saveCompany as save } from '../accounts/companies.ts'
import { action, refuse } from '../action.ts'
import { object, oneOf, picture, text, time } from '../input.ts'
import { createCompany as create } from '../newCompany.ts'
import { constant } from '../shared.ts'

/**
 * Values are compared with ===, so this suits flat records only; a nested object would count as
 * different even with equal contents.
 */
const isSubset = (part: Record<string, unknown>, whole: Record<string, unknown>) =>
  Object.entries(part).every(([name, value]) => whole[name] === value)

const checkTrade = (trade: number) =>
  constant.INDUSTRY_TYPES.some(({ value }) => value === trade) || refuse('请选择所属行业')

export const createCompany = action({
  access: 'login',
  writes: true,
  input: object({ name: text(100), contact: text(32), telephone: text(32), trade: time.default(10) }),
  run({ db, account, now }, form) {
    if (!form.name) refuse('请填写商户或公司名称')
    if (form.name.length < 4 || form.name.length > 32) refuse('名称长度4～32字符')
    if (!form.contact) refuse('请填写负责人或联系人')
    checkTrade(form.trade)
    // Whoever reloads the page before the answer has come fills in the same form once more.
    const { name, ...details } = form
    // With now in milliseconds, 600,000 is ten minutes. Only companies of this account with
    // exactly this name are candidates.
    const recent = db.all<{ id: string; data: string }>(
      'select id, data from company where creator = :account and name = :name and create_time > :since',
      { account, name, since: now - 600_000 },
    )
    // Contact, telephone and trade must agree too. A second form with another telephone therefore
    // makes a second company, while an identical one gets the id of the first.
    const same = recent.find(({ data }) => isSubset(details, JSON.parse(data)))
    return { id: same?.id ?? create(db, account, form, now) }
  },
})

export const updateCompanyAppMode = action({
  access: 'admin',
  writes: true,
  input: object({ app_mode: oneOf(['stock', 'simple']) }),
  run({ db, company }, { app_mode }) {
    db.run('update company set app_mode = :app_mode where id = :company', { company, app_mode })
  },
})

export const getCompany = action({
  access: 'joined',
  run({ db, company, member }) {
    const record = findCompany(db, company)
    // A member without work learns only the id and name, not the contact details.
    return hasWork(member) ? record : { _id: company, name: record.name }
  },
})

/** What is edited of the record that travels along. */
export const saveCompany = action({
  access: 'admin',
  writes: true,
  input: object({
    name: text(100),
    contact: text(32),
    telephone: text(32),
    address: text(200),
    logoUrl: picture,
    trade: time.default(99),
    admin_name: text(32),
    update_time: time.optional(),
  }),
  run({ db, company, now }, form) {
    // The minimum here is three characters, while createCompany asks for four.
    if (form.name.length < 3) refuse('请填写完整商户名称(3~18个字符)')
    if (!form.contact) refuse('请填写商户联系人')
    if (!form.telephone) refuse('请填写联系电话')
    checkTrade(form.trade)
    save(db, company, form, now)
  },
})
