import { DateTime } from '../../base/time/date_time.ts';
import { wallTimeInZone } from '../../calendar_core/time/zone_conversion.ts';
import type { SqlRow, SqlRunner, SqlValue, Statement } from '../../platform/sqlite.ts';

/**
 * The first version stored instants; since then the times are what the clocks of the event's own zone show. Texts that
 * cannot be read stay as they are.
 */
export async function migrateToWallTimes(runner: SqlRunner): Promise<void> {
  const rows = await runner.query(
    'SELECT id, start, startTimezone, "end", endTimezone, allDay, exDates FROM events WHERE allDay IS NOT 1',
  );
  await runner.batch(rows.flatMap(row => updateOf(row) ?? []));
}

function updateOf(row: SqlRow): Statement | null {
  const startZone = textOf(row.startTimezone);
  const endZone = textOf(row.endTimezone) || startZone;
  const start = toWallTime(row.start, startZone);
  const end = toWallTime(row.end, endZone);
  const exDates = startZone ? convertExDates(row.exDates, startZone) : null;
  if (start === null && end === null && exDates === null) return null;
  return {
    sql: `UPDATE events SET start = ifnull(?, start), "end" = ifnull(?, "end"), exDates = ifnull(?, exDates)
      WHERE id = ?`,
    values: [start, end, exDates, row.id ?? null],
  };
}

function toWallTime(value: unknown, zone: string): string | null {
  const time = DateTime.parse(textOf(value));
  return time && zone ? wallTimeInZone(time, zone).toIso() : null;
}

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
