/*
 * Supplies one fixed sales order, typed as the app's own record, whose goods lines are built by a
 * small helper from values in a set order.
 */
import type { Orders } from '@/records/orders'

/**
 * The price is for one unit: 20 袋 at 5280 come to 105600.
 */
const goods = (goods_name: string, goods_spec: string, goods_cnt: number, goods_unit: string, goods_price: number) => ({
  goods_name,
  goods_spec,
  goods_cnt,
  goods_unit,
  goods_price,
})

/** A sales document as the backend answers it, half paid. */
export const salesOrder: Orders = {
  _id: 'x7k2m9qd4w8r3t6y1u5p0azs',
  orders_no: 'XSD20270118003',
  orders_date: new Date(2027, 0, 18, 9, 42, 17).getTime(),
  state: 1,
  store: { name: '惠民生活超市', contact: '周建国', telephone: '13805710001' },
  remark: '送货到后门',
  orders_goods: [
    goods('东北长粒香大米', '10kg', 20, '袋', 5280),
    goods('一级大豆油', '5L', 36, '桶', 6150),
    goods('三年陈酿香醋', '500ml', 8, '箱', 8600),
    goods('原味苏打饼干', '', 12, '箱', 9200),
    goods('塑料袋', '', 3, '', 50),
  ],
  orders_total_money: 501350,
  settle_money: 300000,
  settle_discount_money: 50,
  settle_state: 1,
}
