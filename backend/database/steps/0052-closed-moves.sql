-- What moved before its goods were counted in another base unit, or traced in another way, cannot be taken back.
alter table stock_move add column closed integer not null default 0;
-- Nor can a document move what it has counted in another base unit.
alter table trade_line add column closed integer not null default 0;
