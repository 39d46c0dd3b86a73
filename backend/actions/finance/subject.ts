/*
 * Keeps the two-level tree of income and expense subjects. Entries and child subjects refer to a
 * subject by its code, while the phone mostly sends the id, so find accepts either. Preset
 * subjects can be listed and used as parents, but findOwn keeps them from being renamed or
 * deleted.
 */
import { action } from '../../action.ts'
import { newId, type Database } from '../../database/index.ts'
import { id, object, oneOf, text } from '../../input.ts'
import { refuse } from '../../refuse.ts'

interface SubjectRow {
  id: string
  code: string
  pid: string
  name: string
  direction: 'credit' | 'debit'
  preset: number
}
const COLUMNS = 'id, code, pid, name, direction, preset'

/** By its id, or by the code that entries keep. */
function find(db: Database, company: string, key: string): SubjectRow {
  // Should a key equal the id of one row and the code of another, the id wins, because id = :key
  // sorts first.
  const row = db.one<SubjectRow>(
    `select ${COLUMNS} from subject where company = :company and :key in (id, code) order by id = :key desc`,
    { company, key },
  )
  return row ?? refuse('该科目不存在或已删除')
}
function findOwn(db: Database, company: string, key: string): SubjectRow {
  const row = find(db, company, key)
  return row.preset ? refuse('系统预设，禁止操作') : row
}

export const listSubject = action({
  // Whoever reads the entries may look for those of one subject.
  access: ['incpay-orders-create', 'incpay-orders-query', 'finance-manage'],
  input: object({}),
  run({ db, company }) {
    const rows = db.all<SubjectRow>(
      `select ${COLUMNS} from subject where company = :company order by sort, create_time, id`,
      { company },
    )
    // Starts with the rows whose pid is empty and goes down once by their code. A row that has a
    // parent gets an empty children list, so the recursion stops after the second level.
    const below = (parent: string): object[] =>
      rows
        .filter(({ pid }) => pid === parent)
        .map(({ id: _id, preset, ...subject }) => ({
          _id,
          ...subject,
          type: 'incomepay',
          issys: preset > 0,
          children: parent ? [] : below(subject.code),
        }))
    return below('')
  },
})

export const saveSubject = action({
  access: 'finance-manage',
  writes: true,
  input: object({
    id,
    data: object({ name: text(50), pid: id, direction: oneOf(['credit', 'debit']).optional() }),
  }),
  run({ db, company, now }, { id: own, data: { name, pid, direction = 'debit' } }) {
    if (!name) refuse('请输入科目名称')
    if (own) {
      // Editing changes the name alone; pid and direction from the form are ignored, so a subject
      // stays in its branch.
      const { id } = findOwn(db, company, own)
      db.run('update subject set name = :name where company = :company and id = :id', { company, id, name })
      return
    }
    const parent = pid ? find(db, company, pid) : undefined
    // The parent must itself be at the top and have the same direction. Without this check a third
    // level could be stored that listSubject does not show.
    if (parent && (parent.pid || parent.direction !== direction)) refuse('只能在同类一级科目下新增子项')
    // A code is never used again: entries of a deleted subject would count under the new one.
    db.run(
      `insert into subject (company, id, code, pid, name, direction, sort, create_time)
       values (:company, :id, :code, :pid, :name, :direction, 1000, :now)`,
      { company, id: newId(), code: newId(), pid: parent?.code ?? '', name, direction, now },
    )
  },
})

export const deleteSubject = action({
  access: 'finance-manage',
  writes: true,
  input: object({ id }),
  run({ db, company }, { id: key }) {
    const { id, code } = findOwn(db, company, key)
    // Children hold the parent's code, not its id, so they are searched by code.
    if (db.one('select 1 from subject where company = :company and pid = :code', { company, code })) {
      refuse('请删除子科目后再试')
    }
    // The row really goes. Entries keep the code and name, from which getIncExpStatsData still
    // labels them.
    db.run('delete from subject where company = :company and id = :id', { company, id })
  },
})
