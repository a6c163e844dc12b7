import type { DatabaseSchema, SqlRunner } from '../../platform/sqlite.ts';
import type { EventRow } from '../model/calendar_event.ts';
import { migrateToWallTimes } from './migrate_to_wall_times.ts';

type Column = keyof EventRow;

const columns: Readonly<Record<Column, string>> = {
  id: 'TEXT PRIMARY KEY',
  categoryId: 'TEXT',
  remoteId: 'TEXT',
  icsUid: 'TEXT',
  etag: 'TEXT',
  googleSyncedRecurrenceFingerprint: 'TEXT',
  title: 'TEXT',
  description: 'TEXT',
  location: 'TEXT',
  start: 'TEXT',
  startTimezone: 'TEXT',
  startTimezoneDefinition: 'TEXT',
  endTimezoneDefinition: 'TEXT',
  end: 'TEXT',
  endTimezone: 'TEXT',
  allDay: 'INTEGER',
  recurrence: 'TEXT',
  reminders: 'TEXT',
  hasLocalReminderOverride: 'INTEGER DEFAULT 0',
  exDates: 'TEXT',
  color: 'TEXT',
  star: 'INTEGER DEFAULT 0',
  specialData: 'TEXT',
  syncStatus: 'INTEGER',
  needsCloudSync: 'INTEGER NOT NULL DEFAULT 0',
  syncRetryCount: 'INTEGER',
  lastSyncAttempt: 'TEXT',
  syncError: 'TEXT',
  createdAt: 'TEXT',
  updatedAt: 'TEXT',
  deletedAt: 'TEXT',
  recurrenceId: 'TEXT',
  recurrenceIdDate: 'TEXT',
};

export const eventColumns = Object.keys(columns) as Column[];

export const eventSchema: DatabaseSchema = {
  version: 7,
  async upgrade(runner, from) {
    if (from === 0) return createTable(runner);
    const addColumns = async (version: number, ...names: readonly Column[]) => {
      if (from >= version) return;
      for (const name of names)
        await runner.execute(`ALTER TABLE events ADD COLUMN ${name} ${columns[name]}`);
    };
    await addColumns(6, 'needsCloudSync');
    await addColumns(5, 'startTimezoneDefinition', 'endTimezoneDefinition');
    if (from < 2) await migrateToWallTimes(runner);
    await addColumns(3, 'hasLocalReminderOverride');
    await addColumns(4, 'googleSyncedRecurrenceFingerprint');
    await addColumns(7, 'recurrenceId', 'recurrenceIdDate');
  },
};

async function createTable(runner: SqlRunner): Promise<void> {
  const definitions = Object.entries(columns).map(([name, type]) => `"${name}" ${type}`);
  await runner.execute(`CREATE TABLE events (${definitions.join(', ')})`);
}
