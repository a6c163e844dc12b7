PRAGMA user_version = 1;
CREATE TABLE accounts (id TEXT PRIMARY KEY, type INTEGER, displayName TEXT, email TEXT, lists TEXT);
INSERT INTO accounts VALUES ('default_todo_account', 0, '我的待办', NULL,
  '[{"accountId":"default_todo_account","id":"sport","name":"运动","color":4278221567}]');
