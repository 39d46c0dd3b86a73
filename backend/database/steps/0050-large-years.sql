-- With a hundred thousand documents a year these were read one by one: the documents of a period, those still owed,
-- the goods of a search, and the money that has moved.
create index trade_dated on trade (company, kind, orders_date, state, maker, create_time, id);
create index trade_owing on trade (company, kind, create_time, id, maker) where open <> 0 and state > 0;
alter table trade_line add column find text
  generated always as (lower(concat_ws(char(10), data ->> '$.goods_name', data ->> '$.goods_no'))) virtual;
create index trade_line_find on trade_line (company, find, orders) where find <> '';
create index money_order_dated on money_order (company, kind, orders_date, state, maker);
create index money_order_moved on money_order (company, kind, day, settle_type, amount) where state = 1;
