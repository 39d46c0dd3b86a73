-- Goods that are still to leave are worth what they cost now. Most have left: reports look for the others alone.
create index trade_line_waiting on trade_line (company, kind, day) where live = 1 and moved <> base;
