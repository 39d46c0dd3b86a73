import { expect, test } from './app.ts'

test('a second menu rises after the first has closed; what is disabled does nothing', async ({ page, stage }) => {
  await page.goto(stage.address)
  await page.evaluate(() => void window.stage.pages.push('/menu'))
  await page.waitForFunction(() => window.stage.sheet.value)
  const sheet = page.getByRole('dialog')
  const heard = () => page.evaluate(() => window.stage.heard)

  await page.evaluate(() => {
    const say = (text: string) => ({ text, isNew: true, run: () => window.stage.heard.push(text) })
    const { open } = window.stage.sheet.value!
    open({ actionList: [say('编辑')] })
    open({
      tips: { text: '惠民生活超市' },
      actionList: [say('审核'), { ...say('删除'), disabled: true }],
      mode: 'grid',
    })
  })
  await expect(sheet.getByRole('button')).toHaveText([/审核新功能/, /删除新功能/, '取消'])
  await expect(sheet).toContainText('惠民生活超市')
  await sheet.getByText('删除').tap({ force: true })
  await expect(sheet).toBeVisible()
  await sheet.getByText('审核').tap()
  await expect(sheet).toBeHidden()
  expect((await heard()).slice(-2)).toEqual(['hide home', '审核'])

  await page.evaluate(() => window.stage.sheet.value!.open({ actionList: [{ text: '导出', isNew: true }] }))
  await expect(sheet.getByRole('button')).toHaveText(['导出', '取消'])
  await expect(sheet).toContainText('请选择')
  await page.goBack()
  await expect(sheet).toBeHidden()
  expect(await page.evaluate(() => window.stage.pages.stack())).toHaveLength(2)
})
