import { get } from '@/common/http'
import type { Member } from '@/records/member'

export const listMember = (query: object) => get<{ data: Member[]; total: number }>('organization/member/list', query)
