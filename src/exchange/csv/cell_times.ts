import { plainCsvDate } from '../../base/csv/csv_date.ts';
import { DateTime } from '../../base/time/date_time.ts';

interface ClockTime {
  readonly hour: number;
  readonly minute: number;
}

/** What cells say of days and of the clock, of each the first and the last: "14:00-15:40". */
export interface CellTimes {
  readonly days: readonly DateTime[];
  readonly times: readonly ClockTime[];
}

/** How the dates of a table are meant. */
export interface DateHabits {
  /** The year of dates that name none. */
  readonly year: number;
  /** Whether the day stands first, so that 5/1/2027 is in January. */
  readonly isDayFirst: boolean;
}

type Groups = Readonly<Record<string, string | undefined>>;

const yearLast = /(?<!\d)(?<month>\d{1,2})[-/.](?<day>\d{1,2})[-/.](?<year>\d{4})(?!\d)/;
const dates = [
  /(?<!\d)(?<year>\d{4})[-/.年](?<month>\d{1,2})[-/.月](?<day>\d{1,2})(?!\d)日?/,
  /(?<!\d)(?<year>(?:19|20)\d\d)(?<month>\d\d)(?<day>\d\d)(?!\d)/,
  yearLast,
  /(?<month>\d{1,2})月(?<day>\d{1,2})[日号]/,
];
const clock =
  /(?<part>凌晨|早上|上午|中午|下午|傍晚|晚上)?\s*(?<!\d)(?<hour>\d{1,2})(?:[:：](?<minute>\d\d)(?:[:：]\d\d)?(?:\.\d+)?|[点时](?:(?<later>\d{1,2})分?|(?<half>半))?|(?=\s*[ap]\.?m))\s*(?<marker>[ap])?/gi;

/** 2027/1/5 9:30, 2027年1月5日 下午3点, 20270105, 1/5/2027 2:00 PM. */
export function readCellTimes(text: string, { year, isDayFirst }: DateHabits): CellTimes {
  const plain = plainCsvDate(text.trim());
  const pattern = dates.find(date => date.test(plain)) ?? yearLast;
  const found = [...plain.matchAll(new RegExp(pattern, 'g'))].map(
    ({ groups = {} }): Groups =>
      pattern === yearLast && isDayFirst ? { ...groups, month: groups.day, day: groups.month } : groups,
  );
  return {
    days: found.flatMap(date => realDay(Number(date.year ?? year), Number(date.month), Number(date.day))),
    times: [...plain.replace(new RegExp(pattern, 'g'), ' ').matchAll(clock)].flatMap(({ groups = {} }) =>
      timeOf(groups),
    ),
  };
}

/** Whether a date begins with its day: where a month comes first, none is the thirteenth. */
export function hasDayFirst(cells: readonly string[]): boolean {
  return cells.some(cell => Number(yearLast.exec(cell)?.groups?.month) > 12);
}

function realDay(year: number, month: number, day: number): readonly DateTime[] {
  const date = DateTime.wall(year, month, day);
  return date.month === month && date.day === day ? [date] : [];
}

function timeOf({ part = '', hour, minute, later, half, marker = '' }: Groups): readonly ClockTime[] {
  const read = Number(hour);
  const isAfternoon = /[下傍晚]/.test(part) || /p/i.test(marker) || (part === '中午' && read < 3);
  const isMorning = part === '凌晨' || /a/i.test(marker);
  const time = {
    hour: isAfternoon && read < 12 ? read + 12 : isMorning && read === 12 ? 0 : read,
    minute: half ? 30 : Number(minute ?? later ?? 0),
  };
  // 24:00 is the end of a day.
  return time.hour <= 24 && time.minute < 60 ? [time] : [];
}
