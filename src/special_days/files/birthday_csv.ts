import { csvTextField, readCsvText } from '../../base/csv/csv_field.ts';
import { decodeGbk, decodeUtf8 } from '../../base/csv/decode_csv.ts';
import { parseCsv } from '../../base/csv/parse_csv.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import { daysInMonth } from '../../calendar_core/days/calendar_dates.ts';
import type { PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { specialDayFieldsOf } from '../form/special_day_fields.ts';

// A line of a file is 张三,1987-12-25,公历. Other programs read these files line by line: no header, no mark at the
// beginning, nothing that would need quotes, and no sign for leap months.

export interface BirthdayCsvRow extends PickedDate {
  readonly name: string;
}

export interface BirthdayCsvParseResult {
  readonly rows: readonly BirthdayCsvRow[];
  /** How many lines say no birthday. */
  readonly invalidCount: number;
  readonly gbkCount: number;
}

export interface BirthdayCsvExport {
  readonly content: string;
  readonly birthdayCount: number;
  readonly exportedCount: number;
  /** Titles of birthdays that a file cannot hold. */
  readonly skippedNames: readonly string[];
}

const [lineFeed, carriageReturn] = [10, 13];

/** Reads a file. Each line may be UTF-8 or GBK by itself: people put such files together. */
export function parseBirthdayCsv(bytes: Uint8Array): BirthdayCsvParseResult {
  const rows: BirthdayCsvRow[] = [];
  let invalidCount = 0;
  let gbkCount = 0;
  for (const line of linesOf(bytes)) {
    const utf8 = decodeUtf8(line);
    const text = (utf8 ?? decodeGbk(line))?.replace(/^\ufeff/, '');
    if (text === '') continue;
    const row = text === undefined ? null : parseBirthdayCsvLine(text);
    if (!row) {
      invalidCount++;
      continue;
    }
    rows.push(row);
    if (utf8 === null) gbkCount++;
  }
  return { rows, invalidCount, gbkCount };
}

function* linesOf(bytes: Uint8Array): Generator<Uint8Array> {
  for (let start = 0; start < bytes.length; ) {
    const end = bytes.indexOf(lineFeed, start);
    const last = end === -1 ? bytes.length : end;
    yield bytes.subarray(start, end > start && bytes[end - 1] === carriageReturn ? end - 1 : last);
    start = last + 1;
  }
}

export function parseBirthdayCsvLine(line: string): BirthdayCsvRow | null {
  const [cells = []] = parseCsv(line, { lenient: true });
  const [name = '', date = '', calendar = ''] = cells.map(cell => readCsvText(cell).trim());
  if (name === '' || cells.length < 2 || cells.length > 3) return null;
  const isLunar = calendar === '农历' || calendar === '旧历';
  const isLeapMonth = isLunar && date.includes('闰');
  const numbers = numbersOf(date.replace('闰', ''));
  const [year, month, day] = numbers.length === 2 ? [0, ...numbers] : numbers;
  if (numbers.length > 3 || year === undefined || !month || !day) return null;
  const row = { name, year: isWrittenYear(year) ? year : 0, month, day, isLunar, isLeapMonth };
  return isValidBirthdayDate(row) ? row : null;
}

/**
 * The numbers of a date: 1987-12-25, 1987/12/25, 1987年12月25日 and the same without a year. Empty when a part is no
 * number.
 */
function numbersOf(text: string): readonly number[] {
  const plain = text
    .replace(/[年月－]/g, '-')
    .replaceAll('／', '/')
    .replace('日', '');
  const numbers = plain.split(plain.includes('-') ? '-' : '/').map(parseInteger);
  return numbers.every(number => number !== null && number >= 0 && number <= 9999) ? numbers.map(Number) : [];
}

function isWrittenYear(year: number): boolean {
  return year >= 1900 && year <= 2099;
}

function isValidBirthdayDate({ year, month, day, isLunar }: PickedDate): boolean {
  if (month < 1 || month > 12 || day < 1) return false;
  // Without a year, 29 February is a birthday like others.
  return day <= (isLunar ? 30 : daysInMonth(year || 2000, month));
}

/** The line for a birthday. Null when a file cannot hold it. */
export function birthdayCsvRowOfEvent(event: CalendarEvent, currentYear: number): BirthdayCsvRow | null {
  const { date } = specialDayFieldsOf(event, currentYear);
  const name = event.title.trim();
  if (event.specialData?.type !== 'birthday' || !date || name === '' || /[,\r\n]/.test(name)) return null;
  const row = { ...date, name, year: isWrittenYear(date.year) ? date.year : 0 };
  return isValidBirthdayDate(row) ? row : null;
}

/** A date as in files: 1987-12-25, or 12-25 without a year. */
export function formatBirthdayCsvDate({ year, month, day }: PickedDate): string {
  const [monthText, dayText] = [month, day].map(number => String(number).padStart(2, '0'));
  return `${year > 0 ? `${year}-` : ''}${monthText}-${dayText}`;
}

export function birthdayCalendarWord({ isLunar }: PickedDate): string {
  return isLunar ? '农历' : '公历';
}

export function buildBirthdayCsv(events: readonly CalendarEvent[], currentYear: number): BirthdayCsvExport {
  const birthdays = events.filter(event => event.specialData?.type === 'birthday');
  const skippedNames: string[] = [];
  const lines = birthdays.flatMap(event => {
    const row = birthdayCsvRowOfEvent(event, currentYear);
    if (row) return [nameField(row.name), formatBirthdayCsvDate(row), birthdayCalendarWord(row)].join(',');
    skippedNames.push(event.title);
    return [];
  });
  return {
    content: lines.map(line => `${line}\r\n`).join(''),
    birthdayCount: birthdays.length,
    exportedCount: lines.length,
    skippedNames,
  };
}

/**
 * A name as in files. Quotes have a meaning only at its beginning: 王伟"小伟" is written as it stands, since readers that
 * know no quotes take it so, and all others do, too.
 */
function nameField(name: string): string {
  const field = csvTextField(name);
  const isQuoted = field.startsWith('"') && !name.startsWith('"');
  return isQuoted ? field.slice(1, -1).replaceAll('""', '"') : field;
}
