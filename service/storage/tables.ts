// The tables of both databases, SQLite and PostgreSQL. Times are milliseconds since 1970, clocks and `update_time`
// seconds. What belongs to a user goes with the user.
export const tables: readonly string[] = [
  `CREATE TABLE IF NOT EXISTS users (
    id BIGINT PRIMARY KEY,
    email TEXT UNIQUE,
    phone TEXT UNIQUE,
    weixin TEXT UNIQUE,
    password TEXT,
    nick_name TEXT NOT NULL,
    settings TEXT NOT NULL,
    created BIGINT NOT NULL,
    login_time BIGINT NOT NULL,
    login_count BIGINT NOT NULL,
    last_row_id BIGINT NOT NULL DEFAULT 0
  )`,
  // Users who were deleted, by nothing but their numbers: what other devices still have of them is not to come back.
  'CREATE TABLE IF NOT EXISTS deleted_users (id BIGINT PRIMARY KEY)',
  `CREATE TABLE IF NOT EXISTS sessions (
    id TEXT PRIMARY KEY,
    user_id BIGINT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    token TEXT NOT NULL UNIQUE,
    token_time BIGINT NOT NULL,
    former_token TEXT UNIQUE,
    former_end BIGINT,
    device TEXT NOT NULL,
    seen TEXT NOT NULL DEFAULT '{}',
    last_use BIGINT NOT NULL
  )`,
  'CREATE INDEX IF NOT EXISTS sessions_by_user ON sessions (user_id)',
  'CREATE INDEX IF NOT EXISTS sessions_by_use ON sessions (last_use)',
  `CREATE TABLE IF NOT EXISTS clocks (
    user_id BIGINT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    kind BIGINT NOT NULL,
    clock BIGINT NOT NULL,
    PRIMARY KEY (user_id, kind)
  )`,
  `CREATE TABLE IF NOT EXISTS rows (
    user_id BIGINT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    id BIGINT NOT NULL,
    kind BIGINT NOT NULL,
    client_id TEXT NOT NULL,
    user_data TEXT NOT NULL,
    data TEXT NOT NULL,
    is_delete BIGINT NOT NULL,
    update_time BIGINT NOT NULL,
    created_hash TEXT,
    link TEXT,
    PRIMARY KEY (user_id, id)
  )`,
  'CREATE INDEX IF NOT EXISTS rows_by_time ON rows (user_id, kind, update_time, id)',
  'CREATE INDEX IF NOT EXISTS rows_by_client_id ON rows (user_id, kind, client_id)',
  'CREATE INDEX IF NOT EXISTS rows_by_link ON rows (user_id, kind, link)',
  // One row, which is replaced each time that the database is opened.
  'CREATE TABLE IF NOT EXISTS lives (id TEXT PRIMARY KEY)',
  // Where the clocks of a user stood at the first request after the database was opened. From there on, another copy of
  // this database may have gone another way.
  `CREATE TABLE IF NOT EXISTS eras (
    user_id BIGINT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    began BIGINT NOT NULL,
    life TEXT NOT NULL,
    clocks TEXT NOT NULL,
    PRIMARY KEY (user_id, began)
  )`,
  // Rows that a device has brought back: they are as the account had them at that clock of that era, and newer ones hold.
  `CREATE TABLE IF NOT EXISTS returned_rows (
    user_id BIGINT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    id BIGINT NOT NULL,
    update_time BIGINT NOT NULL,
    era BIGINT NOT NULL,
    clock BIGINT NOT NULL,
    PRIMARY KEY (user_id, id)
  )`,
  // How far devices have brought back what they had seen of lost eras: whoever has seen all that is here has seen that, too.
  `CREATE TABLE IF NOT EXISTS returned_eras (
    user_id BIGINT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    kind BIGINT NOT NULL,
    era BIGINT NOT NULL,
    clock BIGINT NOT NULL,
    PRIMARY KEY (user_id, kind, era)
  )`,
  // What rows said before they were changed, where a device may have seen them go on in another way: from then on both
  // are merged. Era 0 stands for what this database itself had at that clock.
  `CREATE TABLE IF NOT EXISTS former_rows (
    user_id BIGINT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    id BIGINT NOT NULL,
    era BIGINT NOT NULL,
    clock BIGINT NOT NULL,
    data TEXT NOT NULL,
    kept BIGINT NOT NULL,
    PRIMARY KEY (user_id, id, era, clock)
  )`,
  // Each device has a list of its own. `source` is the row that a reminder is about, `seen` how new it was; `done` once
  // somebody was reminded.
  `CREATE TABLE IF NOT EXISTS reminders (
    user_id BIGINT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    device TEXT NOT NULL,
    client_id TEXT NOT NULL,
    trigger_time BIGINT NOT NULL,
    kind BIGINT NOT NULL,
    source BIGINT,
    seen BIGINT NOT NULL,
    content TEXT NOT NULL,
    done BIGINT NOT NULL DEFAULT 0,
    PRIMARY KEY (user_id, device, client_id, trigger_time)
  )`,
  'CREATE INDEX IF NOT EXISTS reminders_by_time ON reminders (trigger_time)',
  'CREATE INDEX IF NOT EXISTS reminders_by_user ON reminders (user_id, trigger_time)',
  // Where phones are reached, each as long as its session lasts.
  `CREATE TABLE IF NOT EXISTS subscriptions (
    session_id TEXT PRIMARY KEY REFERENCES sessions (id) ON DELETE CASCADE,
    endpoint TEXT NOT NULL UNIQUE,
    subscription TEXT NOT NULL,
    is_silent BIGINT NOT NULL,
    since BIGINT NOT NULL
  )`,
  // What phones are to be told. `next_try` is null once the phone has it.
  `CREATE TABLE IF NOT EXISTS pushes (
    session_id TEXT NOT NULL REFERENCES subscriptions (session_id) ON DELETE CASCADE,
    item TEXT NOT NULL,
    trigger_time BIGINT NOT NULL,
    message TEXT NOT NULL,
    next_try BIGINT,
    PRIMARY KEY (session_id, item, trigger_time)
  )`,
  'CREATE INDEX IF NOT EXISTS pushes_by_time ON pushes (next_try)',
  // Phones whose session has ended, until they have heard of it.
  `CREATE TABLE IF NOT EXISTS farewells (
    endpoint TEXT PRIMARY KEY,
    subscription TEXT NOT NULL,
    is_silent BIGINT NOT NULL,
    message TEXT NOT NULL,
    next_try BIGINT NOT NULL,
    ends BIGINT NOT NULL
  )`,
  // `ends` is 0 for what has no end. `is_known` once somebody has asked for it.
  `CREATE TABLE IF NOT EXISTS shares (
    token TEXT PRIMARY KEY,
    user_id BIGINT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    body TEXT NOT NULL,
    created BIGINT NOT NULL,
    ends BIGINT NOT NULL,
    is_known BIGINT NOT NULL DEFAULT 0
  )`,
  'CREATE INDEX IF NOT EXISTS shares_by_user ON shares (user_id)',
  // Codes that were sent, by purpose and address, and by the place that has asked for them. Like the names of what is
  // counted below, they are hashes that nobody can read.
  `CREATE TABLE IF NOT EXISTS codes (
    address TEXT NOT NULL,
    place TEXT NOT NULL,
    code TEXT NOT NULL,
    sent BIGINT NOT NULL,
    PRIMARY KEY (address, place)
  )`,
  'CREATE TABLE IF NOT EXISTS passing (name TEXT PRIMARY KEY, value BIGINT NOT NULL, ends BIGINT NOT NULL)',
  'CREATE INDEX IF NOT EXISTS passing_by_end ON passing (ends)',
  'CREATE TABLE IF NOT EXISTS reports (batch_id TEXT PRIMARY KEY, body TEXT NOT NULL, time BIGINT NOT NULL)',
];
