import { getMemberDetail } from '@/api/organization'
import { getStore } from '@/api/storev2'
import { getSupplier } from '@/api/supplierv2'
import { constant } from '@/common/constant'
import type { PermissionCode } from '@/common/permissions'
import { routes } from '@/common/routes'
import { pages } from '@/host'
import type { BizType, Party } from '@/records/settle'

interface PartyKind {
  value: BizType
  /** In the picker, in running text, and on the cards. */
  label: string
  word: string
  name: string
  list: string
  /** The page of one, and who may open it. */
  stats: string
  right: PermissionCode
  load(id: string): Promise<{ data: { name: string } }>
}

/** Whom money comes from or goes to. */
export const partyKinds: readonly PartyKind[] = [
  {
    value: 1,
    label: '客 户',
    word: '客户',
    name: '客户',
    list: routes.store.list,
    stats: `${routes.finance.settleStore}?storeId=`,
    right: 'settle-store-stats',
    load: (id) => getStore(id, { supplierId: id, simple: true }),
  },
  {
    value: 2,
    label: '供应商',
    word: '供应商',
    name: '供应商',
    list: routes.supplier.list,
    stats: `${routes.finance.settleSupplier}?supplierId=`,
    right: 'settle-supplier-stats',
    load: (id) => getSupplier(id, { simple: true }),
  },
  {
    value: 3,
    label: '成 员',
    word: '成员',
    name: '员工',
    list: routes.orgs.memberList,
    stats: `${routes.finance.settleMember}?memberId=`,
    right: 'settle-member-stats',
    load: getMemberDetail,
  },
]
export const partyKind = (type: unknown): PartyKind | undefined =>
  partyKinds.find(({ value }) => value === Number(type))

export interface ChosenBiz {
  _id: string
  name: string
}
/** Opens the list of customers, suppliers or members and hears who was tapped there. */
export const chooseParty = (type: BizType, chosen: (party: ChosenBiz) => unknown): void =>
  void pages.push(`${partyKind(type)!.list}?select=true`, { selectOk: chosen })

/** "付款方：客户 - 惠民超市": who paid, who was paid, or else whom it concerns. */
export function partyLine(record: Party): { side: string; name: string } | undefined {
  const lines = [
    ['付款方', record.payer_id, record.payer_type, record.payer_name],
    ['收款方', record.payee_id, record.payee_type, record.payee_name],
    ['业务方', record.biz_id, record.biz_type, record.biz_name],
  ] as const
  const line = lines.find(([, id]) => id)
  if (!line) return undefined
  const [side, , type, name = ''] = line
  return { side: `${side}：${partyKind(type || 1)?.name ?? ''} - `, name }
}

export const accountText = ({ account_id, account_name }: { account_id?: string; account_name?: string }): string =>
  account_name || (constant.PAYMENT_TYPES.find(({ value }) => String(value) === account_id)?.name ?? '')
