-- The card number of an account of one's own.
alter table money_account add column no text not null default '';
