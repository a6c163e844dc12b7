/*
 * Runs the event database against real SQLite files: upgrades from older tables, damaged rows, a
 * foreign lock, a lost connection, repaired ends and reading by days. Each test has its own
 * device, made before and disposed after it. Tests put a file into some state, call `load`,
 * `loadDays` or `write`, and compare the events or, where events would hide the detail, the raw
 * rows.
 */
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startTestHost } from '../../../host/testing/test_host.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { durationOf } from '../../base/time/duration.ts';
import { ZoneRules } from '../../base/time/zone_rules.ts';
import { generateSeries } from '../../calendar_core/recurrence/fixtures/generated_series.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import type { Database, SqlRow } from '../../platform/sqlite.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { EventItemSource } from '../range/event_item_source.ts';
import { createAgenda } from '../range/fixtures/create_agenda.ts';
import { EventDatabase } from './event_database.ts';

let device: TestDevice;

beforeEach(async () => {
  device = await createTestDevice();
});
afterEach(() => device.dispose());

/**
 * Versions 1 and 2 share this layout, as `addedColumns` begins with 3. `end` is quoted because it
 * is a keyword of SQL.
 */
const firstColumns = `id TEXT PRIMARY KEY, categoryId TEXT, remoteId TEXT, icsUid TEXT, etag TEXT, title TEXT,
  description TEXT, location TEXT, start TEXT, startTimezone TEXT, "end" TEXT, endTimezone TEXT, allDay INTEGER,
  recurrence TEXT, reminders TEXT, exDates TEXT, color TEXT, star INTEGER DEFAULT 0, specialData TEXT,
  syncStatus INTEGER, syncRetryCount INTEGER, lastSyncAttempt TEXT, syncError TEXT, createdAt TEXT, updatedAt TEXT,
  deletedAt TEXT`;

/** The columns that each later version added. */
const addedColumns = [
  [3, 'hasLocalReminderOverride INTEGER DEFAULT 0'],
  [4, 'googleSyncedRecurrenceFingerprint TEXT'],
  [5, 'startTimezoneDefinition TEXT, endTimezoneDefinition TEXT'],
  [6, 'needsCloudSync INTEGER NOT NULL DEFAULT 0'],
  [7, 'recurrenceId TEXT, recurrenceIdDate TEXT'],
] as const;

/** Writes the file as an older version of the app has left it. */
async function writeOldFile(version: number, rows: readonly SqlRow[]): Promise<void> {
  // Columns add up: version 5 takes the entries of 3, 4 and 5, versions 1 and 2 take none.
  const added = addedColumns.filter(([since]) => since <= version).map(([, columns]) => columns);
  const database = await device.databases.open('events.db', {
    version,
    async upgrade(runner) {
      // An array put into a template becomes text with commas between its entries, which is the
      // form a column list needs.
      await runner.execute(`CREATE TABLE events (${[firstColumns, ...added]})`);
    },
  });
  await insert(database, rows);
  // Closed here so that the database under test opens the file itself and meets the old version.
  await database.close();
}

async function insert(database: Database, rows: readonly SqlRow[]) {
  for (const row of rows) {
    // Values are bound in the order of the keys, so names and placeholders must come from the same
    // object. Columns that a row leaves out get their default or NULL.
    const names = Object.keys(row).map(name => `"${name}"`);
    await database.execute(
      `INSERT INTO events (${names}) VALUES (${names.map(() => '?')})`,
      Object.values(row),
    );
  }
}

/**
 * Names only columns that the first layout has, so the row fits a file of any version.
 */
const stored = {
  id: 'meeting',
  title: '周会',
  start: '2024-03-01T10:00:00.000',
  end: '2024-03-01T11:00:00.000',
  startTimezone: 'America/New_York',
  color: '4280391411',
  star: 1,
  reminders: '[{"trigger":{"type":0,"offset":900000000},"action":0}]',
  syncStatus: 2,
};

test.each([2, 3, 4, 5, 6, 7])('a file of version %i is taken over whole', async version => {
  await writeOldFile(version, [stored]);
  const database = new EventDatabase(device.databases);
  const [event] = await database.load();
  expect(event?.toDbMap()).toEqual(CalendarEvent.fromJson(stored).toDbMap());

  // Fills one column of each version from 3 to 7, and `unknownCloudFields`, for which no old
  // layout here has a column. Writing fails if the upgrade has left one out.
  const changed = event?.copyWith({
    recurrenceIdDate: DateTime.wall(2024, 3, 1),
    startTimezoneDefinition: 'BEGIN:VTIMEZONE',
    googleSyncedRecurrenceFingerprint: 'f',
    hasLocalReminderOverride: true,
    needsCloudSync: true,
    unknownCloudFields: { later: 1 },
  });
  await database.write(changed ? [changed] : [], []);
  expect((await database.load())[0]?.toDbMap()).toEqual(changed?.toDbMap());
});

