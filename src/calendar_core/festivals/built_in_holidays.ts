/*
 * Turns the rows of the bundled JSON list into HolidayItem objects, naming the values by their
 * position.
 */
import list from '../../../assets/holiday.json';
import type { SqlRow, SqlValue } from '../../platform/sqlite.ts';
import { HolidayItem } from './holiday_item.ts';

/**
 * The order must match that of the values in a row; a value lacking at the end becomes null.
 */
const columns = 'id holiday_type name short_name year month day lunar priority enable'.split(' ');

/** The holidays with which each user begins. */
export function builtInHolidays(): readonly HolidayItem[] {
  if (!Array.isArray(list)) return [];
  return list.map((row: readonly SqlValue[]) => {
    const fields: SqlRow = Object.fromEntries(columns.map((name, index) => [name, row[index] ?? null]));
    return HolidayItem.fromRow(fields);
  });
}
