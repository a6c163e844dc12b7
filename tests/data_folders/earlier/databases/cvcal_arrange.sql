PRAGMA user_version = 1;
CREATE TABLE arrange (id integer PRIMARY KEY autoincrement, sync_id bigint, name text, work_list text,
  date_work_map text, start_year smallint, start_month smallint, start_day smallint, end_year smallint,
  end_month smallint, end_day smallint, enable smallint, is_sync smallint, is_delete smallint);
INSERT INTO arrange VALUES (5, 12, '两班倒', '[{"id":1,"index":1,"name":"白班","start_hour":8,"start_min":0,"end_hour":20,
  "end_min":0},{"id":2,"index":2,"name":"夜班","start_hour":20,"start_min":0,"end_hour":8,"end_min":0}]',
  '{"2025-06-19":1}', 2025, 6, 16, 2025, 6, 30, 1, 1, 0);
