-- What buyers have ordered in a company's shops.
create table shop_order (
  company text not null, id text not null,
  shop text not null,
  buyer text not null,                   -- account
  no text not null,                      -- made by the buyer's phone: the same one again is the same order
  store text not null,                   -- customer
  state integer not null default 0,      -- 0 waits for the trader, 1 accepted, 9 done, below 0 taken back
  orders_date integer not null,
  create_time integer not null,
  find text not null,                    -- number, party, goods and remark in lower case, for the keyword search
  data text not null check (json_valid(data)),
  primary key (company, id)
) strict;
create unique index shop_order_id on shop_order (id);
create unique index shop_order_no on shop_order (buyer, no);
create index shop_order_list on shop_order (company, create_time, id);
create index shop_order_buyer on shop_order (buyer, create_time, id);

-- Where a buyer has his orders brought.
create table address (
  account text not null, id text not null,
  create_time integer not null,
  data text not null check (json_valid(data)),
  primary key (account, id)
) strict;
