-- What a piece cost from this movement on, and whether goods came in at the cost of those that lay there.
alter table stock_move add column cost integer;
alter table stock_move add column usual integer not null default 0;
