-- The value of a movement follows from what went in, whenever what came before it is put right.
alter table stock_move add column paid integer;    -- a price that somebody has typed
alter table stock_move add column listed integer;  -- what goods without one would have cost as they are bought
alter table stock_move add column factor real;     -- from here on they are counted in units that hold so many of the earlier ones
alter table stock_move add column voided integer not null default 0;
-- Adjustments go in or out as they did when they were booked, whatever they are worth by now.
alter table stock_order add column way integer not null default 1;
update stock_order set way = -1 where stk_type < 0 or (stk_type = 0 and total < 0);
