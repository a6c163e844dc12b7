PRAGMA user_version = 1;
CREATE TABLE notes (id INTEGER PRIMARY KEY AUTOINCREMENT, remote_id TEXT DEFAULT '', title TEXT NOT NULL,
  content TEXT NOT NULL, color_value INTEGER NOT NULL, created_at INTEGER NOT NULL, updated_at INTEGER NOT NULL,
  is_deleted INTEGER DEFAULT 0, sync_status INTEGER DEFAULT 0, sync_error TEXT DEFAULT '', is_star INTEGER DEFAULT 0,
  is_lock INTEGER DEFAULT 0, tag TEXT DEFAULT '', year INTEGER DEFAULT 0, month INTEGER DEFAULT 0,
  day INTEGER DEFAULT 0);
INSERT INTO notes (title, content, color_value, created_at, updated_at, is_lock, tag) VALUES ('门锁', '<p>老地方</p>',
  4283215696, 1750208400000, 1750208400000, 1, '家');
