create table account (
  id text primary key,
  username text collate nocase unique,
  mobile text unique,
  password text not null,
  company text not null default '',      -- the company it opens with
  failures integer not null default 0,   -- wrong passwords since the last good one
  failed integer not null default 0,     -- time of the last of them
  create_time integer not null,
  data text not null default '{}' check (json_valid(data))
) strict;

create table session (
  token text primary key,                -- hash, never the token itself
  account text not null references account (id) on delete cascade,
  ends integer not null,
  create_time integer not null
) strict;
create index session_account on session (account);

-- Replies to writes, so that a repeated request is answered and not done again.
create table reply (
  account text not null, id text not null,
  time integer not null,
  body text not null,
  primary key (account, id)
) strict;
create index reply_time on reply (time);

create table company (
  id text primary key,
  creator text not null references account (id),
  name text not null,
  app_mode text not null default 'stock',
  create_time integer not null,
  data text not null default '{}' check (json_valid(data))
) strict;

create table member (
  company text not null, id text not null,
  account text not null references account (id),
  name text not null,
  enabled integer not null default 1,
  role text not null default '',         -- "creator" for the one who made the company
  role_ids text not null default '[]' check (json_valid(role_ids)),
  grants text not null default '[]' check (json_valid(grants)),
  create_time integer not null,
  data text not null default '{}' check (json_valid(data)),
  primary key (company, id),
  unique (company, account)
) strict;
create index member_account on member (account);

create table role (
  company text not null, id text not null,
  name text not null,
  permissions text not null default '[]' check (json_valid(permissions)),
  create_time integer not null,
  primary key (company, id)
) strict;

-- Page, print and picture settings by theme name.
create table setting (
  company text not null, name text not null,
  data text not null check (json_valid(data)),
  primary key (company, name)
) strict;

create table unit (
  company text not null, id text not null,
  name text not null, sort integer not null, create_time integer not null,
  primary key (company, id)
) strict;

create table brand (
  company text not null, id text not null,
  name text not null, sort integer not null, create_time integer not null,
  primary key (company, id)
) strict;

create table category (
  company text not null, id text not null,
  pid text not null,                     -- "" at the top level
  name text not null, sort integer not null, create_time integer not null,
  primary key (company, id)
) strict;
create index category_level on category (company, pid, sort);

create table file (
  path text primary key,
  account text not null,
  type text not null,
  size integer not null,
  create_time integer not null
) strict;
