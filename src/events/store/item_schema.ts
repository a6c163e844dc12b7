import type { DatabaseSchema } from '../../platform/sqlite.ts';
import { type Columns, fileSchema } from '../../storage/table_schema.ts';
import { migrateToWallTimes } from './migrate_to_wall_times.ts';

/** The columns that events and todos share, in the order that their files have. */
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

/** The schema of a file with one table of items. */
export function itemSchema(table: string, columns: Columns, version: number): DatabaseSchema {
  return fileSchema({
    version,
    tables: { [table]: { columns } },
    steps: { 2: runner => migrateToWallTimes(runner, table) },
  });
}
