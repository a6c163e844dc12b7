PRAGMA user_version = 4;
CREATE TABLE record_categories (id INTEGER PRIMARY KEY, name TEXT, is_star INTEGER, color_value INTEGER);
INSERT INTO record_categories VALUES (5, '早睡', 1, 4294198070), (6, '身高', 0, 0);
