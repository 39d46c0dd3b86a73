/*
 * Reaches one cell of the shown page's goods table by zero-based row and column name, taps it for
 * focus, then types.
 */
import type { Page } from '@playwright/test'
import { shown } from './app.ts'

/** The goods table of a form, as its user reaches it. */
export const cell = (page: Page, line: number, column: string) =>
  shown(page).locator('.table-row').nth(line).locator(`[data-column=${column}]`)

export async function type(page: Page, line: number, column: string, text: string): Promise<void> {
  // Keystrokes go to whatever holds focus, so this tap comes first.
  await cell(page, line, column).tap()
  await page.keyboard.type(text)
}

export async function enter(page: Page, line: number, column: string, text: string): Promise<void> {
  await type(page, line, column, text)
  await page.keyboard.press('Enter')
}
