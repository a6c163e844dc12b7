PRAGMA user_version = 2;
CREATE TABLE note_group_entities (stable_key TEXT PRIMARY KEY, remote_id TEXT NOT NULL DEFAULT '',
  server_revision INTEGER NOT NULL DEFAULT 0, is_deleted INTEGER NOT NULL DEFAULT 0, data TEXT NOT NULL,
  dirty_fields TEXT NOT NULL DEFAULT '[]');
INSERT INTO note_group_entities (stable_key, data) VALUES ('group:6a1fcecd-0dac-4b4c-aff1-04e7e9ec34b4',
  '{"schema_version":1,"entity_type":"group","uuid":"6a1fcecd-0dac-4b4c-aff1-04e7e9ec34b4","name":"菜谱"}');
