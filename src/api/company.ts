/*
 * Puts the company's requests on the shared `get` and `post` and hands their replies on.
 */
import { get, post } from '@/common/http'
import type { Company } from '@/records/company'
import type { AppMode } from '@/records/session'

export interface CompanyForm {
  name: string
  contact: string
  telephone: string
  trade: number
}

export const createCompany = (form: CompanyForm) => post<{ id: string }>('company/createCompany', form)
export const updateCompanyAppMode = (app_mode: AppMode) => post('company/updateCompanyAppMode', { app_mode })

export const getCompany = () => get<Company>('company/getCompany')
/**
 * Takes some of the fields alone; no id goes along, so `saves` is a fixed word.
 */
export const saveCompany = (company: Partial<Company>) => post('company/saveCompany', company, { saves: 'company' })
