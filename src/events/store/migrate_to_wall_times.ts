/*
 * Rewrites the time texts of one table's timed rows from instants to wall times. The rows are read
 * first, each becomes at most one UPDATE, and the statements then run as one batch. Null stands
 * for "leave this column alone" throughout.
 */
import { DateTime } from '../../base/time/date_time.ts';
import { wallTimeInZone } from '../../calendar_core/time/zone_conversion.ts';
import type { SqlRow, SqlRunner, SqlValue, Statement } from '../../platform/sqlite.ts';

/**
 * Turns stored times into what the clocks of the item's own zone show; the first version stored instants. Texts that
 * cannot be read stay as they are.
 */
export async function migrateToWallTimes(runner: SqlRunner, table: string): Promise<void> {
  // `IS NOT 1` also selects rows whose `allDay` is NULL, which `<> 1` would skip.
  const rows = await runner.query(`SELECT * FROM ${table} WHERE allDay IS NOT 1`);
  await runner.batch(rows.flatMap(row => updateOf(table, row) ?? []));
}

function updateOf(table: string, row: SqlRow): Statement | null {
  const startZone = textOf(row.startTimezone);
  const endZone = textOf(row.endTimezone) || startZone;
  // For New York, an instant of 14:00 UTC on 20 June 2025 becomes 10:00. A column that the table
  // lacks reads as undefined and ends up null, so the filter keeps it out of the SQL.
  const changes = Object.entries({
    start: toWallTime(row.start, startZone),
    end: toWallTime(row.end, endZone),
    // Only todos have this column.
    repeatOffsetDate: toWallTime(row.repeatOffsetDate, startZone),
    exDates: startZone ? convertExDates(row.exDates, startZone) : null,
  }).filter(([, value]) => value !== null);
  if (changes.length === 0) return null;
  return {
    sql: `UPDATE ${table} SET ${changes.map(([name]) => `"${name}" = ?`)} WHERE id = ?`,
    values: [...changes.map(([, value]) => value), row.id ?? null],
  };
}

function toWallTime(value: unknown, zone: string): string | null {
  const time = DateTime.parse(textOf(value));
  return time && zone ? wallTimeInZone(time, zone).toIso() : null;
}

/**
 * Dates that cannot be read drop out of the list, while a text that is not a JSON array leaves the
 * whole column unchanged.
 */
function convertExDates(value: SqlValue | undefined, zone: string): string | null {
  try {
    const dates: unknown = JSON.parse(textOf(value));
    return Array.isArray(dates) ? JSON.stringify(dates.flatMap(date => toWallTime(date, zone) ?? [])) : null;
  } catch {
    return null;
  }
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value : '';
}
