-- Printers that a company reaches over the internet; Bluetooth printers live on the phone.
create table printer (
  company text not null,
  id text not null,
  type text not null,
  create_time integer not null,
  secrets text not null check (json_valid(secrets)),   -- what the printer is spoken to with; never leaves the backend
  data text not null check (json_valid(data)),
  primary key (company, id)
) strict;

-- Print templates that a company has changed to its liking.
create table template (
  company text not null,
  id text not null,
  type text not null,
  create_time integer not null,
  data text not null check (json_valid(data)),
  primary key (company, id)
) strict;
create index template_type on template (company, type, create_time);
