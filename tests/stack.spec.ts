/*
 * Checks that the host's page stack, the page on screen, the address and the browser's history
 * stay in step. The main test takes sixty random steps while keeping its own plain array of what
 * the stack should be, then walks back to the first page. The other tests cover questions, popups,
 * relative addresses and quick double taps. Most of them call the host through window.stage and
 * let `agrees` wait until everything has settled.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './app.ts'
import { centre } from './touch.ts'

/** The same numbers each time, so that a failure can be seen again. */
function dice(seed: number) {
  let state = seed
  return (sides: number) => {
    // The state stays from 0 up to but not including 2147483648, so the result below is from 0 to
    // sides - 1. Seed 1 gives 1103527590, about 0.514 of the range, and a first roll(4) of 2.
    state = (state * 1103515245 + 12345) % 2147483648
    return Math.floor((state / 2147483648) * sides)
  }
}

const PLAIN = ['x/a', 'x/b', 'x/c', 'x/d']

/** Waits until stack, visible page, address and the browser's history say the same. */
async function agrees(page: Page, stack: string[]): Promise<void> {
  // While a page is still loading there may be no stage and no history state. The optional
  // chaining then yields undefined, and the poll tries again.
  const state = () =>
    page.evaluate(() => ({
      stack: window.stage?.pages.stack().map(({ route }) => route),
      seen: [...document.querySelectorAll('.page:not(.is-covered) h2')].map(
        ({ textContent }) => textContent!.split(' ')[0],
      ),
      address: window.location.hash.slice(2).split('?')[0],
      place: history.state?.place,
    }))
  const top = stack.at(-1)!
  // The place in the history counts from 0, so it is one less than the number of pages: home with
  // x/a above it has place 1. A covered page that is still uncovered shows up as a second heading
  // in `seen`.
  await expect.poll(state).toEqual({ stack, seen: [top], address: top, place: stack.length - 1 })
}

for (const keys of ['with', 'without']) {
  for (const seed of [1, 2, 3]) {
    test(`any way through the pages ends where a person expects, ${keys} entry keys, run ${seed}`, async ({
      page,
      stage,
    }) => {
      if (keys === 'without') {
        // Hides the browser's Navigation API before the host starts, and again after each reload,
        // so that the host has to manage without it.
        await page.addInitScript(() => Object.defineProperty(window, 'navigation', { value: undefined }))
      }
      await page.goto(stage.address)
      // Each decision is drawn from this one sequence. An added or removed roll changes all later
      // steps of a run.
      const roll = dice(seed)
      let stack = ['home']
      await agrees(page, stack)
      for (let step = 0; step < 60; step++) {
        const next = PLAIN[roll(4)]!
        const tab = ['home', 'mine'][roll(2)]!
        const kind = roll(10)
        const run = (operation: 'push' | 'replace' | 'relaunch' | 'openTab', address: string) =>
          page.evaluate(([operation, address]) => void window.stage.pages[operation!](address!), [
            operation,
            `/${address}`,
          ] as const)
        // Of ten kinds, four push a page, and replace, relaunch, openTab and back have one each.
        // The last two are for what happens outside the host's own methods.
        if (kind < 4) {
          stack.push(next)
          await run('push', next)
        } else if (kind === 4) {
          stack = [...stack.slice(0, -1), next]
          await run('replace', next)
        } else if (kind === 5) {
          // Two times in three a plain page, else a tab, since relaunch has to take both.
          const [first] = roll(3) ? [next] : [tab]
          stack = [first!]
          await run('relaunch', first!)
        } else if (kind === 6) {
          stack = [tab]
          await run('openTab', tab)
        } else if (kind === 7) {
          const steps = 1 + roll(2)
          // Going back never takes the last page: with two pages and two steps the slice would be
          // empty, so one is kept. A refused call is ignored, as only the resulting stack counts.
          stack = stack.slice(0, Math.max(1, stack.length - steps))
          await page.evaluate((steps) => void window.stage.pages.back(steps).catch(() => {}), steps)
        } else {
          // The phone's button, also pressed twice; a reload; a typed link. They start from rest, as a person does.
          await agrees(page, stack)
          // Two presses need at least three pages, otherwise the second would leave the app. Three
          // pages and two presses leave one.
          const quick = stack.length > 2 && roll(2) ? 2 : 1
          if (kind === 8 && stack.length > 1) {
            stack = stack.slice(0, -quick)
            await page.evaluate((quick) => Array.from({ length: quick }, () => history.back()), quick)
          } else if (roll(2)) {
            // A reload keeps only the page on top, which becomes the bottom of a new stack.
            stack = stack.slice(-1)
            await page.reload()
          } else if (next !== stack.at(-1)) {
            // Setting the hash that is already there would not navigate, hence the condition
            // above.
            stack = [next]
            await page.evaluate((next) => (window.location.hash = `/${next}`), next)
          }
          await agrees(page, stack)
        }
      }
      await agrees(page, stack)
      // One step back must uncover exactly one page each time. A history entry left behind by an
      // earlier step would show here as a press that does nothing.
      while (stack.length > 1) {
        stack.pop()
        await page.evaluate(() => history.back())
        await agrees(page, stack)
      }
    })
  }
}

