-- Where customers order by themselves. Whether it is open says the operator.
create table shop (
  id text primary key,                   -- strangers find the company by it
  company text not null,
  name text not null,
  maker text not null,                   -- account
  deleted integer not null default 0,
  create_time integer not null,
  update_time integer not null,
  data text not null default '{}' check (json_valid(data))
) strict;
create index shop_company on shop (company, deleted, create_time);
