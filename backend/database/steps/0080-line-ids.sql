-- A line of a document has an id that stays with it, whatever is changed on it.
alter table trade_line add column id text not null default '';
update trade_line set id = lower(hex(randomblob(12)));
create unique index trade_line_id on trade_line (company, id);
