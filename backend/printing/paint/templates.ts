import type { Database } from '../../database/index.ts'
import { readSetting, saveSetting } from '../../database/settings.ts'
import type { PainterTemplateEntry, PanelOptions } from '../../shared.ts'

/** A company's own picture template: how it is offered, and what stands on it. */
export interface OwnTemplate extends PainterTemplateEntry {
  panel: PanelOptions
}

const NAME = 'ownPictures'

export const listOwnTemplates = (db: Database, company: string): OwnTemplate[] =>
  readSetting<{ list: OwnTemplate[] }>(db, company, NAME)?.list ?? []

/** Takes the place of those that the company has had. */
export const saveOwnTemplates = (db: Database, company: string, list: OwnTemplate[]): void =>
  saveSetting(db, company, NAME, { list })
