-- When somebody last left a company, as an account: his member record may be another person's by now.
create table departure (
  company text not null, account text not null,
  time integer not null,
  primary key (company, account)
) strict, without rowid;
insert or replace into departure (company, account, time)
  select company, data ->> 'left_account', data ->> 'left_time' from member
  where deleted = 1 and data ->> 'left_account' is not null and data ->> 'left_time' is not null
  order by data ->> 'left_time';
