import type { CmdType } from '@/records/print'
import { entryOf } from './entryOf'

/** What the form for a new printer says of its kind. */
export interface PrinterForm {
  label: string
  number: string
  /** None for a computer, which has an address instead. */
  key?: string
  canScan: boolean
  notes: readonly string[]
}
interface CloudPrinter extends PrinterForm {
  /** In the list of printers. */
  name: string
  languages: readonly CmdType[]
  /** Printers with a language of their own have templates of their own, whose ids begin with the code. */
  own?: { code: string; name: string }
  /** A box with several printers, each at a port. */
  isBox?: boolean
  /** Under this name operator.json holds the account at the maker, which consists of these fields. */
  maker: string
  account: readonly string[]
}

const ON_BACK = { number: '打印机背面标签处查看', key: '打印机背面标签处查看', canScan: false }
const ON_BOX = { number: '填写打印机设备编号', key: '填写打印机设备密钥', canScan: true }

/** Printers that the clouds of their makers reach, as the form offers them. Phone and backend know them from here alone. */
export const cloudPrinters = {
  'lk-cloud-print': {
    name: '链科云打印',
    label: '链科云盒',
    ...ON_BOX,
    notes: [
      '链科云打印，支持打印小票、标签、三联单；',
      '需要专用打印云盒，支持手机端远程无线打印；',
      '需要联系管理员绑定云盒、链科打印机；',
    ],
    languages: ['esc', 'cpcl', 'tspl', 'image'],
    isBox: true,
    maker: 'lianke',
    account: ['key'],
  },
  'ym-cloud-print': {
    name: '映美云打印',
    label: '映美云',
    ...ON_BOX,
    notes: ['映美云打印，支持打印小票、标签、三联单、标准单；', '需要映美云打印机，支持手机端远程无线打印；'],
    languages: ['esc', 'ym-html', 'image'],
    maker: 'yingmei',
    account: ['appId', 'appKey'],
  },
  'fe-cloud-print': {
    name: '飞鹅云打印',
    label: '飞鹅云',
    ...ON_BACK,
    notes: [
      '飞鹅云打印，支持打印小票、标签打印；',
      '需要飞鹅云打印机，支持手机端远程无线打印；',
      '需要使用飞鹅专用打印模板；',
      '云打印机需处于运行并联网状态；',
    ],
    languages: ['fe-tk', 'fe-tag'],
    own: { code: 'fe', name: '飞鹅' },
    maker: 'feie',
    account: ['user', 'key'],
  },
  'xh-cloud-print': {
    name: '芯烨云打印',
    label: '芯烨云',
    ...ON_BACK,
    notes: [
      '芯烨云打印，支持打印小票、标签打印；',
      '需要芯烨云打印机，支持手机端远程无线打印；',
      '需要使用芯烨专用打印模板；',
      '云打印机需处于运行并联网状态；',
    ],
    languages: ['xh-tk', 'xh-tag'],
    own: { code: 'xh', name: '芯烨' },
    maker: 'xinye',
    account: ['user', 'key'],
  },
} as const satisfies Record<string, CloudPrinter>

export type CloudPrinterType = keyof typeof cloudPrinters
export const cloudPrinterTypes = Object.keys(cloudPrinters) as CloudPrinterType[]

/** Nothing for printers that are reached in another way. */
export const cloudPrinterOf = (type = ''): CloudPrinter | undefined => entryOf<CloudPrinter>(cloudPrinters, type)

export const PRINTER_TYPES = [
  { value: 'bluetooth', name: '蓝牙打印' },
  { value: 'cloud-trans', name: '电脑中转' },
  { value: 'cloud', name: '4G无线打印' },
  { value: 'cn-print', name: '菜鸟打印' },
  { value: 'cn-cloud-print', name: '菜鸟云打印' },
  ...cloudPrinterTypes.map((value) => ({ value, name: cloudPrinters[value].name })),
]
