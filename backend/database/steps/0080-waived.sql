-- What is let off while money is collected lowers the profit: reports add it up with the totals, out of this index alone.
drop index trade_day;
create index trade_day on trade (company, kind, day, party, seller, maker, total, discount)
  where approved is not null and voided is null;
