/*
 * Checks the fields of a shop one after another and returns the message of the first that fails,
 * so the order of the checks decides which fault the user reads first.
 */
import type { ShopForm } from '@/records/shop'
import { constant } from './constant'

type Asked = Pick<ShopForm, 'name' | 'telephone' | 'imgs' | 'address' | 'biz_type' | 'biz_imgs'>
const isLong = (text: string, least: number, most: number) => text.length >= least && text.length <= most

/** What a shop still lacks or has wrong, "" when it can be saved. */
export function shopFault({ name, telephone, imgs, address, biz_type, biz_imgs }: Asked): string {
  // Spaces around the name don't count: " ab " has length 2 and fails.
  if (!isLong(name.trim(), 4, 20)) return '请输入门店名称，4～20字符'
  if (!/^1[3-9]\d{9}/.test(telephone)) return '请输入门店电话'
  if (!imgs.length) return '请上传门店照片'
  if (!isLong(address.trim(), 6, 32)) return '请输入门店地址，6～32字符'
  if (!constant.INDUSTRY_TYPES.some(({ value }) => value === biz_type)) return '请选择经营类目'
  return biz_imgs.length ? '' : '请上传营业执照及经营许可证'
}
