-- The log shows visits and documents together, by their date.
drop index visit_list;
create index visit_list on visit (company, log_date, id);
create index trade_date on trade (company, orders_date, id) where kind in ('sales', 'sales-refund');
create index money_order_date on money_order (company, orders_date, id) where biz_type = 1;
