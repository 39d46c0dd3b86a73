-- Amounts in tenths of a cent.
create table money_account (
  company text not null, id text not null,  -- a number for the six that every company has, own ones begin with a letter
  name text not null,
  sort integer not null default 100,
  opening integer not null default 0,
  balance integer not null default 0,
  deleted integer not null default 0,
  create_time integer not null,
  primary key (company, id)
) strict;
insert into money_account (company, id, name, sort, create_time)
  select company.id, account.column1, account.column2, account.column1, create_time
  from company cross join (values ('10', '微 信'), ('11', '支付宝'), ('12', '现金余额'), ('13', '银行账户'),
    ('14', '银行支票'), ('19', '其他')) account;

-- Receipts, payments, charge-offs, daily entries, adjustments and the entries of transfers.
create table money_order (
  company text not null, id text not null,
  kind text not null,                    -- receipt, payment, chargeoff, dailyacc
  no text not null,
  settle_type integer not null,
  biz_type integer not null default 0, party text not null default '',  -- 1 customer, 2 supplier, 3 member
  maker text not null, member text not null,
  create_time integer not null,
  orders_date integer not null, day integer not null,
  approved integer, voided integer,      -- when it happened, else null
  state integer generated always as (case when voided > 0 then -1 when approved > 0 then 1 else 0 end) virtual,
  account text not null default '', subject text not null default '', transfer text not null default '',
  amount integer not null, discount integer not null default 0,
  flow integer not null,                 -- what the account gets by it, below 0 what it gives
  used integer not null default 0 check (used >= 0 and used <= abs(amount)),  -- of an advance: charged off
  find text not null,
  data text not null check (json_valid(data)),
  primary key (company, id)
) strict;
create unique index money_order_no on money_order (company, no);
create index money_order_list on money_order (company, kind, create_time, id, state, settle_type, find);
create index money_order_party on money_order (company, party, day, state, kind, amount, discount) where party <> '';
create index money_order_account on money_order (company, account, state, day, flow) where account <> '';
create index money_order_transfer on money_order (company, transfer) where transfer <> '';

-- What a money document settles, as it stands on the trade document: below 0 on money that flows back.
create table settle_line (
  company text not null, money text not null, place integer not null,
  trade text not null,
  amount integer not null default 0, discount integer not null default 0, chargeoff integer not null default 0,
  live integer not null default 0,
  primary key (company, money, place)
) strict, without rowid;
create index settle_line_trade on settle_line (company, trade, live);

create table money_transfer (
  company text not null, id text not null,
  no text not null,
  maker text not null, member text not null,
  create_time integer not null, orders_date integer not null, day integer not null,
  approved integer, voided integer,
  state integer generated always as (case when voided > 0 then -1 when approved > 0 then 1 else 0 end) virtual,
  account text not null, rec_account text not null,
  amount integer not null, fee integer not null default 0,
  data text not null check (json_valid(data)),
  primary key (company, id)
) strict;
create index money_transfer_list on money_transfer (company, create_time, id);

-- What daily income and expense are for, in two levels.
create table subject (
  company text not null, id text not null,
  code text not null, pid text not null default '',  -- code of the one above
  name text not null,
  direction text not null,               -- credit for income, debit for expense
  preset integer not null default 0,
  sort integer not null default 100,
  create_time integer not null,
  primary key (company, id),
  unique (company, code)
) strict;
insert into subject (company, id, code, name, direction, preset, sort, create_time)
  select company.id, 'subject-' || preset.column1, preset.column1, preset.column2, preset.column3, 1, preset.column1,
    create_time
  from company cross join (values ('101', '营业外收入', 'credit'), ('102', '利息收入', 'credit'),
    ('103', '其他收入', 'credit'), ('201', '房租水电', 'debit'), ('202', '员工工资', 'debit'), ('203', '运费', 'debit'),
    ('204', '办公费用', 'debit'), ('205', '转账手续费', 'debit'), ('206', '其他支出', 'debit')) preset;
