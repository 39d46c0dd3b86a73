-- What a stock order has moved of which line of its document.
create table moved_part (
  company text not null, line text not null,
  orders text not null, place integer not null,  -- "" once the stock was cleared: its goods have left or come in all the same
  base integer not null, value integer not null, -- in the direction of the document
  agreed integer not null default 0              -- at a price of its own, which stays when that of the line is put right
) strict;
create index moved_part_line on moved_part (company, line);
create index moved_part_orders on moved_part (company, orders);
