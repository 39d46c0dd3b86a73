-- A stock order is also looked for by the goods that it has moved.
update stock_order set find = find || coalesce(
  (select char(10) || lower(group_concat(distinct goods.name))
   from stock_move move join goods on goods.company = move.company and goods.id = move.goods
   where move.company = stock_order.company and move.orders = stock_order.id), '');
