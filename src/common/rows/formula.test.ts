/*
 * Runs formula scripts end to end on one sample row. The tables give most texts both to evaluate
 * and to validate, which knows no row: some give a value, some pass the check and fail on the row,
 * and some are refused by both in the same words. The remaining tests cover inherited names, the
 * listing of fields and the limits on work.
 */
import { expect, test } from 'vitest'
import { FormulaEvaluator, FormulaScript } from './index'

/**
 * `none` is empty and divides by 1, while `zero` is the text "0" and divides by zero. `a` and `b`
 * name each other, and `deep` needs `area` evaluated first: (3 + 1) * 2 = 8.
 */
const row = {
  cnt: 3,
  none: '',
  zero: '0',
  point: '0.0',
  word: 'abc',
  name: '螺丝',
  area: '1.5*2',
  date: '2024/1/2',
  size: '10-20',
  a: '{{b}}*2',
  b: '{{a}}*2',
  deep: '({{area}}+1)*2',
}
const evaluate = (text: string) => new FormulaScript(row).evaluate(text)

// `-2^2` is -4 because the power binds tighter than the sign. `1 < 2 < 3` is 1 because the first
// comparison gives 1, which is then compared with 3.
test.each([
  ['', ''],
  ['{name}', '螺丝'],
  ['{name} + 0', 0],
  ['{missing}', ''],
  ['1 + 2 * 3 - 4 / 2', 5],
  ['-2^2', -4],
  ['2^3^2', 512],
  ['2^-1', 0.5],
  ['8 - 3 - 2', 3],
  ['7 % -3', 1],
  ['-7 % 3', -1],
  ['1 < 2 < 3', 1],
  ['0 || 1 && 0', 0],
  ['!{zero} + !{point}', 1],
  ['{cnt} / {none}', 3],
  ['{cnt} / {zero}', Infinity],
  ['round(2.345, 2)', 2.35],
  ['round(1.005, 2)', 1],
  ['round(abs(-2.5))', 3],
  ['round((1+2))', 3],
  ['max()', -Infinity],
  ['max(1, min(5, {cnt}), 2)', 3],
  ['clamp(5, 10, 1)', 5],
  ['clamp(5, 1, 4)', 4],
  ['pct(200, 15)', 30],
  ['if({word}, 1, 2)', 2],
  ['{{area}} + 1', 4],
  ['num({area})', 3],
  ['{{date}}', '2024/1/2'],
  ['{{size}}', '10-20'],
  ['{{deep}}', 8],
  ['{{a}}', 0],
  ['x = {cnt} * 2\ny = x + 1', 7],
  ['cnt = 10; cnt + {cnt}', 13],
  ['__proto__ = 2; __proto__ + 1', 3],
  ['x = round(\n  1.26,\n  1\n)\n\nx * 2', 2.6],
  ['# 注释', ''],
  ['1 + 1 // 和\n/* 多\n行 */', 2],
  ['if ({cnt} > 5) { 1 }', ''],
  ['if ({cnt} > 1) { r = 1 } r + 10', 11],
  ['if ({cnt} > 5) { r = 1 } else if ({cnt} > 2) { r = 2 } else { r = 3 }\nr', 2],
  ['if ({cnt} > 5)\n{\n  r = 1\n}\nelse\n{\n  r = 3\n}\nr * 2', 6],
])('%s gives %s', (text, value) => {
  expect(evaluate(text)).toEqual(value)
  expect(new FormulaScript().validate(text)).toEqual({ valid: true })
})

// Whether a bare name exists depends on the row and on the branch that ran, so the check lets it
// pass.
test.each([
  ['true', '未定义的变量 "true" [表达式: true]'],
  ['constructor', '未定义的变量 "constructor" [表达式: constructor]'],
  ['if ({cnt} > 5) { r = 1 } r + 10', '未定义的变量 "r" [表达式: r + 10]'],
])('%s passes the check and fails on the row', (text, message) => {
  expect(() => evaluate(text)).toThrow(new Error(message))
  expect(new FormulaScript().validate(text)).toEqual({ valid: true })
})

test.each([
  ['1 + 单价', '无法识别的字符 "单"(位置4) [表达式: 1 + 单价]'],
  ['1.2.3', '数字格式错误(位置3) [表达式: 1.2.3]'],
  ['1 + {cnt', '变量缺少右花括号 "}"(位置4) [表达式: 1 + {cnt]'],
  ['{{ }}', '二次求值变量名为空(位置0) [表达式: {{ }}]'],
  ['round({cnt}, 2', '括号不匹配，缺少右括号 ")" [表达式: round({cnt}, 2]'],
  ['1 + 2)', '括号不匹配，缺少左括号 "(" [表达式: 1 + 2)]'],
  ['(1, 2)', '函数参数分隔符 "," 位置不合法 [表达式: (1, 2)]'],
  ['1 !', '不支持的运算符 "!" [表达式: 1 !]'],
  ['1 -', '运算符 "-" 缺少操作数 [表达式: 1 -]'],
  ['1 2', '表达式不完整，存在多余的操作数 [表达式: 1 2]'],
  ['toString(1)', '不支持的函数 "toString" [表达式: toString(1)]'],
  ['num', '求值标记 "num" 缺少变量，请写作 num({var}) [表达式: num]'],
  ['if ({cnt} > 1) x = 1', '赋值符号 "=" 不应出现在表达式中，请使用 "==" 做相等比较 [表达式: if ({cnt} > 1) x = 1]'],
  ['x =', '赋值语句缺少右侧表达式：[x =]'],
  ['/* 注释', '脚本注释未闭合，缺少 "*/"'],
  ['if (1) { 2', '脚本花括号不匹配，缺少 "}"'],
  ['if (1) { 2 } else 3', 'else 语句缺少花括号代码块：[if (1) { 2 } else 3]'],
  ['if (0) { 2 } else if (1) 3', 'if 语句缺少花括号代码块：[if (1) 3]'],
])('%s fails: %s', (text, message) => {
  expect(() => evaluate(text)).toThrow(new Error(message))
  expect(new FormulaScript().validate(text)).toEqual({ valid: false, error: message })
})

test('no field, local or function is found on a prototype', () => {
  // Objects inherit these names; they must count as absent fields and give an empty text.
  expect(['{constructor}', '{__proto__}', '{{toString}}'].map(evaluate)).toEqual(['', '', ''])
})

test('the fields of a script are listed once each', () => {
  expect(FormulaScript.extractVariables('{a} + {{ b }} + {a} + {c-d} + {单价}')).toEqual(['a', 'b', 'c-d'])
})

test('scripts and fields that would take hours are refused at once', () => {
  // Each of the four fields names the next 200 times, so without a budget `e` would be read 200^4
  // = 1.6 billion times.
  const many = (name: string) => Array(200).fill(`{{${name}}}`).join('*')
  const fields = { a: many('b'), b: many('c'), c: many('d'), d: many('e'), e: '2*2' }
  const start = performance.now()
  expect(() => new FormulaScript(fields).evaluate('{{a}} + 1')).toThrow('计算量过大')
  expect(() => new FormulaEvaluator(fields).parse('{{a}}')).toThrow('计算量过大')
  expect(() => evaluate('1+'.repeat(5000))).toThrow('脚本过长')
  // 400 levels in 2801 characters, just within the 3000 that a script may have.
  const nested = 'if(1){'.repeat(400) + '7' + '}'.repeat(400)
  expect(evaluate(nested)).toBe(7)
  expect(performance.now() - start).toBeLessThan(20_000)
})
