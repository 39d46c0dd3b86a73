/*
 * Wraps the backend's calls for stored settings, printers, areas, the clearing of data, and the
 * categories, tags and visit routes. The functions keep no state and differ mainly in how they
 * shape a payload, above all in where an optional id goes and when it is left out.
 */
import { get, post, type RequestOptions } from '@/common/http'
import type { PageSettings } from '@/common/pageSettings'
import type { Area } from '@/records/area'
import type { Printer, PrinterDevice } from '@/records/printer'

/** The company's stored settings of one name; without `data` when it never saved any. */
export const getThemeData = (name: string, options?: Pick<RequestOptions, 'retry'>) =>
  get<{ data?: PageSettings }>('system/setting/getThemeData', { name }, options)
export const saveThemeData = (name: string, data: PageSettings) => post('system/setting/saveThemeData', { data, name })

export const listPrinter = () => get<Printer[]>('system/printer/listPrinter')
/**
 * The answer is partial, so a caller must not count on any field of the printer being there.
 */
export const getPrinter = (printerId: string) => get<Partial<Printer>>('system/printer/getPrinter', { printerId })
export const deletePrinter = (printerId: string) => post('system/printer/deletePrinter', { printerId })
export const savePrinter = (data: object) => post('system/printer/savePrinter', { data, version: 'v2' })
export const getPrinterDevices = (printerId: string) =>
  get<PrinterDevice[]>('system/printer/getPrinterDevices', { printerId })
/** Where computers wait for what is to be printed, and what its tokens begin with. */
export const getRelay = () => get<{ url: string; token: string }>('system/printer/getRelay')
/** Answers what the printer's maker says of its state, if anything. */
export const doPrinterPrint = (printerId: string, data: object, until: AbortSignal) =>
  post<{ state?: string }>('system/printer/doPrint', { printerId, data }, { until })

export const listArea = (query: { parentId?: string; all?: boolean }) => get<Area[]>('system/area/listArea', query)
/**
 * Only an undefined `id` is left out, so an empty string is still sent, unlike in the saves of
 * categories, tags and routes below.
 */
export const saveArea = (data: { name: string; parent_id: string; state?: number }, id?: string) =>
  post('system/area/saveArea', { data, ...(id !== undefined && { id }) })
export const deleteArea = (id: string) => post('system/area/deleteArea', { id })
export const sortArea = (sortIds: string[]) => post('system/area/sortArea', { sortIds })

/** Clears these kinds of the company's data for good. */
export const clearData = (clears: string[]) => post('system/reset/clearData', { clears })

/** Categories, tags and visit routes of customers. */
interface Group {
  _id: string
  name: string
}
/**
 * Asks without counts, which fits `Group`, where no count is declared. `type` falls back to
 * 'store', so callers with another kind must pass it.
 */
export const listSystemCategory = (type = 'store') =>
  get<Group[]>('system/category/listCategory', { type, showCount: false })
/**
 * The name and type go inside `data`, the id beside it: 'A' alone sends `{ data: { name: 'A',
 * type: 'store' } }`, and an id 'c1' adds `id: 'c1'`.
 */
export const saveSystemCategory = (name: string, id?: string, type = 'store') =>
  post('system/category/saveCategory', { data: { name, type }, ...(id && { id }) })
export const deleteSystemCategory = (id: string) => post('system/category/deleteCategory', { id })
export const listSystemTags = (type = 'store') => get<Group[]>('system/tags/listTags', { type, showCount: false })
export const saveSystemTags = (name: string, tagId?: string, type = 'store') =>
  post('system/tags/saveTags', { data: { name, type }, ...(tagId && { tagId }) })
/**
 * Needs the type as well as the id, unlike the deletion of a category, so a tag of another type
 * than 'store' must be deleted with its type.
 */
export const deleteSystemTags = (tagId: string, type = 'store') => post('system/tags/deleteTags', { tagId, type })
export const saveMapRoute = (name: string, id?: string) =>
  post('system/mapRoute/saveRoute', { data: { name, type: 'store' }, ...(id && { id }) })
export const deleteMapRoute = (id: string) => post('system/mapRoute/deleteRoute', { id })
