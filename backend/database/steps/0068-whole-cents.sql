-- Totals in tenths of a cent left some of them open for ever. What has been settled in part stays as it is.
update trade set total = cast(round(total / 10.0) as integer) * 10,
  data = json_set(data, '$.orders_total_money', cast(round(total / 10.0) as integer))
where total % 10 <> 0 and settled = 0 and discount = 0 and chargeoff = 0;
