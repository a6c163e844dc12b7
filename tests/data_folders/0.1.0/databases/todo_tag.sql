PRAGMA user_version = 3;
CREATE TABLE todo_tags ("id" TEXT PRIMARY KEY, "cloudId" TEXT, "remoteId" TEXT, "name" TEXT NOT NULL, "color" INTEGER, "sortOrder" INTEGER, "isSystem" INTEGER DEFAULT 0, "lastUsedAt" TEXT, "createdAt" TEXT, "updatedAt" TEXT, "deletedAt" TEXT, "syncStatus" INTEGER DEFAULT 0, "syncRetryCount" INTEGER DEFAULT 0, "lastSyncAttempt" TEXT, "syncError" TEXT);
CREATE INDEX idx_todo_tags_remoteId ON todo_tags (remoteId);
CREATE TABLE todo_tag_meta ("key" TEXT PRIMARY KEY, "value" INTEGER NOT NULL);
INSERT INTO todo_tags VALUES ('default_tag_work', '', '', '工作', 4280391411, 0, 1, NULL, '2025-06-18T08:50:00.000', '2025-06-18T08:50:00.000', NULL, 0, 0, NULL, NULL);
INSERT INTO todo_tags VALUES ('default_tag_personal', '', '', '个人', 4288423856, 1, 1, NULL, '2025-06-18T08:50:00.000', '2025-06-18T08:50:00.000', NULL, 0, 0, NULL, NULL);
INSERT INTO todo_tags VALUES ('default_tag_family', '', '', '家庭', 4294947584, 2, 1, NULL, '2025-06-18T08:50:00.000', '2025-06-18T08:50:00.000', NULL, 0, 0, NULL, NULL);
INSERT INTO todo_tags VALUES ('urgent', '', '', '加急', 4292352864, 3, 0, '2025-06-18T00:50:00.000Z', '2025-06-18T08:50:00.000', '2025-06-18T08:50:00.000', NULL, 0, 0, NULL, NULL);
INSERT INTO todo_tag_meta VALUES ('defaults_initialized', 1);
