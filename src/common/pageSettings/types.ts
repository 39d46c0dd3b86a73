/** Settings of one page, as the company keeps them: a flat record from setting to value. */
export type PageSettings = Record<string, any> & { expireTime?: number }

export interface SettingOption {
  label: string
  name: string | number
  disabled?: boolean
  /** Stands under the label; then each option has a line of its own. */
  desc?: string
}

/** One row of the settings popup. */
export interface SettingRow {
  uiType: 'switch' | 'checkbox' | 'radio' | 'input' | 'textarea'
  /** The setting that the row edits. */
  name: string
  label: string
  desc?: string
  placeholder?: string
  options?: SettingOption[]
  /** The row is shown only while this other setting is on. */
  visibleRef?: string
  /** Setting whose list, when it holds any, takes the place of `options`. */
  optionsDynamicRef?: string
  /** Column list that "更多设置" opens. */
  moreSet?: string
  disabled?: boolean
}

export interface PageTheme {
  data: PageSettings
  views: SettingRow[]
}
