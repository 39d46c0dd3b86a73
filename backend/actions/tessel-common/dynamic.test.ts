import { expect, test } from 'vitest'
import { testBackend } from '../../testing.ts'

test('columns are computed for members by the functions of the phone, and by nothing else', async () => {
  using backend = testBackend()
  const { token, company: companyId } = await backend.owner()
  const compute = async (row: object, column: object, company = companyId) => {
    const data = { row, columns: [{ name: 'total_money', label: '小计', width: '25', ...column }] }
    const envelope = { action: 'dynamic/getRowDatas', data, companyId: company }
    return (await backend.call({ name: 'tessel-common', envelope, token, requestId: '' })).body
  }
  const row = { goods_cnt: 3, goods_price: '2.50', __triggerField: 'goods_cnt' }
  expect(await compute(row, { valueFunc: 'comTotalMoneyFunc', valueUsing: ['goods_cnt'] })).toEqual({
    code: 0,
    message: '',
    data: [{ name: 'total_money', value: 7.5 }],
  })
  expect(await compute(row, { valueFunc: 'comExpressionFunc', valueArgs: 'process' })).toMatchObject({
    code: 'refused',
    message: '字段[小计]，计算错误：process（未定义的变量 "process" [表达式: process]）',
  })
  expect(await compute(row, { valueFunc: 'constructor' })).toMatchObject({ message: '未找到该计算函数，constructor' })
  expect(await compute(row, {}, 'other')).toMatchObject({ code: 'uni-id-company-auth-failed' })
})
