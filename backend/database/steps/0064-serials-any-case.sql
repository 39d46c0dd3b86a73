-- A serial number is the same in small letters.
create index serial_any_case on serial (company, goods, sn collate nocase);
