/*
 * Turns the text of one expression into a value in three passes: tokenize cuts it up, shuntingYard
 * puts operators behind their operands, and evaluatePostfix runs the result on a stack. A field in
 * single braces is taken as it is; in double braces, a text that looks like an expression goes
 * through a nested evaluator. Nested evaluators share one work budget and carry the names being
 * evaluated, so fields that name each other come to an end.
 */
import type { FormulaFunction } from './formulaFunctions'
import { FormulaError, has, isTrue, toOperand, type Fields } from './values'

/**
 * Operands reach `run` unconverted, since logic and division treat an empty value in their own
 * way.
 */
interface Operator {
  arity: 1 | 2
  /** A higher one binds tighter. */
  precedence: number
  /**
   * Among equals the right one goes first: 2^3^2 is 2^9 = 512.
   */
  fromRight?: boolean
  run(a: unknown, b: unknown): number
}

const binary = (precedence: number, run: (a: number, b: number) => number | boolean): Operator => ({
  arity: 2,
  precedence,
  // Number turns a comparison into 1 or 0, so its result can be reckoned with.
  run: (a, b) => Number(run(toOperand(a), toOperand(b))),
})
/**
 * 8 lies between `*` with 6 and `^` with 9, so a sign applies after a power but before a product.
 */
const prefix = (run: (a: unknown) => number): Operator => ({ arity: 1, precedence: 8, fromRight: true, run })
/** A price that is still empty divides by 1. */
const divisor = (value: unknown): number => (value === 0 || value === '' ? 1 : toOperand(value))

/** Operators before their operand carry an "x" in their name. */
const OPERATORS: ReadonlyMap<string, Operator> = new Map<string, Operator>([
  ['||', { arity: 2, precedence: 1, run: (a, b) => Number(isTrue(a) || isTrue(b)) }],
  ['&&', { arity: 2, precedence: 2, run: (a, b) => Number(isTrue(a) && isTrue(b)) }],
  ['==', binary(3, (a, b) => a === b)],
  ['!=', binary(3, (a, b) => a !== b)],
  ['>=', binary(4, (a, b) => a >= b)],
  ['<=', binary(4, (a, b) => a <= b)],
  ['>', binary(4, (a, b) => a > b)],
  ['<', binary(4, (a, b) => a < b)],
  ['+', binary(5, (a, b) => a + b)],
  ['-', binary(5, (a, b) => a - b)],
  ['*', binary(6, (a, b) => a * b)],
  ['/', { arity: 2, precedence: 6, run: (a, b) => toOperand(a) / divisor(b) }],
  ['%', { arity: 2, precedence: 6, run: (a, b) => toOperand(a) % divisor(b) }],
  ['-x', prefix((a) => -toOperand(a))],
  ['+x', prefix(toOperand)],
  ['!x', prefix((a) => Number(!isTrue(a)))],
  ['^', { ...binary(9, (a, b) => a ** b), fromRight: true }],
])

/**
 * `resolved` is a field in double braces, `identifier` a bare name, and `sign` a bracket or comma.
 */
export type Token =
  | { type: 'number'; value: number }
  | { type: 'variable' | 'resolved' | 'identifier' | 'function' | 'operator' | 'sign'; name: string }
/**
 * Postfix has no brackets or commas left, so a call must carry the number of its arguments.
 */
export type PostfixToken = Token | { type: 'call'; name: string; count: number }
type Bracket = { type: 'bracket'; call: boolean; commas: number }

/** Functions that read the text of their argument as an expression. */
export const MARKS = ['num', 'parse']
/**
 * Sticky, so a match must begin exactly at lastIndex and no strange character is skipped. Signs of
 * two characters come first, or `<=` would be read as `<` and `=`. The lookahead behind a name
 * notices a bracket but leaves it to be read as the next token.
 */
