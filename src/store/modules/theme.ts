/*
 * Keeps page settings per theme name, in memory and in storage, so that there is something to show
 * before the backend has answered. A load asks the backend when the stamp of the entry has run out
 * or force is set; an update saves to the backend first and then goes through the same setter.
 * Both leave the cache alone when user or company changed meanwhile.
 */
import { defineStore } from 'pinia'
import { ref } from 'vue'
import { getThemeData, saveThemeData } from '@/api/system'
import { getThemeDefaults, pageThemes, type PageSettings } from '@/common/pageSettings'
import { storage } from '@/host'
import { sameSession } from '../session'

const KEY = 'app-theme-data'
/**
 * Milliseconds: an entry set at 1,000,000 counts as fresh until 1,300,000.
 */
const LIFETIME = 300_000
/** Whoever starts the app anew wants what holds now: what was stored shows until it has been asked for. */
const start = (stored: Record<string, PageSettings>): Record<string, PageSettings> =>
  Object.fromEntries(
    Object.keys(pageThemes).map((name) => [name, { ...getThemeDefaults(name), ...stored[name], expireTime: 0 }]),
  )

export const useTheme = defineStore('theme', () => {
  /** The company's settings by theme name. */
  const themes = ref(start(storage.get(KEY) || {}))

  function setThemeData({ themeName, data }: { themeName: string; data: PageSettings }) {
    themes.value[themeName] = { ...themes.value[themeName], ...data, expireTime: Date.now() + LIFETIME }
    storage.set(KEY, themes.value)
  }

  async function loadThemeData({ themeName, force = false }: { themeName?: string; force?: boolean }) {
    if (!themeName) return
    if ((themes.value[themeName]?.expireTime ?? 0) > Date.now() && !force) return
    const current = sameSession()
    const { data } = (await getThemeData(themeName)).data
    if (!data || !current()) return
    setThemeData({ themeName, data })
    return data
  }

  async function updateThemeData({ themeName, data }: { themeName: string; data: PageSettings }) {
    // The stamp is for this cache alone, so it stays out of the saved record; setThemeData gives a
    // new one.
    const { expireTime: _, ...record }: PageSettings = { ...themes.value[themeName], ...data }
    const current = sameSession()
    await saveThemeData(themeName, record)
    if (current()) setThemeData({ themeName, data: record })
    return true
  }

  function clear() {
    storage.remove(KEY)
    // Other themes go: a fresh start knows nothing of them either.
    themes.value = start({})
  }

  return { themes, setThemeData, loadThemeData, updateThemeData, clear }
})
