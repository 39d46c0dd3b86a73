/*
 * Works the gallery's pickers for brands, units, members and areas, and compares what they answer
 * with the records on the server. A picker is opened from its row, searched or walked through, and
 * confirmed; the row then shows the answer as JSON, which the tests parse. Records are saved one
 * after another by direct calls, because several checks rely on their order in the list.
 */
import type { Page } from '@playwright/test'
import { expect, login, makeOwner, openPage, test } from './app.ts'

const row = (page: Page, title: string) => page.locator('.page:not(.is-covered) .list-item', { hasText: title })
/**
 * Reads the answer from the uncovered page. It parses whatever the row shows, so it can be used
 * only after a choice has been made; most callers poll because the row changes a moment after the
 * tap.
 */
const answer = async (page: Page, title: string) =>
  JSON.parse((await row(page, title).locator('.list-item-value').textContent())!)

test('a brand is searched for, and a missing one is added on its page and chosen there', async ({ page, gallery }) => {
  const owner = await makeOwner(gallery)
  for (const name of ['海天', '金龙鱼']) await owner.call('goodsv2/brand/saveBrand', { data: { name } })
  await login(page, gallery, owner.username)
  await openPage(page, '/components?only=pickers')

  await row(page, '品牌').tap()
  await page.getByPlaceholder('请输入关键词搜索').fill('金龙')
  // Nobody has searched yet: the wheel still stands on another brand.
  await page.getByRole('button', { name: '确认' }).tap()
  // The first 确认 has only run the search: the picker is still open and its wheel is down to the
  // match. The second one chooses.
  await expect(page.locator('.van-picker-column__item')).toHaveText(['金龙鱼'])
  await page.getByRole('button', { name: '确认' }).tap()
  await expect.poll(() => answer(page, '品牌')).toMatchObject({ label: '金龙鱼' })

  await row(page, '品牌').tap()
  await page.getByRole('button', { name: '添加', exact: true }).tap()
  await page.getByRole('button', { name: '添加品牌' }).tap()
  await page.getByPlaceholder('请填写').fill('千禾')
  await page.getByRole('button', { name: '确认' }).tap()
  await page.getByText('千禾', { exact: true }).tap()
  // 海天 and 金龙鱼 were saved first, so the brand added on the page is the third.
  const [, , added] = await owner.call('goodsv2/brand/listBrand')
  // The comparison is exact: the answer is the whole stored brand with label and value on top, and
  // value is its _id.
  await expect.poll(() => answer(page, '品牌')).toEqual({ ...added, label: '千禾', value: added._id })

  // Another kind starts with its own list and an empty search.
  await row(page, '单位').tap()
  await expect(page.getByPlaceholder('请输入关键词搜索')).toHaveValue('')
  // No unit is saved here, so these eleven are what a fresh owner is offered. The search for a
  // brand must not have narrowed them.
  await expect(page.locator('.van-picker-column__item')).toHaveCount(11)
})

test('a search that finds nothing chooses nothing; "取消" for members only closes', async ({ page, gallery }) => {
  const owner = await makeOwner(gallery)
  await login(page, gallery, owner.username)
  await openPage(page, '/components?only=pickers')
  await row(page, '成员').tap()
  await page.getByRole('button', { name: '确认' }).tap()
  // Confirming without moving the wheel takes the member it stands on.
  await expect.poll(() => answer(page, '成员')).toMatchObject({ name: '陈晓梅' })
  await row(page, '成员').tap()
  await page.getByPlaceholder('请输入关键词搜索').fill('无此人')
  await page.getByRole('button', { name: '搜索' }).tap()
  await expect(page.getByText('暂无数据')).toBeVisible()
  await page.getByRole('button', { name: '确认' }).tap()
  // The answer from before must be untouched: confirming an empty list is no choice, and does not
  // clear the old one either.
  expect(await answer(page, '成员')).toMatchObject({ name: '陈晓梅' })
  await row(page, '成员').tap()
  await page.getByRole('button', { name: '取消' }).tap()
  await expect(page.locator('.au-popup')).toBeHidden()
  // The gallery page is still there, so 取消 has closed the picker without also going back a page.
  await expect(page.getByRole('heading', { name: '组件一览' })).toBeVisible()
})

