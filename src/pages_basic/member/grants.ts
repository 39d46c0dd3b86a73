/*
 * Supplies the choices for what a member is granted, as constant lists of one shape: the name is
 * the value that a choice stands for, label and desc are only text for the reader.
 */
import { ADMINISTRATOR } from '@/common/rights'

/**
 * A list of one, so that it has the same form as the lists below.
 */
export const administratorBoxes = [
  { label: '管理员', name: ADMINISTRATOR, desc: '管理员拥有所有权限，等同于创建者权限' },
]

/** Which prices a member may see. */
export const MemberPricePermissions = [
  { label: '批发价', name: 'price' },
  { label: '进货价', name: 'bid-price' },
  { label: '零售价', name: 'market-price' },
  { label: '最低售价', name: 'min-price' },
  { label: '成本价', name: 'cost-price' },
]

/** What a member may do with the work of others. */
export const MemberOtherPermissions = [
  { label: '查看他人单据', name: 'query-orders-all', desc: '勾选后，可以查看他人经手的单据' },
  { label: '审核他人单据', name: 'approve-orders-all', desc: '勾选后，可以审核他人经手的单据' },
  { label: '作废他人单据', name: 'delete-orders-all', desc: '勾选后，可以作废他人经手的单据' },
  {
    label: '查看他人客户',
    name: 'query-store-all',
    desc: '勾选后，可以查看他人的客户，开单时可以选择关联他人的客户以及关联客户的应收欠款',
  },
  { label: '更新他人客户', name: 'update-store-all', desc: '勾选后，可以更新他人的客户信息' },
]
