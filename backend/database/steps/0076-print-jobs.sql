-- Jobs that a maker of printers has taken, for a day: a repeated one is not printed again.
create table print_job (
  company text not null,
  id text not null,
  time integer not null,
  doubt text not null,   -- what the user was told when it is not certain that all was printed
  primary key (company, id)
) strict;
create index print_job_time on print_job (time);
