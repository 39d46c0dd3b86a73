-- Sales areas, a tree of any depth. Customers and members name theirs in `area_ids` of their data.
create table area (
  company text not null, id text not null,
  pid text not null,                     -- "" at the top level
  name text not null, sort integer not null, create_time integer not null,
  primary key (company, id)
) strict;
create index area_level on area (company, pid, sort);

create table store (
  company text not null, id text not null,
  name text not null,
  maker text not null,                   -- account that made the customer
  owner text not null,                   -- member who looks after him
  hidden integer not null default 0,     -- deleted, but documents still name him
  create_time integer not null,
  find text not null,                    -- name, contact and telephone in lower case, for the keyword search
  data text not null default '{}' check (json_valid(data)),
  primary key (company, id)
) strict;
create index store_list on store (company, create_time, id);

create table supplier (
  company text not null, id text not null,
  name text not null,
  hidden integer not null default 0,
  create_time integer not null,
  find text not null,
  data text not null default '{}' check (json_valid(data)),
  primary key (company, id)
) strict;
create index supplier_list on supplier (company, create_time, id);

-- Sales without a named customer belong to the walk-in customer of their company.
insert into store (company, id, name, maker, owner, create_time, find)
select id, 'walkin', '散客', '', '', create_time, '散客' from company;
