-- Goods are found by whole combinations, too. Initials stay last.
update goods set find = coalesce(
  (select lower(group_concat(name, char(10))) || char(10)
   from (select distinct price.value ->> '$.name' name from json_each(data, '$.sku_datas') price)), '') || find
where json_array_length(data, '$.spec_list') > 1;