const TOKEN =
  /[ \t\r\n]+|(?<number>\d+\.?\d*|\.\d+)|(?<name>[A-Za-z_$][\w$]*)(?=(?<call>[ \t]*\(|))|(?<sign>[<>=!]=|&&|\|\||[-+*/%^<>!(),=])/y

/**
 * Tells the minus of `a - b` from that of `-b`: at the start or after an operator, `(` or `,`
 * there is no value to subtract from.
 */
const endsValue = (token: Token | undefined): boolean =>
  !!token && (token.type === 'sign' ? token.name === ')' : token.type !== 'operator')

/** How many values a step takes off the stack. */
export function operandsOf(token: PostfixToken): number {
  if (token.type === 'call') return token.count
  return token.type === 'operator' ? OPERATORS.get(token.name)!.arity : 0
}
/** "-x" as the trader wrote it. */
export const written = (operator: string): string => operator.replace('x', '')

/** Characters that one calculation may read. Fields that name each other could else keep the phone busy for hours. */
const MOST_WORK = 50_000
/**
 * A new object for each calculation, because evaluators count it down in place.
 */
export const newWork = () => ({ left: MOST_WORK })

export interface EvaluatorOptions {
  /**
   * Names that the script assigned. They are found without braces only, and go before fields of
   * the same name.
   */
  locals?: Fields
  functionResolver?: (name: string) => FormulaFunction | undefined
  maxEvalDepth?: number
  /**
   * Fields whose text is being evaluated, outermost first; an argument of a mark adds an empty
   * name.
   */
  evalStack?: readonly string[]
  /** Shared by all evaluators of one calculation. */
  work?: { left: number }
}

/** Evaluates one expression over the fields of a row: "{goods_cnt} * 2". */
export class FormulaEvaluator {
  /**
   * Quoted in error messages. Whoever calls the passes without parse has to set it.
   */
  expression = ''
  readonly operators = OPERATORS
  readonly locals?: Fields
  readonly functionResolver?: EvaluatorOptions['functionResolver']
  readonly maxEvalDepth: number
  readonly evalStack: readonly string[]
  private readonly work: { left: number }

  constructor(
    readonly variables: Fields = {},
    { locals, functionResolver, maxEvalDepth, evalStack = [], work = newWork() }: EvaluatorOptions = {},
  ) {
    this.locals = locals
    this.functionResolver = functionResolver
    // Anything but an integer gives 5; 0 leaves the text of fields unevaluated.
    this.maxEvalDepth = Number.isInteger(maxEvalDepth) ? maxEvalDepth! : 5
    this.evalStack = evalStack
    this.work = work
  }

  parse(expression: unknown): unknown {
    // A text of spaces gets past this line and throws later, as it yields no value.
    if (expression === null || expression === undefined || expression === '') return ''
    this.expression = String(expression)
    this.spend(this.expression)
    return this.evaluatePostfix(this.shuntingYard(this.tokenize(this.expression)))
  }

  /**
   * Only builds the error; the caller throws it. Positions count from 0 within the expression, not
   * within the script.
   */
  syntaxError(message: string, position?: number): FormulaError {
    const place = position === undefined ? '' : `(位置${position})`
    return new FormulaError(message + place + (this.expression && ` [表达式: ${this.expression}]`))
  }

  markAlone(name: string): FormulaError {
    return this.syntaxError(`求值标记 "${name}" 缺少变量，请写作 ${name}({var})`)
  }

  tokenize(text: string): Token[] {
    const tokens: Token[] = []
    for (let position = 0; position < text.length;) {
      if (text[position] === '{') {
        const { token, end } = this.readVariable(text, position)
        tokens.push(token)
        position = end
        continue
      }
      // The pattern is shared by all evaluators, so its place is set before each match. Blanks
      // match without a group and give no token.
      TOKEN.lastIndex = position
      const match = TOKEN.exec(text)
      // Spreading two units and taking the first keeps a character made of a surrogate pair whole.
      if (!match) throw this.syntaxError(`无法识别的字符 "${[...text.slice(position, position + 2)][0]}"`, position)
      position = TOKEN.lastIndex
      const { number, name, call, sign } = match.groups!
      if (number) {
        // In "1.2.3" the number ends after 1.2; without this line ".3" would be read as a second
        // number.
        if (text[position] === '.') throw this.syntaxError('数字格式错误', position)
        tokens.push({ type: 'number', value: Number(number) })
      } else if (name) tokens.push({ type: call || MARKS.includes(name) ? 'function' : 'identifier', name })
      else if (sign) tokens.push({ type: /[(),]/.test(sign) ? 'sign' : 'operator', name: sign })
    }
    return tokens
  }

  private readVariable(text: string, start: number): { token: Token; end: number } {
    const twice = text.startsWith('{{', start)
    const [bracket, label] = twice ? ['}}', '二次求值变量'] : ['}', '变量']
    // The name runs to the first closing bracket, so it may hold characters that are refused
    // outside braces, such as {单价}.
    const end = text.indexOf(bracket, start + bracket.length)
    if (end < 0) throw this.syntaxError(`${label}缺少右${twice ? '双' : ''}花括号 "${bracket}"`, start)
    const name = text.slice(start + bracket.length, end).trim()
    if (!name) throw this.syntaxError(`${label}名为空`, start)
    return { token: { type: twice ? 'resolved' : 'variable', name }, end: end + bracket.length }
  }

  /** Puts every operator behind its operands: "1 + 2 * 3" becomes 1 2 3 * +. */
  shuntingYard(tokens: readonly Token[]): PostfixToken[] {
    const output: PostfixToken[] = []
    // Operators, functions and open brackets that wait for what follows them.
    const stack: (Token | Bracket)[] = []
    /** Empties the stack down to the innermost open bracket. */
    const toBracket = (): Bracket | undefined => {
      // Leaves the bracket on the stack for the caller, and gives undefined when there is none.
      for (let top = stack.at(-1); top; top = stack.at(-1)) {
        if (top.type === 'bracket') return top
        output.push(top)
        stack.pop()
      }
    }

    tokens.forEach((token, index) => {
      const before = tokens[index - 1]
      if (token.type === 'function') stack.push(token)
      else if (token.type === 'operator') this.pushOperator(token.name, endsValue(before), stack, output)
      else if (token.type !== 'sign') output.push(token)
      else if (token.name === '(') stack.push({ type: 'bracket', call: stack.at(-1)?.type === 'function', commas: 0 })
      else if (token.name === ',') {
        // A comma ends an argument: its waiting operators go out, and the bracket stays to count
        // the next.
        const bracket = toBracket()
        if (!bracket?.call) throw this.syntaxError('函数参数分隔符 "," 位置不合法')
        bracket.commas++
      } else {
        const bracket = toBracket()
        if (!bracket) throw this.syntaxError('括号不匹配，缺少左括号 "("')
        stack.pop()
        if (!bracket.call) return
        // `call` was set because a function lay right below this bracket, so that is what comes
        // off now.
        const { name } = stack.pop() as Token & { name: string }
        const isEmpty = before?.type === 'sign' && before.name === '('
        // One comma means two arguments, and only `max()` has none. A mark takes exactly 1, so
        // `num()` alone fails for want of an argument.
        output.push({ type: 'call', name, count: MARKS.includes(name) ? 1 : isEmpty ? 0 : bracket.commas + 1 })
      }
    })
    // Also moves the last waiting operators out; the output is not complete before this.
    if (toBracket()) throw this.syntaxError('括号不匹配，缺少右括号 ")"')
    return output
  }

  private pushOperator(sign: string, afterValue: boolean, stack: (Token | Bracket)[], output: PostfixToken[]): void {
    if (sign === '=') throw this.syntaxError('赋值符号 "=" 不应出现在表达式中，请使用 "==" 做相等比较')
    const isPrefix = !afterValue && OPERATORS.has(`${sign}x`)
    const name = isPrefix ? `${sign}x` : sign
    const operator = OPERATORS.get(name)
    if (!operator) throw this.syntaxError(`不支持的运算符 "${sign}"`)
    // A prefix has no left operand and so pushes nothing out: in `2^-1` the power must wait for
    // the sign.
    for (let top = stack.at(-1); !isPrefix && top?.type === 'operator'; top = stack.at(-1)) {
      const difference = OPERATORS.get(top.name)!.precedence - operator.precedence
      // In `8 - 3 - 2` the difference is 0 and the first minus goes out, giving 3; in `2^3^2` the
      // first power stays.
      if (difference < 0 || (difference === 0 && operator.fromRight)) break
      output.push(top)
      stack.pop()
    }
    stack.push({ type: 'operator', name })
  }

  evaluatePostfix(postfix: readonly PostfixToken[]): unknown {
    const stack: unknown[] = []
    for (const token of postfix) {
      const count = operandsOf(token)
      // Must come before splice, which would count a negative place from the end.
      if (stack.length < count) {
        const { name } = token as { name: string }
        throw this.syntaxError(
          token.type === 'call' ? `函数 "${name}" 参数不足` : `运算符 "${written(name)}" 缺少操作数`,
        )
      }
      // Operands come off in written order, the left one first. They have been computed by now, so
      // `&&`, `||` and the function `if` skip no side: an unknown name in the unused one still
      // throws.
      stack.push(this.valueOf(token, stack.splice(stack.length - count)))
    }
    if (!stack.length) throw this.syntaxError('表达式为空或未产生结果')
    if (stack.length > 1) throw this.syntaxError('表达式不完整，存在多余的操作数')
    return stack[0]
  }

  private valueOf(token: PostfixToken, operands: unknown[]): unknown {
    if (token.type === 'number') return token.value
    const { name } = token
    switch (token.type) {
      case 'variable':
        // An absent field is an empty text, whereas an unknown bare name throws below.
        return has(this.variables, name) ? this.read(this.variables[name]) : ''
      case 'resolved':
        return has(this.variables, name) ? this.resolveExternalValue(this.variables[name], name) : ''
      case 'identifier':
        if (has(this.locals, name)) return this.read(this.locals![name])
        if (has(this.variables, name)) return this.read(this.variables[name])
        throw this.syntaxError(`未定义的变量 "${name}"`)
      case 'operator':
        return OPERATORS.get(name)!.run(operands[0], operands[1])
      case 'call':
        // `num({area})` receives the text "1.5*2" and evaluates it to 3. It has no field name, so
        // depth and budget alone bound it.
        return MARKS.includes(name) ? this.resolveExternalValue(operands[0]) : this.call(name, operands)
      default:
        // With brackets it would have become a call, so this is a mark standing alone.
        throw this.markAlone(name)
    }
  }

  private call(name: string, values: unknown[]): unknown {
    if (!this.functionResolver) throw this.syntaxError(`不支持的函数 "${name}"（未注册函数解析器）`)
    const run = this.functionResolver(name)
    if (!run) throw this.syntaxError(`不支持的函数 "${name}"`)
    return run(...values)
  }

  private spend(text: string): void {
    this.work.left -= text.length
    // Once below zero the budget stays there, so each later charge in this calculation throws too.
    if (this.work.left < 0) throw this.syntaxError('计算量过大，请简化公式')
  }

  private read(value: unknown): unknown {
    // Charged at each reading, or a short expression could go through a long text many times for
    // nothing.
    if (typeof value === 'string') this.spend(value)
    return value
  }

  /** A field may hold an expression itself: "1.5*2" counts as 3, any other text stays a text. */
  resolveExternalValue(value: unknown, name = ''): unknown {
    if (typeof value !== 'string') return value
    this.spend(value)
    const text = value.trim()
    if (!this.looksLikeExpression(text)) return value
    // Here a circle ends: `a` reads `b`, which finds `a` on the stack and gets its bare text,
    // which counts as 0.
    if ((name && this.evalStack.includes(name)) || this.evalStack.length >= this.maxEvalDepth) return value
    // Locals are left out, so a bare name in the text of a field can only mean another field.
    const { functionResolver, maxEvalDepth, work } = this
    // A copy, so two uses of one field side by side are not taken for a circle.
    const evalStack = [...this.evalStack, name]
    try {
      const result = new FormulaEvaluator(this.variables, { functionResolver, maxEvalDepth, evalStack, work }).parse(
        text,
      )
      // Infinity counts as a number; NaN or a text leaves the field as written.
      return typeof result === 'number' && !Number.isNaN(result) ? result : value
    } catch (error) {
      // Else the rest would go on with a text where a number was too much work.
      if (work.left < 0) throw error
      return value
    }
  }

  /** "1.5*2" and "3/4" do; "10-20", "2024/1/2" and "12" are sizes, dates and names. */
  looksLikeExpression(text: string): boolean {
    // The last part has no "}" behind it and is dropped: "{area}+1" leaves "{area", which holds a
    // name. "{}" does not count.
    const closed = text.split('}').slice(0, -1)
    if (closed.some((part) => /\{[^]/.test(part))) return true
    // Goes before the test for `*`, so without braces "2*3+1" stays a text.
    if (/[-+]/.test(text) || text.split('/').length > 2) return false
    return /[*^]/.test(text) || /\d\s*\/\s*\d/.test(text)
  }
}
