PRAGMA user_version = 1;
CREATE TABLE events (id TEXT PRIMARY KEY, categoryId TEXT, remoteId TEXT, icsUid TEXT, etag TEXT, title TEXT,
  description TEXT, location TEXT, start TEXT, startTimezone TEXT, "end" TEXT, endTimezone TEXT, allDay INTEGER,
  recurrence TEXT, reminders TEXT, exDates TEXT, color TEXT, star INTEGER DEFAULT 0, specialData TEXT,
  syncStatus INTEGER, syncRetryCount INTEGER, lastSyncAttempt TEXT, syncError TEXT, createdAt TEXT, updatedAt TEXT,
  deletedAt TEXT);
INSERT INTO events (id, title, start, "end", startTimezone, star, reminders) VALUES ('meeting', '周会',
  '2025-06-20T14:00:00.000Z', '2025-06-20T15:00:00.000Z', 'America/New_York', 1,
  '[{"trigger":{"type":0,"offset":900000000},"action":0}]');
INSERT INTO events (id, categoryId, title, start, "end", allDay) VALUES ('trip', 'lake', '露营',
  '2025-06-28T00:00:00.000', '2025-06-29T00:00:00.000', 1);
