PRAGMA user_version = 1;
CREATE TABLE accounts (id TEXT PRIMARY KEY, type TEXT, displayName TEXT, url TEXT, username TEXT, password TEXT,
  token TEXT, refreshToken TEXT, tokenExpiredAt TEXT, calendars TEXT);
INSERT INTO accounts (id, type, displayName, calendars) VALUES ('default_account', 'CalendarAccountType.local', '我的日历',
  '[{"id":"lake","name":"湖边","accountId":"default_account","isEnabled":1,"color":4278221567},
    {"id":"default_category_birthday","name":"寿星","accountId":"default_account","isEnabled":0}]');
INSERT INTO accounts (id, type, displayName, username, password, calendars) VALUES ('nas', 'CalendarAccountType.caldav',
  '服务器', 'lin', 'open sesame', '[{"id":"team","name":"团队","accountId":"nas","isEnabled":1}]');
