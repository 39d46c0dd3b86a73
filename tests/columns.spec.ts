/*
 * Walks an owner through shaping the columns of the goods table, from a refused removal to the
 * saved record. Each step on the page builds on the columns left by the step before, so their
 * order matters. At the end the owner's own caller reads the stored theme back, which shows that
 * the backend holds what the page displays.
 */
import { expect, login, makeOwner, openPage, test } from './app.ts'

test('an administrator shapes the goods table and finds his columns in the settings of the form', async ({
  page,
  gallery,
}) => {
  const owner = await makeOwner(gallery)
  await login(page, gallery, owner.username)
  await openPage(page, '/components?only=theme-setting')
  await page.getByText('salesOrdersForm', { exact: true }).tap()
  await page.getByRole('button', { name: '更多设置' }).tap()

  const labels = page.locator('.columns-row > span')
  await expect(labels).toHaveText(['名称', '图片', '编号', '规格', '单位', '数量', '单价', '小计', '备注'])
  await page.getByRole('button', { name: '删除' }).first().tap()
  await expect(page.getByText('系统预设，禁止移除')).toBeVisible()

  await page.getByRole('button', { name: '添加字段' }).tap()
  await page.getByRole('button', { name: '品牌' }).tap()
  await expect(page.getByRole('button', { name: '品牌' })).toBeDisabled()
  await page.getByRole('button', { name: '关闭' }).tap()
  // This field takes the place of 数量 instead of joining the end, so the number of columns stays as
  // it is.
  await page.getByRole('button', { name: '添加字段' }).tap()
  await page.getByRole('button', { name: '（支持子项编辑）' }).tap()
  await expect(page.getByText('是否替换【数量】字段？')).toBeVisible()
  await page.getByRole('button', { name: '确认' }).tap()
  await page.getByRole('button', { name: '关闭' }).tap()

  await page.getByRole('button', { name: '自定义' }).tap()
  const dialog = page.locator('.au-popup', { hasText: '字段设置' })
  await dialog.getByLabel('字段名称').fill('运费')
  await dialog.getByLabel('字段标识').fill('freight_money')
  await dialog.getByRole('button', { name: '保存' }).tap()
  // The refusal leaves the dialog open with the name kept, so only the identifier is filled in
  // again before the second save.
  await expect(page.getByText('只能用于数值类型')).toBeVisible()
  await dialog.getByLabel('字段标识').fill('freight')
  await dialog.getByRole('button', { name: '保存' }).tap()
  await expect(labels).toHaveText([
    /名称/,
    /图片/,
    /编号/,
    /规格/,
    /单位/,
    /数量.*函数/,
    /单价/,
    /小计/,
    /备注/,
    /品牌/,
    /运费/,
  ])

  await page.getByRole('button', { name: '保存设置' }).tap()
  await expect(page.locator('.au-popup:visible').getByText('运费')).toBeVisible()
  const { data } = await owner.call('system/setting/getThemeData', { name: 'salesOrdersTable' })
  // Nine columns at the start, plus 品牌 and 运费, make 11; the replaced 数量 adds none.
  expect(data.tableColumns).toHaveLength(11)
  expect(data.tableColumns.at(-1)).toMatchObject({ name: 'freight', custom: true, inputType: 'text' })
})
