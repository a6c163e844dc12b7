import type { DatabaseSchema } from '../../platform/sqlite.ts';
import { addMissingColumns, type Columns, createTable } from '../../storage/table_schema.ts';
import { migrateToWallTimes } from './migrate_to_wall_times.ts';

/** What events and todos have in common, in the order that their files have. */
export const itemColumns = {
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
} as const;

/** Of a file with one table of items. What older versions have left gets the columns that it lacks. */
export function itemSchema(table: string, columns: Columns, version: number): DatabaseSchema {
  return {
    version,
    async upgrade(runner, from) {
      if (from === 0) return createTable(runner, table, columns);
      await addMissingColumns(runner, table, columns);
      if (from < 2) await migrateToWallTimes(runner, table);
    },
  };
}
