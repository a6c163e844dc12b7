PRAGMA user_version = 1;
CREATE TABLE todo_tags (id TEXT PRIMARY KEY, remoteId TEXT, name TEXT NOT NULL, color INTEGER);
INSERT INTO todo_tags VALUES ('a', '', '早上', 4294198070);
