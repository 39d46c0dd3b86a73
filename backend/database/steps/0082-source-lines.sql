-- A line of a return says which line of its order it takes back.
alter table trade_line add column source_line text not null default '';
