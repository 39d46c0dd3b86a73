-- A customer opens his order, and follows its parcels, by their ids alone.
create index trade_shared on trade (id);
create index delivery_shared on delivery (id);
