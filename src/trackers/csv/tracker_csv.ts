import { inTurns } from '../../base/async/in_turns.ts';
import { plainCsvDate } from '../../base/csv/csv_date.ts';
import { csvEscapeField, csvTextField, readCsvText } from '../../base/csv/csv_field.ts';
import { CsvImportError } from '../../base/csv/csv_import_error.ts';
import { csvRows } from '../../base/csv/parse_csv.ts';
import { isValidCalendarDate } from '../../calendar_core/days/calendar_dates.ts';
import { normalizeItemText } from '../data/normalize_item_text.ts';
import { TrackerRecord } from '../data/tracker_record.ts';
import { recordNumber } from '../figures/record_number.ts';

/** Headings of the columns, in the order of the file. */
const headers = {
  name: '记录',
  value: '数值',
  unit: '单位',
  date: '日期',
  time: '时间',
  desc: '描述',
  type: '类型',
} as const;

type Column = keyof typeof headers;

const columns = Object.keys(headers) as readonly Column[];

/** Writes records as CSV, a row for each, in the order given. */
export function trackerCsvText(records: readonly TrackerRecord[]): string {
  const rows = records.map(record => {
    const { name, value, unit, year, month, day, hour, minute, desc, type } = record;
    const cells: Readonly<Record<Column, string>> = {
      name: csvTextField(name),
      // Spreadsheets are to compute with numbers, also with those below zero.
      value: recordNumber(record) === null ? csvTextField(value) : csvEscapeField(value),
      unit: csvTextField(unit),
      date: `${year}/${month}/${day}`,
      time: [hour, minute].map(number => String(number).padStart(2, '0')).join(':'),
      desc: csvTextField(desc),
      type: csvTextField(type),
    };
    return columns.map(column => cells[column]).join(',');
  });
  return [columns.map(column => headers[column]).join(','), ...rows].join('\r\n');
}

export interface ReadTrackerCsv {
  readonly records: readonly TrackerRecord[];
  /** Number of rows with something in them that is no record. */
  readonly unreadable: number;
}

/** Reads the records of a file, also of one that was made by hand, with its columns in any order. */
export async function parseTrackerCsvText(text: string): Promise<ReadTrackerCsv> {
  const rows = csvRows(text.trimStart());
  const first = rows.next().value;
  if (!first) return { records: [], unreadable: 0 };
  const header = first.map(cell => cell.trim());
  const places = new Map(
    columns.map(column => {
      const place = header.indexOf(headers[column]);
      return [column, place === -1 ? header.indexOf(column) : place];
    }),
  );
  for (const column of ['date', 'name'] as const) {
    if (places.get(column) !== -1) continue;
    throw new CsvImportError(`缺少必要的列（${headers[column]}/${column}），无法导入。`);
  }

  // Spreadsheets leave out the last cells of a row when they and many below them are empty.
  const mayBeLeftOut = [places.get('desc'), places.get('type')];
  const leastCells = header.findLastIndex((_, place) => !mayBeLeftOut.includes(place)) + 1;

  const records: TrackerRecord[] = [];
  let unreadable = 0;
  await inTurns(rows, row => {
    if (row.every(cell => cell.trim() === '')) return;
    const cell = (column: Column) => readCsvText(row[places.get(column) ?? -1] ?? '');
    const name = normalizeItemText(cell('name'));
    // Some programs write day and time into one cell.
    const [, day = '', clock = ''] = /^(\S*)\s*(.*)$/.exec(plainCsvDate(cell('date').trim())) ?? [];
    const date = readDate(day);
    const time = readTime(cell('time').trim() || clock);
    const isWhole = row.length >= leastCells && row.length <= header.length;
    if (!isWhole || name === '' || !date || !time) {
      unreadable++;
      return;
    }
    const [value, unit, desc, type] = [cell('value'), cell('unit'), cell('desc'), cell('type')];
    records.push(new TrackerRecord({ name, value, unit, desc, type, ...date, ...time }));
  });
  return { records, unreadable };
}

/** Reads a day such as 2026/1/5 or 2026-01-05. */
function readDate(text: string) {
  const parts = /^(\d{4})([-/])(\d{1,2})\2(\d{1,2})$/.exec(text);
  const [year, month, day] = [Number(parts?.[1]), Number(parts?.[3]), Number(parts?.[4])];
  return isValidCalendarDate(year, month, day) ? { year, month, day } : null;
}

/** Reads a time such as 7:05, which some spreadsheets save as 07:05:00 or 07:05:00 AM. */
function readTime(text: string) {
  if (text === '') return { hour: 0, minute: 0 };
  const parts = /^(\d{1,2}):(\d{1,2})(?::\d{2})?(?: ([AP])M)?$/.exec(text);
  const [hour, minute, half] = [Number(parts?.[1]), Number(parts?.[2]), parts?.[3]];
  if (half)
    return hour >= 1 && hour <= 12 && minute < 60
      ? { hour: (hour % 12) + (half === 'P' ? 12 : 0), minute }
      : null;
  return hour < 24 && minute < 60 ? { hour, minute } : null;
}
