import type { JsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';

/** The version of all that is stored here. A later one may write what this one would lose. */
export const cycleSchemaVersion = 1;

export const mostNoteCharacters = 2000;

/** Reads a stored day, which is the same one in every zone. */
export function parseCycleDate(value: unknown): DateTime {
  const match = /^(\d{4})-(\d{2})-(\d{2})$/.exec(String(value ?? ''));
  if (!match) throw new RefusedChangeError('日期格式无效');
  const [year = 0, month = 0, day = 0] = match.slice(1).map(Number);
  const date = DateTime.wall(year, month, day);
  // A day such as 30 February has become another one.
  if (year < 1900 || date.month !== month || date.day !== day) throw new RefusedChangeError('日期无效');
  return date;
}

export function isIntegerWithin(value: unknown, least: number, most: number): value is number {
  return typeof value === 'number' && Number.isInteger(value) && value >= least && value <= most;
}

export function checkCycleNotes(notes: string): void {
  // Most notes are short, and counting characters takes longer than reading the rest.
  const isLong = notes.length > mostNoteCharacters && [...notes].length > mostNoteCharacters;
  if (isLong) throw new RefusedChangeError('备注最多 2000 字');
}

/** The fields with which each stored object begins. */
export function cycleIdentity(type: 'settings' | 'period' | 'day', uuid: string): JsonObject {
  return { schema_version: cycleSchemaVersion, entity_type: type, uuid };
}

/** What the user is told of a change that failed. */
export function cycleErrorMessage(error: unknown): string {
  return error instanceof RefusedChangeError ? error.message : '操作未完成，请稍后重试。';
}
