import { createHash } from 'node:crypto'
import type { Viewer } from '../../accounts/viewer.ts'
import { refuse } from '../../refuse.ts'

/** What was sent, in short: tells whether a form that comes again is still the same. */
export const digestOf = (form: object): string => createHash('sha256').update(JSON.stringify(form)).digest('hex')

/**
 * A form that comes again under the id which it has given its document: nobody heard the first answer, or its draft was
 * taken up before that came. Answers the id when the document stands as it is sent here, and "" for a new one.
 */
export function savedBefore(
  { db, company }: Pick<Viewer, 'db' | 'company'>,
  table: 'stock_order' | 'transfer' | 'stocktaking',
  form: { new_id?: string },
): string {
  const id = form.new_id
  const stored =
    id &&
    db.one<{ no: string; state: number; digest: string }>(
      `select no, state, data ->> '$.digest' digest from ${table} where company = :company and id = :id`,
      { company, id },
    )
  if (!stored) return ''
  if (stored.state >= 0 && stored.digest === digestOf(form)) return id
  refuse(`单据${stored.no}已保存过，请勿重复提交`, 'saved-already', { id, no: stored.no, isVoided: stored.state < 0 })
}
