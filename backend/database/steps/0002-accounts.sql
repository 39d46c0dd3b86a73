-- Wrong passwords by the name that was typed, whether an account has it or not: who is asked for a captcha learns nothing.
alter table account drop column failures;
alter table account drop column failed;
create table login_failure (
  name text primary key collate nocase,
  count integer not null,
  time integer not null                  -- of the last one
) strict;

-- The newest captcha that a phone was shown for each scene.
create table captcha (
  scene text not null, client text not null,
  seal text not null,                    -- never the text itself
  ends integer not null,
  primary key (scene, client)
) strict;

-- The SMS codes of the last day; of each type and number only the newest counts.
create table sms_code (
  id text primary key,
  type text not null, mobile text not null,
  seal text not null,
  tries integer not null default 0,      -- wrong ones
  ends integer not null,                 -- 0 once it was used
  create_time integer not null
) strict;
create index sms_code_mobile on sms_code (mobile, create_time);
