-- The company that its uploader worked in; "" for older files.
alter table file add company text not null default '';
