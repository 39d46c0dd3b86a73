import { pictureSettings } from './pictures'
import { printSettings } from './prints'
import { purchaseSettings } from './purchases'
import { salesSettings } from './sales'
import { storeSettings } from './stores'
import type { PageTheme, PageSettings } from './types'

export type * from './types'

/** What a company can tailor on each page, print and document picture, with the controls that edit it. */
export const pageThemes: Record<string, PageTheme> = {
  ...storeSettings,
  ...salesSettings,
  ...purchaseSettings,
  ...pictureSettings,
  ...printSettings,
}

/** A fresh copy of the defaults; the constant itself never changes. */
export const getThemeDefaults = (themeName: string): PageSettings => structuredClone(pageThemes[themeName]?.data ?? {})
