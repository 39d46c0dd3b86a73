-- An index of only those rows that have a source is never used for a source that comes as a parameter: every approval
-- then read all movements of the company.
drop index stock_order_source;
create index stock_order_source on stock_order (company, source);
drop index trade_source;
create index trade_source on trade (company, source);
drop index pick_batch;
create index pick_batch on pick (company, batch);
drop index pick_sn;
create index pick_sn on pick (company, sn);
-- What is promised to customers and still lies here.
create index trade_line_open on trade_line (company, goods, combination, kind, rest) where live = 1 and rest > 0;
