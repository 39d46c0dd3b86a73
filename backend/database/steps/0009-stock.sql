-- What lies where and what it cost. Quantities in thousandths of the base unit, values in tenths of a cent.
create table stock (
  company text not null, warehouse text not null, goods text not null, combination text not null,
  quantity integer not null default 0 check (quantity >= 0),
  value integer not null default 0 check (value >= 0 and (quantity > 0 or value = 0)),
  last_cost integer not null default 0,  -- of one base unit when it was last there, in ten-thousandths of a cent
  update_time integer not null,
  primary key (company, warehouse, goods, combination)
) strict, without rowid;
create index stock_goods on stock (company, goods, combination, quantity, value);

create table stock_order (
  company text not null, id text not null,
  no text not null,
  stk_type integer not null,
  warehouse text not null,
  maker text not null, member text not null,
  create_time integer not null, orders_date integer not null, day integer not null,
  state integer not null default 1,      -- 1 booked, -1 voided
  source_kind text not null default '', source text not null default '',  -- the document whose goods it moves
  total integer not null default 0,
  find text not null,
  data text not null check (json_valid(data)),  -- its lines as they were entered, among others
  primary key (company, id)
) strict;
create index stock_order_list on stock_order (company, create_time, id, state, stk_type, find);
create index stock_order_source on stock_order (company, source) where source <> '';

-- Every change of stock, in order. Voiding adds reversing ones.
create table stock_move (
  company text not null, id integer primary key,
  orders text not null, place integer not null,
  warehouse text not null, goods text not null, combination text not null,
  unit text not null, count integer not null, scale integer not null,
  base integer not null,                 -- above 0 into stock
  value integer not null,
  reversal integer not null default 0,
  time integer not null, day integer not null
) strict;
create index stock_move_orders on stock_move (company, orders, place);
create index stock_move_goods on stock_move (company, goods, combination, warehouse, id);

create table batch (
  company text not null, id text not null,
  warehouse text not null, goods text not null, combination text not null,
  no text not null,
  prod_day integer not null default 0, expire_day integer not null default 0,  -- 20270131, 0 for none
  period integer not null default 0,
  quantity integer not null default 0 check (quantity >= 0),
  state integer not null default 1,      -- 1 in use, 3 voided
  create_time integer not null,
  data text not null default '{}' check (json_valid(data)),
  primary key (company, id),
  unique (company, warehouse, goods, combination, no, expire_day)
) strict;
create index batch_expiry on batch (company, goods, expire_day, quantity);

create table serial (
  company text not null, goods text not null, sn text not null,
  combination text not null,
  warehouse text not null,               -- where it lies, or lay last
  state integer not null,                -- 1 in stock, 2 out, 3 scrapped
  create_time integer not null, update_time integer not null,
  data text not null default '{}' check (json_valid(data)),
  primary key (company, goods, sn)
) strict;
create index serial_sn on serial (company, sn);
create index serial_place on serial (company, warehouse, goods, combination, state);

-- Which batches and serial numbers a stock order has moved.
create table pick (
  company text not null, orders text not null, place integer not null,
  batch text not null default '', sn text not null default '',
  base integer not null,
  before text not null default '',       -- of a serial number: its state and warehouse before, "" when it was new
  primary key (company, orders, place, batch, sn)
) strict, without rowid;
create index pick_batch on pick (company, batch) where batch <> '';
create index pick_sn on pick (company, sn) where sn <> '';
