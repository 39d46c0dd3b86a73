import { inject, provide, type InjectionKey } from 'vue'
import type { LaidElement } from '@/records/print'

/** What the boxes on a page know of the editor around them; without one they are only to look at. */
export interface Editing {
  isSelected(element: LaidElement): boolean
  select(element: LaidElement): void
  remove(element: LaidElement): void
  /** Children that are switched off and therefore nowhere on the page. */
  hiddenIn(element: LaidElement): LaidElement[]
}
const KEY: InjectionKey<Editing> = Symbol('editing')
export const provideEditing = (editing: Editing): void => provide(KEY, editing)
export const useEditing = (): Editing | undefined => inject(KEY, undefined)
