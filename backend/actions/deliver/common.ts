/*
 * Hands members the shared list of express companies unchanged.
 */
import { action } from '../../action.ts'
import { expressCompanies } from '../../shared.ts'

export const getExpressCompanys = action({ access: 'member', run: () => expressCompanies })
