-- What is open with a party is read by its dates: among a hundred thousand documents, 40 ms without this.
create index trade_party_dated on trade (company, party, kind, orders_date, create_time, id);