test('the instants of the first version become what the clocks of each event show', async () => {
  // The device is eight hours ahead of UTC and New York five behind on this date, so 15:00 UTC is
  // 23:00 on the device and 10:00 there. `utc` and `wall` thus name the same instants.
  device.timeZone.set(ZoneRules.fixed('Asia/Shanghai', durationOf({ hours: 8 })));
  const utc = { start: '2024-03-01T15:00:00.000Z', end: '2024-03-01T16:00:00.000Z' };
  const wall = { start: '2024-03-01T23:00:00.000', end: '2024-03-02T00:00:00.000' };
  // In `zone` all times move to New York and the unreadable excluded day drops out. `end zone`
  // converts its end alone: midnight on the device becomes 11:00. The rest keep their text, for
  // want of a zone, as whole days that must not shift, or because nothing can be parsed.
  await writeOldFile(1, [
    { id: 'zone', ...utc, startTimezone: 'America/New_York', exDates: '["2024-03-08T15:00:00.000Z","?"]' },
    { id: 'end zone', ...wall, endTimezone: 'America/New_York', exDates: '["2024-03-08T15:00:00.000"]' },
    { id: 'no zone', ...wall },
    { id: 'all day', ...wall, startTimezone: 'America/New_York', allDay: 1 },
    { id: 'damaged', start: '?', startTimezone: 'America/New_York', exDates: '[' },
  ]);
  await new EventDatabase(device.databases).load();
  const database = await device.openFile('events.db');
  expect(await database.query('SELECT id, start, "end", exDates FROM events')).toEqual([
    {
      id: 'zone',
      start: '2024-03-01T10:00:00.000',
      end: '2024-03-01T11:00:00.000',
      exDates: '["2024-03-08T10:00:00.000"]',
    },
    {
      id: 'end zone',
      start: wall.start,
      end: '2024-03-01T11:00:00.000',
      exDates: '["2024-03-08T15:00:00.000"]',
    },
    { id: 'no zone', ...wall, exDates: null },
    { id: 'all day', ...wall, exDates: null },
    { id: 'damaged', start: '?', end: null, exDates: '[' },
  ]);
});

test('a row that cannot be read stays in place and costs no other', async () => {
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  const database = new EventDatabase(device.databases);
  // The first load creates the table that the raw rows go into.
  await database.load();
  const file = await device.openFile('events.db');
  await insert(file, [{ id: 'damaged', title: '秘密', start: '2025-03-?' }, stored]);
  expect((await database.load()).map(({ id }) => id)).toEqual(['meeting']);
  // The message carries the id alone; the title of a damaged row must not get into the log.
  expect(logged.mock.calls).toEqual([['[events.db] row damaged cannot be read']]);
  expect(await file.query('SELECT title FROM events WHERE id = ?', ['damaged'])).toEqual([{ title: '秘密' }]);
  logged.mockRestore();
});

test('what has been read does not wait for another program that holds the file', async () => {
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  const database = new EventDatabase(device.databases);
  await database.write([new CalendarEvent({ id: 'meeting' })], []);
  const other = new Sqlite(join(device.dataFolder, 'events.db'));
  // Takes the write lock. Reading stays possible, but anything that `load` wanted to write would
  // have to wait.
  other.exec('BEGIN IMMEDIATE');
  expect(await database.load()).toHaveLength(1);
  // Closing rolls back the open transaction and frees the lock.
  other.close();
  // An attempt that is given up would be logged.
  expect(logged).not.toHaveBeenCalled();
  logged.mockRestore();
});

test('a connection that breaks off costs no change', async () => {
  await using host = await startTestHost();
  const window = await host.openWindow();
  const database = new EventDatabase(window.databases);
  await database.load();
  const events = Array.from({ length: 700 }, (_, number) => new CalendarEvent({ id: `event-${number}` }));
  const written = database.write(events, []);
  // Gives the write time to begin before the connection is cut. How far it has come by then
  // varies, and the result must be the same.
  await new Promise(resolve => setTimeout(resolve, 10));
  window.disconnect();
  await written;
  expect(await database.load()).toHaveLength(700);
});

test('an end before its start is mended once, in the file too', async () => {
  const database = new EventDatabase(device.databases);
  const start = DateTime.wall(2025, 6, 20, 10);
  await database.write([new CalendarEvent({ id: 'night', start, end: start.with({ hour: 9 }) })], []);
  // Set up after the first write, so that it counts only what `load` stores. The first run moves
  // the end from 09:00 on 20 June to 09:00 on 21 June; the second finds it in order.
  const write = vi.spyOn(database, 'write');
  for (let run = 0; run < 2; run++) {
    const [event] = await database.load();
    expect(event?.end).toEqual(DateTime.wall(2025, 6, 21, 9));
  }
  expect(write).toHaveBeenCalledTimes(1);
});

