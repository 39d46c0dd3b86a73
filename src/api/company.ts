import { post } from '@/common/http'
import type { AppMode } from '@/records/session'

export interface CompanyForm {
  name: string
  contact: string
  telephone: string
  trade: number
}

export const createCompany = (form: CompanyForm) => post<{ id: string }>('company/createCompany', form)
export const updateCompanyAppMode = (app_mode: AppMode) => post('company/updateCompanyAppMode', { app_mode })
