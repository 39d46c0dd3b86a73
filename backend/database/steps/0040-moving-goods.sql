-- Goods that go from one warehouse to another.
create table transfer (
  company text not null, id text not null,
  no text not null,
  warehouse text not null, target text not null,
  maker text not null,
  create_time integer not null, orders_date integer not null,
  state integer not null default 0,      -- 0 made, 1 approved, 2 moved, 9 done
  data text not null check (json_valid(data)),
  primary key (company, id),
  check (warehouse <> target)
) strict;
create index transfer_list on transfer (company, create_time, id, state);

create table transfer_line (
  company text not null, orders text not null, place integer not null,
  goods text not null, combination text not null,
  unit text not null, count integer not null, scale integer not null,
  base integer not null check (base > 0),
  data text not null check (json_valid(data)),
  primary key (company, orders, place)
) strict;
create index transfer_line_goods on transfer_line (company, goods, combination, base);

-- What was counted in a warehouse, beside what the books said then.
create table stocktaking (
  company text not null, id text not null,
  no text not null,
  warehouse text not null,
  maker text not null,
  create_time integer not null, orders_date integer not null,
  state integer not null default 9,
  data text not null check (json_valid(data)),  -- its lines among others
  primary key (company, id)
) strict;
create index stocktaking_list on stocktaking (company, create_time, id, state);
