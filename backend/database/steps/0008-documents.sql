-- Running numbers of documents, by prefix and day.
create table counter (
  company text not null, name text not null,
  value integer not null,
  primary key (company, name)
) strict, without rowid;

-- Money in tenths of a cent, quantities in thousandths.
create table trade (
  company text not null, id text not null,
  kind text not null,                    -- sales, sales-refund, purchase, purchase-refund
  no text not null,
  party text not null,                   -- customer or supplier
  maker text not null,                   -- account
  member text not null,                  -- the maker in this company
  seller text not null,                  -- member
  source text not null default '',       -- the order that a return takes back
  create_time integer not null, update_time integer not null,
  orders_date integer not null, day integer not null,
  approved integer, shipped integer, signed integer, done integer, voided integer,  -- when it happened, else null
  stock_state integer not null default 0,  -- 9 nothing left to move, 1 a part has moved
  state integer generated always as (case when voided > 0 then -1 when approved is null then 0 when done > 0 then 9
    when signed > 0 then 4 when shipped > 0 then 3 when stock_state = 9 then 2 else 1 end) virtual,
  total integer not null,
  settled integer not null default 0, discount integer not null default 0, chargeoff integer not null default 0,
  open integer generated always as (total - settled - discount - chargeoff) virtual,
  find text not null,                    -- number, party and remark in lower case, for the keyword search
  data text not null check (json_valid(data)),
  primary key (company, id),
  check (sign(total - settled - discount - chargeoff) in (0, sign(total)))  -- never settled beyond its total
) strict;
create index trade_list on trade (company, kind, create_time, id, state, find);
create index trade_open on trade (company, party, kind, open) where open <> 0 and state > 0;
create index trade_day on trade (company, kind, day, state, total);
create index trade_party on trade (company, party, kind, create_time, id);
create index trade_source on trade (company, source) where source <> '';

create table trade_line (
  company text not null, orders text not null, place integer not null,
  -- Of its document, so that reports read the lines alone.
  kind text not null, day integer not null, party text not null, seller text not null,
  live integer not null default 0,       -- approved and not voided
  goods text not null,                   -- "" for a line typed by hand
  combination text not null, unit text not null,
  count integer not null, scale integer not null,  -- scale: base units in one unit, in thousandths
  base integer not null,                 -- the count in base units
  total integer not null,
  -- Kept by the stock ledger, in base units: taken back by returns, moved by this document, and left to move.
  returned integer not null default 0,
  moved integer not null default 0,
  rest integer not null default 0,
  value integer not null default 0,      -- what the moved goods cost
  data text not null check (json_valid(data)),
  primary key (company, orders, place)
) strict;
create index trade_line_day on trade_line (company, kind, live, day, goods, party, seller, base, total, value, moved);
create index trade_line_goods on trade_line (company, goods, kind, live, rest) where goods <> '';

-- Codes that were read off the goods of a document.
create table trade_code (
  company text not null, code text not null, orders text not null,
  primary key (company, code, orders)
) strict, without rowid;
create index trade_code_orders on trade_code (company, orders);

-- Parcels of a sales order.
create table delivery (
  company text not null, id text not null,
  orders text not null,
  create_time integer not null,
  data text not null check (json_valid(data)),
  primary key (company, id)
) strict;
create index delivery_orders on delivery (company, orders, create_time);

-- Documents that wait half entered.
create table pending (
  company text not null, id text not null,
  kind text not null, maker text not null,
  create_time integer not null,
  data text not null check (json_valid(data)),
  primary key (company, id)
) strict;
create index pending_list on pending (company, kind, create_time);