test('nothing is chosen while the list is on its way; after a change the picker loads again', async ({
  page,
  gallery,
}) => {
  const owner = await makeOwner(gallery)
  for (const name of ['海天', '千禾']) await owner.call('goodsv2/brand/saveBrand', { data: { name }, id: '' })
  await login(page, gallery, owner.username)
  await openPage(page, '/components?only=pickers')
  await row(page, '品牌').tap()
  // Does nothing until a call is caught; from then on it lets that call go. The route is set after
  // the picker has opened, so the first list is not held up.
  let release = () => {}
  await page.route('**/call/tessel', async (route) => {
    await new Promise<void>((go) => (release = go))
    await route.continue()
  })
  await page.getByPlaceholder('请输入关键词搜索').fill('千禾')
  await page.getByRole('button', { name: '搜索' }).tap()
  const confirm = page.getByRole('button', { name: '确认' })
  await expect(confirm).toBeDisabled()
  release()
  // The tap waits until the button is enabled, which happens once the held list has arrived.
  await confirm.tap()
  await expect.poll(() => answer(page, '品牌')).toMatchObject({ label: '千禾' })
})

test('areas are walked level by level, added where they are missing, and answered from the top down', async ({
  page,
  gallery,
}) => {
  const owner = await makeOwner(gallery)
  const add = (name: string, parent_id = '') => owner.call('system/area/saveArea', { data: { name, parent_id } })
  const level = (parentId = '') => owner.call<{ _id: string; name: string }[]>('system/area/listArea', { parentId })
  await add('杭州')
  await add('宁波')
  const [city] = await level()
  await add('余杭', city!._id)
  await login(page, gallery, owner.username)
  await openPage(page, '/components?only=pickers')

  await row(page, '区域').tap()
  const tabs = page.getByRole('tab')
  // Nothing is chosen yet, and 确定 must leave the picker open: the next tap already needs its list.
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByRole('button', { name: '杭州' }).tap()
  // Each chosen level becomes a tab, followed by one for the level still open.
  await expect(tabs).toHaveText(['杭州', '请选择'])
  await expect(tabs.last()).toHaveAttribute('aria-selected', 'true')
  await page.getByRole('button', { name: '新增区域' }).tap()
  await expect(page.getByText('杭州-子区域')).toBeVisible()
  await page.getByPlaceholder('请输入区域名称').fill('临平')
  await page.getByRole('button', { name: '确认' }).tap()
  await page.getByRole('button', { name: '临平' }).tap()
  await expect(page.getByText('暂无区域数据')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).tap()
  // 余杭 was there first, so 临平 is the second area under 杭州.
  const district = (await level(city!._id))[1]!
  await expect.poll(() => answer(page, '区域')).toEqual([city, district])

  await row(page, '区域').tap()
  await expect(tabs).toHaveText(['请选择'])
  await page.getByRole('button', { name: '宁波' }).tap()
  // Going back to the top level drops 宁波 again, and the areas beside it are offered once more.
  await tabs.first().tap()
  await expect(tabs).toHaveText(['请选择'])
  await expect(page.getByRole('button', { name: '杭州' })).toBeVisible()

  await page.getByRole('button', { name: '管理' }).tap()
  await page.getByRole('button', { name: '添加区域' }).tap()
  await page.getByPlaceholder('请填写区域名称').fill('温州')
  await page.getByRole('button', { name: '确认' }).tap()
  await expect(page.locator('.page:not(.is-covered)').getByText('温州')).toBeVisible()
  // Covered pages may have a back button too; the last one belongs to the page on top. The picker
  // underneath must then show 温州 without being opened anew.
  await page.getByLabel('返回').last().tap()
  await expect(page.getByRole('button', { name: '温州' })).toBeVisible()
})
