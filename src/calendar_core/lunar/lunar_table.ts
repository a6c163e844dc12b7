import tableText from '../../../assets/lunar_table.txt?raw';
import { textLines } from '../../base/text/text_lines.ts';

/** A line of what scripts/generate_lunar_table.mjs writes. */
interface LunarTableRow {
  /** The first day of the lunar year, such as "2025-01-29". */
  readonly firstDay: string;
  /** The month that a leap month follows, 0 for none. */
  readonly leapMonth: number;
  /** The length of each month: 1 for 30 days and 0 for 29. */
  readonly monthLengths: string;
  /** The solar terms of the solar year: minutes since the one before, three digits of base 36 each. */
  readonly termSteps: string;
}

/**
 * The table has a year more at each end than the calendar offers, for the neighbouring days of its first and last
 * month.
 */
export const firstTableYear = 1899;
const lines = textLines(tableText);

export function lunarTableRow(year: number): LunarTableRow | null {
  const line = lines[year - firstTableYear];
  if (line === undefined) return null;
  const [firstDay = '', leapMonth, monthLengths = '', termSteps = ''] = line.split(' ');
  return { firstDay, leapMonth: Number(leapMonth), monthLengths, termSteps };
}
