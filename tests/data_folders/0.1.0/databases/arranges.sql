PRAGMA user_version = 1;
CREATE TABLE arrange ("id" integer PRIMARY KEY autoincrement, "sync_id" bigint, "name" text, "work_list" text, "date_work_map" text, "start_year" smallint, "start_month" smallint, "start_day" smallint, "end_year" smallint, "end_month" smallint, "end_day" smallint, "enable" smallint, "is_sync" smallint, "is_delete" smallint);
INSERT INTO arrange VALUES (1, 0, '三班倒', '[{"id":1,"name":"早班","start_hour":7,"start_min":0,"end_hour":15,"end_min":0,"color":4292927712,"index":1,"skip":false},{"id":2,"name":"夜班","start_hour":22,"start_min":0,"end_hour":6,"end_min":0,"color":4292927712,"index":2,"skip":false},{"id":3,"name":"休息","start_hour":-1,"start_min":-1,"end_hour":-1,"end_min":-1,"color":4292927712,"index":3,"skip":true}]', '[{"date":"20250619","work_item_id":3}]', 2025, 6, 16, 2025, 6, 30, 1, 0, 0);
DELETE FROM sqlite_sequence;
INSERT INTO sqlite_sequence VALUES ('arrange', 1);
