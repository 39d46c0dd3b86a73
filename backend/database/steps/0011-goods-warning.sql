-- Stock outside these bounds is warned of, in whole base units.
alter table goods add column warning integer not null default 0;
alter table goods add column threshold_max integer not null default 0;
alter table goods add column threshold_min integer not null default 0;
