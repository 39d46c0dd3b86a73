import sharp from 'sharp'
import { z } from 'zod'
import type { Context } from '../../action.ts'
import { kindOf } from '../../files/kinds.ts'
import { id, list, object, text } from '../../input.ts'
import { Refusal, refuse } from '../../refuse.ts'
import { SHEETS } from '../../shared.ts'
import { readPicture } from '../ownPictures.ts'
import { makerOf } from './index.ts'
import { UNSURE, type CloudPrinter, type Page, type Picture } from './maker.ts'

/** A job as phones send it. */
export const printJob = object({
  taskId: id.refine(Boolean),
  documents: list(object({ documentType: text(20), content: z.string() }), 200).min(1, '模板错误，打印失败！'),
  options: object({ devicePort: text(50) }).prefault({ devicePort: '' }),
})
type Job = z.infer<typeof printJob>

type Surroundings = Pick<Context, 'db' | 'company' | 'now' | 'operator' | 'origin' | 'readOwn'>

const DAY = 86_400_000
const IN_DOUBT = '没有收到打印结果，可能已经打印，请先查看打印机'

/** Jobs on their way, by company and id. */
const sending = new Map<string, Promise<string>>()

/**
 * Sends a job to the printer's maker, once: a phone that has lost the answer asks again. Answers what stays in doubt, or
 * "" when all has been taken. Refuses when nothing was printed.
 */
export async function sendJob(context: Surroundings, printer: CloudPrinter, job: Job): Promise<string> {
  const { db, company, now } = context
  const named = { company, id: job.taskId }
  const key = `${company} ${job.taskId}`
  const underWay = sending.get(key)
  if (underWay) return underWay
  const known = db.one<{ doubt: string }>('select doubt from print_job where company = :company and id = :id', named)
  if (known) return known.doubt

  // Noted before it is sent: when this server ends meanwhile, nobody knows whether the maker has the job.
  db.run('delete from print_job where time < :since', { since: now - DAY })
  db.run('insert into print_job (company, id, time, doubt) values (:company, :id, :now, :doubt)', {
    ...{ ...named, now },
    doubt: IN_DOUBT,
  })
  const sent = send(context, printer, job)
    .then((doubt) => {
      db.run('update print_job set doubt = :doubt where company = :company and id = :id', { ...named, doubt })
      return doubt
    })
    .catch((error: unknown) => {
      if (error instanceof Refusal) db.run('delete from print_job where company = :company and id = :id', named)
      throw error
    })
    .finally(() => sending.delete(key))
  sending.set(key, sent)
  return sent
}

async function send(context: Surroundings, printer: CloudPrinter, { taskId, documents, options }: Job) {
  const maker = makerOf(context.operator.printClouds, printer) ?? refuse(`不支持[${printer.name}]打印`)
  const isPicture = ({ documentType }: Job['documents'][number]) => !documentType || documentType === 'image'
  // All are looked at before the first page is sent: half a document would be on paper already. But only one at a time is
  // in memory, where a page takes 45 MB.
  for (const page of documents) if (isPicture(page)) await pictureAt(page.content, context)
  for (const [place, document] of documents.entries()) {
    const { documentType: type, content } = document
    try {
      const page: Page = {
        type,
        content,
        ...(isPicture(document) && { picture: await upright(await pictureAt(content, context)) }),
      }
      await maker.print(printer, page, place ? `${taskId}-${place + 1}` : taskId, options.devicePort)
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      if (error.code === UNSURE) return IN_DOUBT
      if (!place) throw error
      return `前${place}页已发送，其余未打印：${error.message}`
    }
  }
  return ''
}

async function pictureAt(address: string, surroundings: Surroundings) {
  const content = await readPicture(address, surroundings)
  const kind = content && kindOf(content)
  if (!kind?.type.startsWith('image/')) refuse('单据图片已失效，请重新打开打印页面')
  const { width, height } = await sharp(content).metadata()
  return { content: content!, suffix: kind.suffix, proportions: width / height }
}

/** A4 goes through printers upright, also when its lines run along the longer side. */
async function upright({ content, suffix, proportions }: Awaited<ReturnType<typeof pictureAt>>): Promise<Picture> {
  const isOnItsSide = Math.abs(proportions - SHEETS.a4!.height / SHEETS.a4!.width) < 0.01
  // Pages before this one are on paper already: what a broken picture still shows is better than its end.
  return { content: isOnItsSide ? await sharp(content, { failOn: 'none' }).rotate(90).toBuffer() : content, suffix }
}
