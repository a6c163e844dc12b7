PRAGMA user_version = 1;
CREATE TABLE todos (id TEXT PRIMARY KEY, categoryId TEXT, remoteId TEXT, title TEXT, description TEXT, location TEXT,
  start TEXT, startTimezone TEXT, "end" TEXT, endTimezone TEXT, allDay INTEGER, recurrence TEXT, reminders TEXT,
  exDates TEXT, color TEXT, specialData TEXT, createdAt TEXT, updatedAt TEXT, deletedAt TEXT, syncStatus INTEGER,
  syncRetryCount INTEGER, lastSyncAttempt TEXT, syncError TEXT, isCompleted INTEGER, completedAt TEXT, listId TEXT,
  priority INTEGER, tagIds TEXT, repeatOffsetDate TEXT, sortOrder INTEGER, star INTEGER, checklist TEXT);
INSERT INTO todos (id, title, start, startTimezone, isCompleted, listId, tagIds, checklist) VALUES ('run', '跑步',
  '2025-06-19T11:00:00.000Z', 'America/New_York', 1, 'sport', 'a', '[{"content":"热身","isCompleted":true}]');
