/*
 * Holds the interface style, the app mode and the operator's settings, and clears what belongs to
 * one company. The state starts from the device or from storage, and the setters for mode and
 * settings write both the ref and its storage key, so a restart finds the same values. The loading
 * and updating actions ask the server first and then go through these setters. `clearAll` also
 * empties the other stores that hold company data.
 */
import { defineStore } from 'pinia'
import { ref } from 'vue'
import { getAppConfig } from '@/api/app'
import { updateCompanyAppMode } from '@/api/company'
import { common } from '@/common/common'
import { device, onTheme, pages, storage, type InterfaceStyle } from '@/host'
import type { AppConfig } from '@/records/app'
import type { AppMode } from '@/records/session'
import { useComData } from './comData'
import { useDictionary } from './dictionary'
import { usePrintSet } from './printSet'
import { useTheme } from './theme'
import { routes } from '@/common/routes'

/** What one company has left on the phone: its style, how it prints, and the codes of an open order. */
const COMPANY_KEYS = [
  'app-mode-type',
  'app-print-template',
  'app-printer-devices',
  'sales-orders-local',
  'sales-orders-identifys',
]

export const useApp = defineStore('app', () => {
  const appTheme = ref<InterfaceStyle>(device.info().theme || 'auto')
  const appMode = ref<AppMode>(storage.get('app-mode-type') || 'stock')
  /** The operator's settings, beside the app's own in `$config`. */
  const appConfig = ref<Partial<AppConfig>>(storage.get('app-com-config') || {})

  function setAppTheme(theme: InterfaceStyle) {
    appTheme.value = theme
    device.setStyle(theme)
  }
  // A style reported by the host takes the same path as one chosen in the app.
  onTheme(setAppTheme)
  function setAppMode(mode: AppMode) {
    appMode.value = mode
    storage.set('app-mode-type', mode)
  }
  function setAppConfig(config: Partial<AppConfig>) {
    appConfig.value = config
    storage.set('app-com-config', config)
  }

  const toggleTheme = (theme: InterfaceStyle = 'auto') => setAppTheme(theme)

  async function updateAppMode(mode: AppMode) {
    // The server comes first: if it refuses, the await throws and the mode on the phone stays as
    // it was.
    await updateCompanyAppMode(mode)
    setAppMode(mode)
    common.msg('切换成功')
    // Half a second leaves the message readable before all pages are replaced by the home page.
    common.delay(500, () => pages.relaunch(routes.app.home))
  }

  async function loadAppConfig() {
    setAppConfig((await getAppConfig()).data)
  }

  /** Unfinished orders stay: they wait in the company in which they were begun. */
  async function clearAll() {
    // The operator's settings under "app-com-config" are not among these keys and outlive the
    // clearing.
    for (const key of COMPANY_KEYS) storage.remove(key)
    usePrintSet().clear()
    useTheme().clear()
    useComData().clear()
    useDictionary().clear()
  }

  return {
    appTheme,
    appMode,
    appConfig,
    setAppTheme,
    setAppMode,
    setAppConfig,
    toggleTheme,
    updateAppMode,
    loadAppConfig,
    clearAll,
  }
})
