/*
 * Compiles a script into a tree of statements and runs them in order, handing each expression to a
 * FormulaEvaluator. One set of locals and one work budget serve a whole run, blocks included, so a
 * name assigned inside an `if` is known after it. Compiled trees hold nothing of a row and are
 * kept by their text for all rows. validate compiles in the same way, then walks through both
 * branches without computing anything.
 */
import { entryOf } from '../entryOf'
import { FormulaEvaluator, MARKS, newWork, operandsOf, written, type EvaluatorOptions } from './formulaEvaluator'
import { FormulaFunctions, type FormulaFunction } from './formulaFunctions'
import { FormulaError, isTrue, type Fields } from './values'

interface Condition {
  kind: 'if'
  cond: string
  body: Statement[]
  /**
   * For `else if` this holds a single statement, the next condition.
   */
  elseBody?: Statement[]
}
/**
 * A block joins a condition with what follows its "}" without a separator.
 */
export type Statement =
  | Condition
  | { kind: 'assign'; name: string; expr: string }
  | { kind: 'expression'; expr: string }
  | { kind: 'block'; body: Statement[] }

/** Far more than a column needs, and little enough to compile at once, however deeply it nests. */
const LONGEST = 3000
const MOST_COMPILED = 500
/** Shared by all rows. Forgets the script that came first. */
const compiled = new Map<string, Statement[]>()

const isBlank = (text: string | null | undefined): boolean => !text?.trim()
const fail = (message: string): never => {
  throw new FormulaError(message)
}

