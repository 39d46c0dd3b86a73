import { existsSync, readFileSync, statSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { z } from 'zod'
import { kindOf } from '../files/kinds.ts'
import { cloudPrinters } from '../shared.ts'

/** Addresses of the operator's pages and pictures begin with this. */
export const OPERATOR_PREFIX = '/qv-app/'

/** Pages that every server has; files of these names in the data folder take their place. */
const PAGES = ['service-agreement.html', 'privacy-agreement.html']
const PICTURE = /^[^/\\]+\.(png|jpe?g|webp|gif)$/i

const text = z.string().trim().default('')
const webAddress = z.string().regex(/^https?:\/\/./, '应以 http:// 或 https:// 开头')
/** A web address, or the name of a file beside operator.json. */
const picture = z
  .string()
  .refine((value) => PICTURE.test(value) || webAddress.safeParse(value).success, '应是图片文件名或网址')
  .transform((value) => (PICTURE.test(value) ? OPERATOR_PREFIX + encodeURIComponent(value) : value))

const socketAddress = z
  .string()
  .regex(/^(wss?:\/\/.|$)/, '应以 ws:// 或 wss:// 开头')
  .default('')

/** Hands print jobs on to the computers in the shops. */
const printRelay = z
  .strictObject({
    url: socketAddress,
    // Relays that are in use expect it.
    token: z.string().default('zhygnjqktl-'),
  })
  .prefault({})

/** The service that turns speech into text; addresses take the place of its own. */
const speech = z
  .strictObject({
    key: text,
    tokenUrl: webAddress.or(z.literal('')).default(''),
    url: socketAddress,
  })
  .prefault({})

/** Stands in for a maker's own address; ends without a slash. */
const service = {
  address: webAddress
    .or(z.literal(''))
    .default('')
    .transform((address) => address.replace(/\/+$/, '')),
}
/** Accounts at the makers of printers that are reached over the internet. */
const printClouds = z
  .strictObject(
    Object.fromEntries(
      Object.values(cloudPrinters).map(({ maker, account }) => {
        const fields = Object.fromEntries(account.map((field) => [field, text]))
        return [maker, z.strictObject({ ...fields, ...service }).prefault({})]
      }),
    ),
  )
  .prefault({})

/** What a tap opens: a page of the app, or a web page. */
const link = z.strictObject({
  title: text,
  url: z
    .string()
    .regex(/^(\/pages|https?:\/\/.)/, '应是应用页面（/pages…）或网址')
    .optional(),
})
const withType = <T extends { url?: string }>(item: T) => ({
  ...item,
  type: item.url?.startsWith('/') ? 'page' : 'web',
})

const platform = z
  .strictObject({
    homeUrl: webAddress.or(z.literal('')).default(''),
    // What is installed must not be exchanged on the way.
    downloadUrl: z
      .string()
      .regex(/^(https:\/\/.|$)/, '应以 https:// 开头')
      .default(''),
  })
  .prefault({})

/** What maps are drawn with; "{s}" and other words would stay empty. */
const mapPictures = z.strictObject({
  url: z
    .string()
    .regex(/^https?:\/\/./, '应以 http:// 或 https:// 开头')
    .refine((url) => ['{x}', '{y}', '{z}'].every((part) => url.includes(part)), '应包含 {x}、{y} 和 {z}')
    .refine((url) => !/\{(?![xyz]\})/.test(url), '只能包含 {x}、{y} 和 {z}'),
  credit: text,
})

const settings = z.strictObject({
  telephone: text,
  icp: text,
  helpUrl: webAddress.or(z.literal('')).default(''),
  officeUrl: webAddress.or(z.literal('')).default(''),
  map: mapPictures.optional(),
  courierUrl: webAddress.or(z.literal('')).default(''),
  speech,
  orderReader: webAddress.or(z.literal('')).default(''),
  printClouds,
  printRelay,
  openShops: z.union([z.boolean(), z.array(z.string())]).default([]),
  serviceCodeUrl: picture.or(z.literal('')).default(''),
  starCodeUrl: picture.or(z.literal('')).default(''),
  bgImage: picture.or(z.literal('')).default(''),
  android: platform,
  ios: platform,
  harmonyos: platform,
  banner: z.array(link.extend({ img: picture }).transform(withType)).default([]),
  notices: z.array(link.extend({ text: z.string().trim().min(1) }).transform(withType)).default([]),
})

/** What only the operator of this server knows. Every value may be missing. */
export type Operator = z.infer<typeof settings>

export const unknownOperator: Operator = settings.parse({})

/** Reads operator.json in the data folder, anew when it has changed, and the pages and pictures beside it. */
export function openOperator(folder: string) {
  const path = join(folder, 'operator.json')
  let known = { time: 0, settings: unknownOperator }

  function read(): Operator {
    try {
      return settings.parse(JSON.parse(readFileSync(path, 'utf8')))
    } catch (error) {
      const reasons =
        error instanceof z.ZodError
          ? error.issues.map(({ path, message }) => `${path.join('.')} ${message}`.trim())
          : // It quotes what stands around the fault, and that may be a key.
            [(error as Error).message.replace(/, .*(?= is not valid JSON)/s, '')]
      console.warn(`operator.json 有误，沿用之前的内容：${reasons.join('；')}`)
      return known.settings
    }
  }

  return {
    settings(): Operator {
      const time = statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0
      if (time !== known.time) known = { time, settings: time ? read() : unknownOperator }
      return known.settings
    },

    /** One of the pages, or a picture. Nothing else in the data folder can be asked for. */
    async file(name: string): Promise<{ content: Buffer; type: string } | undefined> {
      const own = join(folder, name)
      if (PAGES.includes(name)) {
        const content = await readFile(existsSync(own) ? own : new URL(name, import.meta.url))
        return { content, type: 'text/html; charset=utf-8' }
      }
      if (!PICTURE.test(name) || !existsSync(own)) return undefined
      const content = await readFile(own)
      const type = kindOf(content)?.type
      return type?.startsWith('image/') ? { content, type } : undefined
    },
  }
}
