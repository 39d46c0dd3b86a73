-- Visits of before keep their distance to where the customer is today.
update visit set data = json_set(data, '$.store_location', json(
  (select store.data -> '$.location' from store where store.company = visit.company and store.id = visit.store)))
where exists (select 1 from store where store.company = visit.company and store.id = visit.store
  and coalesce(store.data ->> '$.location', '') <> '');
