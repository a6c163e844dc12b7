PRAGMA user_version = 1;
CREATE TABLE records (id INTEGER PRIMARY KEY AUTOINCREMENT, remote_id TEXT DEFAULT '', name TEXT NOT NULL, type TEXT,
  desc TEXT, unit TEXT, value TEXT, icon_code_point INTEGER, color_value INTEGER, year INTEGER, month INTEGER,
  day INTEGER, hour INTEGER, minute INTEGER, is_deleted INTEGER DEFAULT 0, updated_at INTEGER);
INSERT INTO records (name, value, unit, icon_code_point, color_value, year, month, day) VALUES
  ('体重', '61.5', 'kg', 57997, 4280723098, 2025, 6, 17), ('早睡', '', '', 0, 4278221567, 2025, 6, 16);
