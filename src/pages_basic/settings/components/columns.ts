import { ColumnCalcOrder, FormulaScript } from '@/common/rows'
import { tableColumnPresets, type TableColumn } from '@/common/tableColumns'

const { SYSTEM_FIELDS, OTHER_FIELDS_LIST, ...lists } = tableColumnPresets

export const copyOf = <T>(value: T): T => JSON.parse(JSON.stringify(value))

/** The columns that a document starts with. */
export const presetColumns = (theme: string): TableColumn[] =>
  copyOf((lists as Record<string, TableColumn[]>)[theme] ?? [])

const OWN_COLUMN: TableColumn = {
  label: '',
  name: '',
  disabled: false,
  required: false,
  readonly: false,
  width: '25',
  inputTrigger: false,
  inputType: 'text',
  valueFunc: '',
  valueArgs: '',
  sum: false,
  custom: true,
}

/** A column as it is edited; without one the beginning of the company's own. */
export const columnForm = (column = OWN_COLUMN): TableColumn & { valueUsing: string } => ({
  ...copyOf(column),
  valueUsing: String(column.valueUsing ?? ''),
  custom: !!column.custom,
})

export const isSame = (one: TableColumn, other: TableColumn) =>
  one.name === other.name && (one.type || '') === (other.type || '')

/** What can still be added, under the names of its groups. */
export const unusedColumns = (used: readonly TableColumn[]) =>
  [{ name: '系统预设', children: SYSTEM_FIELDS }, ...OTHER_FIELDS_LIST]
    .map(({ name, children }) => ({
      name,
      columns: children.filter((column) => !used.some((one) => isSame(one, column))),
    }))
    .filter(({ columns }) => columns.length)

const IDENTIFIER = /^[\w-]+$/
/** On their way to the backend fields with these names are turned into cents. */
const MONEY = /(price|money|amount)$/

/** Why a column cannot be kept as it was entered, "" when it can. */
export function columnFault({ label, name, width, custom, inputType, valueUsing, valueArgs }: TableColumn): string {
  if (!label) return '字段名不能为空'
  if (!name) return '字段标识不能为空'
  if (!width) return '宽度占比不能为空'
  if (!IDENTIFIER.test(name)) return '字段标识只能英文+数字'
  // Fields of that kind live on the screen only.
  if (name.startsWith('__')) return '字段标识不能以“__”开头'
  if (custom && inputType !== 'number' && MONEY.test(name))
    return '以price、money或amount结尾的字段标识只能用于数值类型'
  const using = ColumnCalcOrder.normalizeUsing(valueUsing)
  const odd = using.find((field) => !IDENTIFIER.test(field))
  if (odd) return `计算字段格式错误：“${odd}”只能由英文、数字、下划线或短横线组成`
  if (using.includes(name)) return `计算字段不能包含自身：“${name}”`
  return formulaFault(valueArgs?.trim() ?? '', using)
}

function formulaFault(formula: string, using: readonly string[]): string {
  if (!formula) return ''
  const { valid, error } = new FormulaScript().validate(formula)
  if (!valid) return `计算参数语法错误：${error}`
  // A caption in place of the field's name would make every row 0.
  const [, caption] = /\{\s*([^\s{}]*[^\x20-\x7e][^{}]*)\}/.exec(formula) ?? []
  if (caption) return `计算参数中的“${caption.trim()}”不是字段标识`
  if (!using.length) return ''
  const read = FormulaScript.extractVariables(formula)
  const undeclared = read.filter((field) => !using.includes(field))
  if (undeclared.length) return `提示：表达式引用了未声明的依赖字段：${undeclared.join('、')}`
  const unread = using.filter((field) => !read.includes(field))
  return unread.length ? `提示：声明了未使用的依赖字段：${unread.join('、')}` : ''
}
