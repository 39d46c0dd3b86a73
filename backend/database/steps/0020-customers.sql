-- Categories, tags and visit routes into which customers are put.
create table store_group (
  company text not null, id text not null,
  kind text not null,                    -- cate, tag, route
  type text not null default 'store',    -- whose groups they are; the phone keeps the kinds apart by it
  name text not null, create_time integer not null,
  primary key (company, id)
) strict;
create index store_group_list on store_group (company, kind, type, create_time, id);

create table store_in_group (
  company text not null, member_of text not null, store text not null,
  primary key (company, member_of, store)
) strict, without rowid;
create index store_in_group_store on store_in_group (company, store);

alter table store add column top integer not null default 0;         -- pinned to the top of the list
alter table store add column last_visit integer not null default 0;  -- time of the newest visit, 0 for none
alter table store add column longitude real generated always as (data ->> '$.location.longitude') virtual;
alter table store add column latitude real generated always as (data ->> '$.location.latitude') virtual;
drop index store_list;
create index store_list on store (company, top, create_time, id);

create table visit (
  company text not null, id text not null,
  store text not null,
  maker text not null, member text not null,
  create_time integer not null, log_date integer not null,
  data text not null check (json_valid(data)),
  primary key (company, id)
) strict;
create index visit_store on visit (company, store, log_date);
create index visit_list on visit (company, create_time, id);

-- Photographed bills.
create table billdoc (
  company text not null, id text not null,
  store text not null,
  maker text not null, member text not null,
  create_time integer not null, orders_date integer not null,
  data text not null check (json_valid(data)),
  primary key (company, id)
) strict;
create index billdoc_list on billdoc (company, create_time, id);

-- What a link without a login opens: the statement of one party over one period.
create table share (
  id text primary key,
  company text not null, party text not null,
  start_day integer not null, end_day integer not null,
  create_time integer not null,
  unique (company, party, start_day, end_day)
) strict;

-- Spreadsheets that wait to be fetched, for an hour, by whoever knows the id.
create table sheet (
  id text primary key,
  name text not null,
  content blob not null,
  ends integer not null
) strict;
