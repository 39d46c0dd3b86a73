import { expect, login, makeOwner, openPage, test } from './app.ts'

test('a new customer and a new supplier are chosen for the documents that ask for them', async ({ page, gallery }) => {
  const owner = await makeOwner(gallery)
  await owner.call('storev2/index/saveStore', { data: { name: '惠民超市', contact: '周建国' } })
  await login(page, gallery, owner.username)
  await openPage(page, '/pages_sales/orders/orders-create')
  await page.getByText('选择客户').tap()
  await page.getByText('周建国').tap()
  await expect(page.getByText('惠民超市')).toBeVisible()

  await openPage(page, '/pages_purchase/orders/orders-create')
  await page.getByText('选择供应商').or(page.getByText('供货商')).first().tap()
  await page.getByRole('button', { name: '添加供应商' }).tap()
  await page.getByRole('button', { name: '保存提交' }).tap()
  await expect(page.getByText('请填写供应商名称').last()).toBeVisible()
  await page.getByLabel('名 称').fill('丰收粮油厂')
  await page.getByLabel('联 系 人').fill('刘厂长')
  await page.getByRole('button', { name: '保存提交' }).tap()
  await page.getByText('刘厂长').tap()
  await expect(page.getByText('丰收粮油厂')).toBeVisible()
})
