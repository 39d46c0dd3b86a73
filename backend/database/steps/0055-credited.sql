-- What the returned goods of a line were credited with, so that the last of them bring the rest.
alter table trade_line add column credited integer not null default 0;
update trade_line set credited = cast(round(1.0 * total * returned / base) as integer) where returned <> 0;
