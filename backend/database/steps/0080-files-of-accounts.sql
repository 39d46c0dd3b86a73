-- How much an account has stored of late.
create index file_account on file (account, create_time, size);
