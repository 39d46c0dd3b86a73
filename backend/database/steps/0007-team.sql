-- A member may be entered before his account is known, and stays for old documents after he has left.
create table member_next (
  company text not null, id text not null,
  account text references account (id),  -- null while none is bound
  name text not null,
  telephone text not null default '',    -- as typed
  mobile text not null default '',       -- its digits when it is a mobile number, by which an account is found
  enabled integer not null default 1,
  deleted integer not null default 0,
  role text not null default '',         -- "creator" for the one who made the company
  role_ids text not null default '[]' check (json_valid(role_ids)),
  grants text not null default '[]' check (json_valid(grants)),
  create_time integer not null,
  data text not null default '{}' check (json_valid(data)),
  primary key (company, id),
  unique (company, account)
) strict;
insert into member_next (company, id, account, name, enabled, role, role_ids, grants, create_time, data)
  select company, id, account, name, enabled, role, role_ids,
    -- Until now a member without a ticked warehouse saw all of them.
    case when instr(grants, '"wh-') or instr(grants, '"all-wh"') then grants else json_insert(grants, '$[#]', 'all-wh') end,
    create_time, data
  from member;
drop table member;
alter table member_next rename to member;
create index member_account on member (account);
create index member_mobile on member (mobile) where mobile <> '';
create index member_list on member (company, create_time, id);

alter table role add column code text not null default '';
alter table role add column remark text not null default '';

-- What one party asks of another by a code or a link.
create table scene (
  id text primary key,
  kind text not null,                    -- mbjoin, mbbind, pclogin, local
  company text not null default '',
  secret text not null default '',       -- hash of what the asking party collects the answer with
  multiple integer not null default 0,   -- many may answer
  state integer not null default 0,      -- 0 made, 1 looked at, 9 answered, -1 ended
  ends integer not null,
  data text not null default '{}' check (json_valid(data))
) strict;

create table signature (
  account text not null, id text not null,
  url text not null,
  is_default integer not null default 0,
  create_time integer not null,
  primary key (account, id)
) strict;
