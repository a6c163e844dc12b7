import { parseClockMinutes } from '../../base/time/clock_time.ts';
import type { Timetable } from '../data/timetable.ts';
import type { Rows } from './timetable_sections.ts';

/** Joins the texts that are not empty. */
export function joined(texts: readonly (string | false | null)[], separator: string): string {
  return texts.filter(text => text).join(separator);
}

/** The time from the beginning of one period to the end of another: "08:00—09:35". Empty without times. */
export function timesOfPeriods({ periods }: Timetable, start: number, end = start): string {
  const from = periods.find(({ index }) => index === start)?.start ?? '';
  const to = periods.find(({ index }) => index === end)?.end ?? '';
  return [from, to].every(time => parseClockMinutes(time) !== null) ? `${from}—${to}` : '';
}

/** A table with its header. When it has no rows, the note says so. */
export function tableOrNote(header: readonly string[], rows: Rows, note: string): Rows {
  return [header, ...(rows.length > 0 ? rows : [header.map((_, at) => (at === 0 ? note : ''))])];
}
