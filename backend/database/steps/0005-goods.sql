create table goods (
  company text not null, id text not null,
  name text not null,
  cids text not null,                       -- ids of its category path, each with a blank on both sides
  is_top integer not null default 0,
  deleted integer not null default 0,
  create_time integer not null,
  order_time integer not null default 0,    -- of the latest sales or purchase order with it
  last_price integer,                       -- of these orders, for one base unit, in tenths of a cent
  last_bid_price integer,
  find text not null,                       -- name, specs and all codes in lower case, for the keyword search
  data text not null check (json_valid(data)),
  primary key (company, id)
) strict;
create index goods_list on goods (company, deleted, is_top, create_time, id, order_time, cids, find);

-- The code of a goods (sku "") and those of its price rows.
create table goods_code (
  company text not null, code text not null, goods text not null, sku text not null,
  primary key (company, code, goods, sku)
) strict, without rowid;
create index goods_code_goods on goods_code (company, goods);

-- What a customer paid last and what was agreed with him, in tenths of a cent.
create table party_price (
  company text not null, party text not null, goods text not null,
  combination text not null, unit text not null,
  last_price integer, own_price integer,
  primary key (company, party, goods, combination, unit)
) strict, without rowid;

-- Favourites of a member.
create table star (
  company text not null, member text not null, goods text not null,
  primary key (company, member, goods)
) strict, without rowid;

create table prop (
  company text not null, id text not null,
  code text not null, name text not null,
  items text not null check (json_valid(items)),
  create_time integer not null,
  primary key (company, id)
) strict;

create table warehouse (
  company text not null, id text not null,
  name text not null,
  sort integer not null default 100,
  state integer not null default 1,         -- 1 open, 2 locked
  deleted integer not null default 0,
  create_time integer not null,
  primary key (company, id)
) strict;
insert into warehouse (company, id, name, create_time)
  select id, lower(hex(randomblob(12))), '默认仓库', create_time from company;
