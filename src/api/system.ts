import { get, post } from '@/common/http'
import type { ThemeData } from '@/common/pageThemes'
import type { Printer } from '@/records/printer'

/** The company's stored settings of one name; without `data` when it never saved any. */
export const getThemeData = (name: string) => get<{ data?: ThemeData }>('system/setting/getThemeData', { name })
export const saveThemeData = (name: string, data: ThemeData) => post('system/setting/saveThemeData', { data, name })

export const listPrinter = () => get<Printer[]>('system/printer/listPrinter')
export const getPrinter = (printerId: string) => get<Partial<Printer>>('system/printer/getPrinter', { printerId })
export const deletePrinter = (printerId: string) => post('system/printer/deletePrinter', { printerId })
