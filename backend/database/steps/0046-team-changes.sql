-- Two administrators may have one record open: by this the later one is told. 0 for what nobody has changed since.
alter table member add column update_time integer not null default 0;
alter table role add column update_time integer not null default 0;