function withoutComments(text: string): string {
  let rest = ''
  for (let place = 0; place < text.length;) {
    const open = text.indexOf('/*', place)
    rest += text.slice(place, open < 0 ? undefined : open)
    if (open < 0) break
    const close = text.indexOf('*/', open + 2)
    if (close < 0) fail('脚本注释未闭合，缺少 "*/"')
    place = close + 2
  }
  return rest.replace(/(\/\/|#).*/g, '')
}

/** Where the bracket that opens at this place is closed, or -1. */
function closing(text: string, open: number): number {
  // Counts brackets of the opening kind alone; the other kind is passed over.
  const [opener, closer] = text[open] === '(' ? '()' : '{}'
  let depth = 0
  for (let place = open; place < text.length; place++) {
    if (text[place] === opener) depth++
    else if (text[place] === closer && --depth === 0) return place
  }
  return -1
}

/** A condition or "else" whose block stands on the next line. */
function awaitsBlock(statement: string): boolean {
  const text = statement.trim()
  if (/(^|[^\w$])else$/.test(text)) return true
  // Looks from the end of the condition onwards, since the braces of `{cnt}` inside it are no
  // block.
  return /^if\s*\(/.test(text) && !text.includes('{', closing(text, text.indexOf('(')))
}

/**
 * Reaches over blank lines, and does not take a name such as `elsewhere` for an `else`.
 */
const ELSE = /\s*else(?![\w$])/y
function elseFollows(text: string, place: number): boolean {
  ELSE.lastIndex = place
  return ELSE.test(text)
}

/** Cuts at ";" and at line breaks, except within brackets and between the parts of an if. */
function split(text: string): string[] {
  const statements: string[] = []
  const depth = { round: 0, curly: 0 }
  let start = 0
  for (let place = 0; place < text.length; place++) {
    const sign = text[place]!
    // Without the floor of 0 a stray `)` would leave -1, which counts as open below, and no later
    // separator would cut.
    if (sign === '(') depth.round++
    else if (sign === ')') depth.round = Math.max(0, depth.round - 1)
    else if (sign === '{') depth.curly++
    else if (sign === '}') depth.curly = Math.max(0, depth.curly - 1)
    if (depth.round || depth.curly || (sign !== ';' && sign !== '\n')) continue
    // Keeps "}\nelse\n{" in one statement. A ";" cuts even there.
    if (sign === '\n' && (awaitsBlock(text.slice(start, place)) || elseFollows(text, place))) continue
    statements.push(text.slice(start, place))
    start = place + 1
  }
  statements.push(text.slice(start))
  return statements.map((statement) => statement.trim()).filter(Boolean)
}

/**
 * Calls itself through buildStatement and buildBlock for each nested block; the limit on length
 * bounds how deep that goes.
 */
const build = (text: string): Statement[] => split(text).map(buildStatement)

function buildStatement(text: string): Statement {
  const end = /^if\s*\(/.test(text) ? closing(text, text.indexOf('(')) : -1
  // Without a brace behind the bracket, `if(a, 1, 2)` is the function and is left to the
  // evaluator.
  if (end > 0 && /^\s*\{/.test(text.slice(end + 1))) {
    const { condition, rest } = buildIf(text)
    // In `if (…) { r = 1 } r + 10` the rest becomes statements of its own, and the last one gives
    // the value.
    return isBlank(rest) ? condition : { kind: 'block', body: [condition, ...build(rest)] }
  }
  // The lookahead leaves `x == 1` a comparison. `target` includes the "=", so what follows it is
  // the expression.
  const [target, name] = /^([A-Za-z_$][\w$]*)\s*=(?!=)/.exec(text) ?? []
  if (!target) return { kind: 'expression', expr: text }
  const expr = text.slice(target.length).trim()
  return expr ? { kind: 'assign', name: name!, expr } : fail(`赋值语句缺少右侧表达式：[${text}]`)
}

function buildIf(text: string): { condition: Condition; rest: string } {
  const open = text.indexOf('(')
  const close = closing(text, open)
  // Only an `else if` can get here unclosed; buildStatement has matched the bracket of the first
  // `if`.
  if (close < 0) fail(`if 语句条件括号不匹配：[${text}]`)
  const { body, rest } = buildBlock(text.slice(close + 1), `if 语句缺少花括号代码块：[${text}]`)
  const condition: Condition = { kind: 'if', cond: text.slice(open + 1, close).trim(), body }
  const [otherwise] = /^\s*else(?![\w$])\s*/.exec(rest) ?? []
  if (!otherwise) return { condition, rest }
  const next = rest.slice(otherwise.length)
  if (/^if\s*\(/.test(next)) {
    const inner = buildIf(next)
    // The inner `if` has taken any further `else` with it, so its rest is what follows the whole
    // chain.
    return { condition: { ...condition, elseBody: [inner.condition] }, rest: inner.rest }
  }
  const last = buildBlock(next, `else 语句缺少花括号代码块：[${text}]`)
  return { condition: { ...condition, elseBody: last.body }, rest: last.rest }
}

function buildBlock(text: string, missing: string): { body: Statement[]; rest: string } {
  // A blank text gives -1, where no character stands, and so is reported as a missing block.
  const open = text.search(/\S/)
  if (text[open] !== '{') fail(missing)
  const close = closing(text, open)
  if (close < 0) fail('脚本花括号不匹配，缺少 "}"')
  return { body: build(text.slice(open + 1, close)), rest: text.slice(close + 1) }
}

/** Runs the script of a calculated column: assignments, conditions and expressions over the fields of its row. */
export class FormulaScript {
  readonly functions: Record<string, FormulaFunction>
  readonly useCache: boolean

  constructor(
    readonly variables: Fields = {},
    { functions = {}, cache = true }: { functions?: Record<string, FormulaFunction>; cache?: boolean } = {},
  ) {
    // A caller's function replaces a built-in one of the same name.
    this.functions = { ...FormulaFunctions, ...functions }
    this.useCache = cache
  }

  /** The fields that a script names in braces, each once. */
  static extractVariables(text: string | null | undefined): string[] {
    // Asks for one "}" only, which fits both kinds of braces. Names in other letters, such as
    // {单价}, are not listed although they can be evaluated.
    const names = (text ?? '').matchAll(/\{\{?\s*([A-Za-z_][\w-]*)\s*\}/g)
    return [...new Set(Array.from(names, ([, name]) => name!))]
  }

  compile(text: string): Statement[] {
    // Measured before comments are removed, so they count too.
    if (text.length > LONGEST) fail(`脚本过长，最多${LONGEST}个字`)
    return build(withoutComments(text))
  }

  /** The value of the last statement. */
  evaluate(text: string | null | undefined): unknown {
    if (isBlank(text)) return ''
    const statements = this.useCache ? this.compileOnce(text!) : this.compile(text!)
    // Without a prototype, so that any name may be assigned.
    const locals: Fields = Object.create(null)
    // Locals and budget are made anew here, so no name or cost passes from one row to the next.
    return this.run(statements, { locals, functionResolver: this.functionNamed, work: newWork() })
  }

  parse(text: string | null | undefined): unknown {
    return this.evaluate(text)
  }

  validate(text: string | null | undefined): { valid: boolean; error?: string } {
    try {
      // Compiles without the cache, so checking drafts pushes no script in use out of it.
      if (!isBlank(text)) this.check(this.compile(text!))
      return { valid: true }
    } catch (error) {
      return { valid: false, error: (error as Error).message }
    }
  }

  /**
   * An arrow function, because evaluators call it without this object.
   */
  private readonly functionNamed = (name: string): FormulaFunction | undefined => entryOf(this.functions, name)

  private compileOnce(text: string): Statement[] {
    const known = compiled.get(text)
    if (known) return known
    // A script that fails to compile throws here and is not kept.
    const statements = this.compile(text)
    // A Map lists keys in order of insertion, so the first is the oldest; being used again does
    // not move it.
    if (compiled.size >= MOST_COMPILED) compiled.delete(compiled.keys().next().value!)
    compiled.set(text, statements)
    return statements
  }

  private run(statements: readonly Statement[], scope: EvaluatorOptions): unknown {
    // Stays empty when nothing runs: a script of comments alone, or an `if` that fails and has no
    // `else`.
    let value: unknown = ''
    for (const statement of statements) value = this.runOne(statement, scope)
    return value
  }

  private runOne(statement: Statement, scope: EvaluatorOptions): unknown {
    const valueOf = (expression: string) => new FormulaEvaluator(this.variables, scope).parse(expression)
    switch (statement.kind) {
      case 'block':
        return this.run(statement.body, scope)
      case 'if':
        return this.run(isTrue(valueOf(statement.cond)) ? statement.body : (statement.elseBody ?? []), scope)
      case 'assign':
        // An assignment also has a value, so a script may end with one.
        return (scope.locals![statement.name] = valueOf(statement.expr))
      default:
        return valueOf(statement.expr)
    }
  }

  private check(statements: readonly Statement[]): void {
    for (const statement of statements) {
      if (statement.kind === 'if') {
        this.checkExpression(statement.cond)
        // Which branch will run is unknown without a row, so both must hold.
        this.check([...statement.body, ...(statement.elseBody ?? [])])
      } else if (statement.kind === 'block') this.check(statement.body)
      else this.checkExpression(statement.expr)
    }
  }

  /** Finds what would fail on any row, without a row. */
  private checkExpression(expression: string): void {
    // Only the condition of `if ()` can be empty, and evaluation accepts that.
    if (!expression) return
    const evaluator = new FormulaEvaluator()
    evaluator.expression = expression
    const tokens = evaluator.tokenize(expression)
    const postfix = evaluator.shuntingYard(tokens)
    for (const token of tokens) {
      // Marks are handled by the evaluator itself and are not among the functions.
      if (token.type !== 'function' || MARKS.includes(token.name) || this.functionNamed(token.name)) continue
      throw evaluator.syntaxError(`不支持的函数 "${token.name}"`)
    }
    // Follows the height of the stack in evaluatePostfix without its values: for `1 + 2` it goes
    // 1, 2, then 2 + 1 - 2 = 1.
    let values = 0
    for (const token of postfix) {
      const count = operandsOf(token)
      if (token.type === 'function') throw evaluator.markAlone(token.name)
      if (values < count) {
        const { name } = token as { name: string }
        throw evaluator.syntaxError(
          token.type === 'call' ? `函数 "${name}" 缺少参数` : `运算符 "${written(name)}" 缺少操作数`,
        )
      }
      values += 1 - count
    }
    if (!values) throw evaluator.syntaxError('表达式为空或缺少操作数')
    // Exactly one value must remain, as in evaluation.
    if (values > 1) throw evaluator.syntaxError('表达式不完整，存在多余的操作数')
  }
}
