-- Stored addresses of files begin with a character that nobody can type.
update account set data = replace(data, '"/file/', '"\u0001/file/') where instr(data, '"/file/');
update company set data = replace(data, '"/file/', '"\u0001/file/') where instr(data, '"/file/');
update goods set data = replace(data, '"/file/', '"\u0001/file/') where instr(data, '"/file/');
