/*
 * Creates the app's Pinia instance, builds the stores on it at import and puts them behind a
 * single object. The getters read their store at each access, so callers get the current value and
 * reactive tracking keeps working. `dispatch` and `commit` are the same function: it turns an
 * address of the form "module/method" into a call, and the types above it check address, arguments
 * and result.
 */
import { createPinia, setActivePinia } from 'pinia'
import { useApp } from './modules/app'
import { useComData } from './modules/comData'
import { useDictionary } from './modules/dictionary'
import { usePrintSet } from './modules/printSet'
import { useTheme } from './modules/theme'
import { useUser } from './modules/user'

export const pinia = createPinia()
// Must come before the `use…()` calls below: they run outside any component and find their Pinia
// only through this.
setActivePinia(pinia)

const modules = {
  app: useApp(),
  comData: useComData(),
  dictionary: useDictionary(),
  printSet: usePrintSet(),
  theme: useTheme(),
  user: useUser(),
}
type Modules = typeof modules

type Method = (...values: any[]) => any
/**
 * Keeps the names of callable members and drops Pinia's own, which start with "$" or "_": `clear`
 * stays, `$patch` and the list `categoryList` become never.
 */
type Own<T> = {
  [K in keyof T & string]: K extends `$${string}` | `_${string}` ? never : T[K] extends Method ? K : never
}[keyof T & string]
type Address = { [M in keyof Modules]: `${M}/${Own<Modules[M]>}` }[keyof Modules]
type Find<A> = A extends `${infer M extends keyof Modules}/${infer K}`
  ? K extends keyof Modules[M]
    ? Extract<Modules[M][K], Method>
    : never
  : never

/**
 * Hands back what the method returns, so the caller of an async action can await it and catch its
 * failure.
 */
function run<A extends Address>(address: A, ...values: Parameters<Find<A>>): ReturnType<Find<A>> {
  const [module, name] = address.split('/') as [keyof Modules, string]
  return (modules[module] as unknown as Record<string, Method>)[name]!(...values)
}

/** What the whole app shares: session, company, style, dictionaries, printers and page settings. */
export const appStore = {
  get appConfig() {
    return modules.app.appConfig
  },
  get appMode() {
    return modules.app.appMode
  },
  get appSets() {
    return modules.app
  },
  get hasLogin() {
    return modules.user.hasLogin
  },
  get userInfo() {
    return modules.user.userInfo
  },
  get userLocation() {
    return modules.user.userLocation
  },
  get companyId() {
    return modules.user.companyId
  },
  get companyInfo() {
    return modules.user.companyInfo
  },
  get printSet() {
    return modules.printSet
  },
  get comData() {
    return modules.comData
  },
  get theme() {
    return modules.theme.themes
  },
  get dictionary() {
    return modules.dictionary
  },
  /** Runs an action by its address, `dispatch('user/switchCompany', id)`. */
  dispatch: run,
  /** Changes the state by the address of a mutation, `commit('comData/expireCategory')`. */
  commit: run,
}
