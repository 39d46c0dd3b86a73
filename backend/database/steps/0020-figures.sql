-- Reports add documents up by day, party and seller, and what is owed by party, without reading the documents.
drop index trade_day;
create index trade_day on trade (company, kind, day, party, seller, maker, total)
  where approved is not null and voided is null;
create index trade_owed on trade (company, kind, party, day, total, settled, discount, chargeoff)
  where approved is not null and voided is null;
-- Few documents carry fees, or costs of their own.
create index trade_extra on trade (company, kind, day)
  where coalesce(data ->> '$.orders_extend_fee', 0) <> 0 or coalesce(data ->> '$.orders_inner_cost', 0) <> 0;
