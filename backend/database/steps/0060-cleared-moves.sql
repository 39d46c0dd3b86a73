-- What documents had moved before the stock was cleared: it neither leaves nor comes in once more.
create table cleared_move (
  company text not null, trade text not null,
  goods text not null, combination text not null, unit text not null,
  base integer not null, value integer not null
) strict;
create index cleared_move_trade on cleared_move (company, trade);