test('pages of the same kind keep their own state, answer their opener and hear when they are seen', async ({
  page,
  stage,
}) => {
  await page.goto(`${stage.address}/#/x/a?n=%E4%B8%AD%25`)
  await expect(page.getByRole('heading', { name: 'x/a 中%' })).toBeVisible()
  await page.evaluate(() => window.stage.pages.push('./a?n=2'))
  const first = page.locator('.page').first()
  await page.locator('.page:not(.is-covered) button', { hasText: 'open b' }).tap()
  await expect(page.getByRole('heading', { name: 'x/b 1' })).toBeVisible()
  await page.evaluate(() => history.back())
  // The second x/a opened x/b, so its handler gets the name that x/b sends when it unloads. The
  // first x/a, of the same kind, must stay empty.
  await expect(page.locator('.page:not(.is-covered) .answer')).toHaveText('x/b 1')
  await expect(first.locator('.answer')).toHaveText('')
  const heard = await page.evaluate(() => window.stage.heard)
  // The order matters: a page is hidden before the next one loads, and x/b unloads without a hide
  // before x/a is shown again.
  expect(heard).toEqual([
    'load x/a 中%',
    'show x/a 中%',
    'hide x/a 中%',
    'load x/a 2',
    'show x/a 2',
    'hide x/a 2',
    'load x/b 1',
    'show x/b 1',
    'unload x/b 1',
    'show x/a 2',
  ])
})

test("a question takes the phone's back button as a no, and the page stays", async ({ page, stage }) => {
  await page.goto(stage.address)
  for (const stack of [['home'], ['home', 'x/a']]) {
    // Not awaited here, since the promise settles only when the question is answered. The tags in
    // the content must appear as text.
    const answer = page.evaluate(() => window.stage.messages.ask({ content: '<b>确认?</b>' }))
    await expect(page.getByText('<b>确认?</b>')).toBeVisible()
    await page.evaluate(() => history.back())
    expect(await answer).toEqual({ confirmed: false, isOpen: true })
    await agrees(page, stack)
    if (stack.length === 1) await page.evaluate(() => window.stage.pages.push('/x/a'))
  }
})

test('a double tap answers one question and leaves the next one open', async ({ page, stage }) => {
  await page.goto(stage.address)
  await page.evaluate(() => {
    for (const content of ['第一个?', '第二个?']) void window.stage.messages.ask({ content })
  })
  const yes = page.getByRole('button', { name: '确认' })
  // A trial tap waits until the button is visible and at rest but does not press it. The two real
  // taps go to its coordinates without such waiting, so the second may meet the next question.
  await yes.tap({ trial: true })
  const { x, y } = await centre(yes)
  await Promise.all([page.touchscreen.tap(x, y), page.touchscreen.tap(x, y)])
  await expect(page.getByText('第一个?')).toHaveCount(0)
  await expect(page.getByText('第二个?')).toBeVisible()
})

test('a popup that leads to another page leaves no trace in the history', async ({ page, stage }) => {
  await page.goto(stage.address)
  const answer = page.evaluate(async () => {
    const { confirmed } = await window.stage.messages.ask({ content: '去看看?' })
    if (confirmed) await window.stage.pages.push('/x/a')
  })
  await page.getByRole('button', { name: '确认' }).tap()
  await answer
  await agrees(page, ['home', 'x/a'])
  await page.evaluate(() => history.back())
  await agrees(page, ['home'])
  const ask = () => page.evaluate(() => void window.stage.messages.ask({ content: '真的?' }))
  await ask()
  await page.getByRole('button', { name: '取消' }).tap()
  await agrees(page, ['home'])
  await page.evaluate(() => window.stage.pages.openTab('/mine'))
  await ask()
  // An open question has a history entry of its own above the tab, so the place is 1 while the
  // address stays the same.
  await expect.poll(() => page.evaluate(() => [history.state.place, window.location.hash])).toEqual([1, '#/mine'])
})

test('a page reached by a link leads home; a double tap on the arrow goes back once', async ({ page, stage }) => {
  await page.goto(`${stage.address}/#/x/a`)
  await page.getByLabel('返回').tap()
  await agrees(page, ['home'])
  // Both pushes start in the same task, the second before the first has come to rest.
  await page.evaluate(() => (window.stage.pages.push('/x/a'), window.stage.pages.push('/x/b')))
  await agrees(page, ['home', 'x/a', 'x/b'])
  await page.waitForTimeout(700)
  // Raw coordinates where the arrow stands, so the second tap lands there whatever the page is
  // doing. Only x/b may go.
  await page.touchscreen.tap(20, 22)
  await page.touchscreen.tap(20, 22)
  await agrees(page, ['home', 'x/a'])
})