test('what is read ahead shows on its days all that everything shows there, and is not read again', async () => {
  const series = Array.from({ length: 300 }, (_, seed) => {
    const { item } = generateSeries(seed);
    // Ends move by 0, 25, 50 or 75 days, so that occurrences which began long before the days
    // asked for still reach into them.
    return new CalendarEvent({ ...item, id: `series ${seed}`, end: item.end?.addDays((seed % 4) * 25) });
  });
  const single = series.map((event, seed) => {
    // Days beyond the month run on: seed 31 starts on 1 February, seed 299 on 27 October.
    const start = DateTime.wall(2011, 1, 1 + seed, seed % 24);
    return event.copyWith({ id: `event ${seed}`, recurrence: null, start, end: start.addDays(seed % 9) });
  });
  // The stored start is in 2030, yet milestones count from 2001 and may fall into 2011.
  const anniversary = new CalendarEvent({
    id: 'wedding',
    allDay: true,
    start: DateTime.wall(2030, 3, 20),
    specialData: new SpecialDateData({ type: 'anniversary', originYear: 2001 }),
  });
  // 2011 has no 29 February. Whatever the rule shows instead, both ways of reading must agree on
  // it.
  const leapDay = new CalendarEvent({
    id: 'leap day',
    allDay: true,
    start: DateTime.wall(2008, 2, 29),
    recurrence: new RecurrenceRule({ frequency: 'yearly' }),
  });
  const lastDays = leapDay.copyWith({
    id: 'last day of each month',
    start: DateTime.wall(2008, 1, 31),
    end: DateTime.wall(2008, 1, 31),
    recurrence: new RecurrenceRule({ frequency: 'monthly' }),
  });
  // A year of five digits sorts before 2011 when compared as text.
  const endless = lastDays.copyWith({
    id: 'ends after the year 9999',
    recurrence: new RecurrenceRule({ frequency: 'daily', until: DateTime.wall(10_000, 1, 1) }),
  });
  const database = new EventDatabase(device.databases);
  const older = anniversary.copyWith({ id: 'older', categoryId: 'default_category_anniversary' });
  await database.write([...series, ...single, anniversary, older, leapDay, lastDays, endless], []);
  const file = await device.openFile('events.db');
  // Leaves only the category to tell that this row is an anniversary.
  await file.execute("UPDATE events SET specialData = NULL WHERE id = 'older'");

  const shown = (events: readonly CalendarEvent[], firstDay: DateTime, lastDay: DateTime) => {
    const { agenda } = createAgenda([], device.clock);
    agenda.addSource(new EventItemSource({ events }));
    return agenda.viewEntriesOfRange(firstDay, lastDay).map(({ id }) => id);
  };
  // Read through a separate instance, so that the one under test has not loaded everything yet.
  const all = await new EventDatabase(device.databases).load();
  const ahead: CalendarEvent[] = [];
  // Day 0 of the next month is the last day of this one: 3 gives 1 to 31 March.
  const monthOf = (month: number) => [DateTime.wall(2011, month), DateTime.wall(2011, month + 1, 0)] as const;
  const oneDay = [DateTime.wall(2011, 2, 28), DateTime.wall(2011, 2, 28)] as const;
  const lastWeek = [DateTime.wall(2011, 2, 22), DateTime.wall(2011, 2, 28)] as const;
  // The second range contains the first, March and April follow on, and January leaves a gap from
  // 1 to 21 February.
  for (const days of [oneDay, lastWeek, monthOf(3), monthOf(4), monthOf(1)]) {
    const more = (await database.loadDays(...days)) ?? [];
    expect(more.filter(({ id }) => ahead.some(event => event.id === id))).toEqual([]);
    const ids = more.map(({ id }) => id);
    // What is read ahead keeps the order of the whole load.
    expect(ids).toEqual(all.map(({ id }) => id).filter(id => ids.includes(id)));
    ahead.push(...more);
    expect(shown(ahead, ...days)).toEqual(shown(all, ...days));
    expect(await database.loadDays(...days)).toBeNull();
  }
  // Reading everything at once would pass the checks above. Of the 605 events at most 453 may have
  // been read.
  expect(ahead.length).toBeLessThan(all.length * 0.75);

  const loaded = new Set(await database.load());
  // A set compares by identity: the whole load must give back the same objects that were read
  // ahead.
  expect(ahead.filter(event => !loaded.has(event))).toEqual([]);
  expect(await database.loadDays(DateTime.wall(2020), DateTime.wall(2021))).toBeNull();
});
