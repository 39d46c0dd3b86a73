/*
 * Describes the forms in which print elements and table columns are edited, as data instead of
 * templates. Two small builders make the rows, tying each name to a property of the record that it
 * changes. The rows for elements are then narrowed by elementFields to those that suit the type
 * and the kind of commands; the rows for columns are offered as they are. The order of each array
 * is the order of the form.
 */
import { comesOut } from '@/paper/abilities'
import type { PrintColumn, PrintElement } from '@/records/print'
import { FONT_NAMES } from './paperLook'

/** A row of the form in which an administrator changes an element, or a column of a table. */
export interface FormField {
  uiType: 'input' | 'digit' | 'textarea' | 'select' | 'switch' | 'table'
  name: string
  label: string
  placeholder?: string
  /**
   * Here the name is the value that is stored and the label is what the user reads.
   */
  options?: { label: string; name: string }[]
  /** The kinds of elements that have it; all without. */
  supportTypes?: string[]
  /** A switch that is on until somebody turns it off. */
  isOnAtFirst?: boolean
}

/**
 * Turns a map of values to captions into choices: { left: '居左' } gives [{ name: 'left', label:
 * '居左' }].
 */
const options = (names: Record<string, string>) => Object.entries(names).map(([name, label]) => ({ name, label }))
const CODES = ['qrcode', 'barcode']
const UNTOUCHED = '非必要，勿改动'
/**
 * The name has to be a property of PrintElement, so a misspelt one does not compile. Since "more"
 * is spread last, it adds to the arguments before it and would also win over them.
 */
const field = (
  uiType: FormField['uiType'],
  name: keyof PrintElement & string,
  label: string,
  supportTypes?: string[],
  more: Partial<FormField> = {},
): FormField => ({ uiType, name, label, supportTypes, ...more })

/**
 * A field without a list of types, like the first two, belongs to every element. A new type of
 * element gets just those until it is added to the lists below.
 */
const ELEMENT_FIELDS: FormField[] = [
  field('input', 'label', '元素标题'),
  field('input', 'field', '元素字段'),
  field('textarea', 'text', '默认内容', ['text', 'image', ...CODES, 'vline', 'hline'], {
    placeholder: '仅在元素字段为空时有效',
  }),
  field('select', 'fontSize', '字体大小', ['text', 'table'], { options: options(FONT_NAMES) }),
  field('digit', 'width', '元素宽度', ['image', 'rect', ...CODES], { placeholder: UNTOUCHED }),
  field('digit', 'height', '元素高度', ['image', 'rect', ...CODES], { placeholder: UNTOUCHED }),
  field('digit', 'lineWidth', '元素线宽', ['line', 'rect', ...CODES], { placeholder: UNTOUCHED }),
  field('select', 'align', '左右对齐', ['text', 'hline', 'image', ...CODES], {
    options: options({ left: '居左', center: '居中', right: '居右' }),
  }),
  field('input', 'fill', '分隔符号', ['vline', 'hline'], { placeholder: '分隔线符号(英文符号)' }),
  field('select', 'justifyContent', 'X轴对齐', ['view'], {
    options: options({
      'flex-start': '左对齐',
      center: '居中对齐',
      'flex-end': '右对齐',
      'space-between': '两端对齐',
      'space-around': '元素两侧相等',
      'space-evenly': '元素间隔相等',
    }),
  }),
  field('select', 'alignItems', 'Y轴对齐', ['view'], {
    options: options({ 'flex-start': '顶部对齐', center: '居中对齐', 'flex-end': '底部对齐', stretch: '高度对齐' }),
  }),
  field('select', 'level', '纠错等级', ['qrcode'], {
    placeholder: '请选择纠错等级',
    options: options({ L: '较低(7%)', M: '一般(15%)', Q: '适中(25%)', H: '较高(30%)' }),
  }),
  // The headings of a table are bold, its rows never.
  field('switch', 'bold', '字体加粗', ['text']),
  field('switch', 'border', '显示边框', ['table']),
  field('switch', 'underline', '下划线', ['text']),
  field('switch', 'hideLabel', '隐藏标题', ['text', 'image', ...CODES]),
  field('switch', 'visible', '是否可见', ['text', 'image'], { isOnAtFirst: true }),
  field('textarea', 'formatter', '格式化函数', ['text'], { placeholder: '格式化该元素数据' }),
  field('textarea', 'visibleFormatter', '可见函数', ['text', 'image'], { placeholder: '控制该元素是否可见' }),
  field('table', 'columns', '表格清单', ['table']),
]
/**
 * Two conditions hold together: the type has the field, and comesOut accepts it for the given
 * cmdType. For 'view' the first leaves label, field, justifyContent and alignItems, from which the
 * second may still take some away. The filter returns a new array but the same field objects, so
 * callers must not change them.
 */
export const elementFields = (type: string, cmdType?: string): FormField[] =>
  ELEMENT_FIELDS.filter(
    ({ name, supportTypes }) => (!supportTypes || supportTypes.includes(type)) && comesOut(name, cmdType),
  )

/**
 * Like field, but for properties of PrintColumn and without types, since there is one kind of
 * column.
 */
const column = (
  uiType: FormField['uiType'],
  name: keyof PrintColumn & string,
  label: string,
  more: Partial<FormField> = {},
): FormField => ({ uiType, name, label, ...more })
/**
 * These rows edit one entry of the columns that the 'table' field above stands for.
 */
export const COLUMN_FIELDS: FormField[] = [
  column('input', 'label', '表列名称'),
  column('input', 'name', '表列字段'),
  column('digit', 'width', '表列宽度', { placeholder: UNTOUCHED }),
  column('digit', 'flex', '表列占比', { placeholder: UNTOUCHED }),
  column('select', 'align', '对齐方式', { options: options({ left: '左对齐', center: '居中对齐', right: '右对齐' }) }),
  column('select', 'overflow', '显示模式', { options: options({ auto: '自动', newline: '换行', ellipsis: '缩略' }) }),
  column('textarea', 'formatter', '格式化函数', { placeholder: '格式化该元素数据' }),
]
