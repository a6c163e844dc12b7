PRAGMA user_version = 1;
CREATE TABLE holiday (id integer PRIMARY KEY autoincrement, holiday_type smallint, name text, short_name text,
  year smallint, month smallint, day smallint, lunar smallint, priority smallint, enable smallint);
INSERT INTO holiday VALUES (1, 0, '元旦', '元旦', 0, 1, 1, 0, 10, 1), (2, 1, '祭祖', '', 0, 6, 6, 1, 3, 1);
