import { csvTextField } from '../../base/csv/csv_field.ts';
import { CsvImportError } from '../../base/csv/csv_import_error.ts';
import { parseCsv } from '../../base/csv/parse_csv.ts';
import { SystemClock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReader } from '../ics/read/event_reader.ts';
import { FileClocks } from '../ics/read/file_clocks.ts';
import { IcsEvent } from '../ics/read/ics_event.ts';
import { lastSingleDay, type ReadCalendar } from '../ics/read/read_ics.ts';
import { timeLine } from '../ics/write/ics_writer.ts';
import { type CellTimes, hasDayFirst, readCellTimes } from './cell_times.ts';
import { EventColumns } from './event_columns.ts';
import { describeRecurrenceForCsv, parseRecurrenceText } from './recurrence_text.ts';

/** The headings, in the order of the file. */
const headers = {
  title: '标题',
  start: '开始时间',
  end: '结束时间',
  allDay: '全天',
  location: '地点',
  description: '描述',
  recurrence: '循环',
} as const;

type Column = keyof typeof headers;

const columns = Object.keys(headers) as readonly Column[];

const mostLinesAbove = 10;

/** The file is no table of events. Its message is for the user. */
export class CsvImportException extends CsvImportError {}

/**
 * Writes one row for each event, in the order given. The events come from `eventsForCsv`, since a row has no zone and
 * few rules.
 */
export function encodeEventsCsv(events: readonly CalendarEvent[]): string {
  const rows = [headers, ...events.map(eventCells)];
  return rows.map(row => columns.map(column => csvTextField(row[column])).join(',')).join('\r\n');
}

function eventCells(event: CalendarEvent): Readonly<Record<Column, string>> {
  const { title, start, end, allDay, location, description, recurrence } = event;
  const timeText = (time: DateTime | null) =>
    time ? time.formatDateKey() + (allDay ? '' : ` ${clockText(time)}`) : '';
  return {
    title,
    start: timeText(start),
    end: timeText(end),
    allDay: allDay ? '是' : '否',
    location: location ?? '',
    description: description ?? '',
    recurrence: recurrence ? describeRecurrenceForCsv(recurrence) : '',
  };
}

/** The events of a file, also of one that was made by hand or by another program. Rows without title or start are none. */
export function parseEventsCsv(
  text: string,
  { categoryId }: { readonly categoryId?: string | undefined } = {},
): ReadCalendar {
  const table = parseCsv(text.trimStart(), { lenient: true });
  // Timetables often have a line above the headings that says whose they are.
  const at = table.slice(0, mostLinesAbove).findIndex(row => new EventColumns(row).isWhole);
  if (at === -1) throw new CsvImportException('缺少必要的列：标题/title 或 开始时间/start，无法导入。');

  const columns = new EventColumns(table[at] ?? []);
  const rows = table.slice(at + 1);
  const habits = { year: new SystemClock().today.year, isDayFirst: hasDayFirst(rows.flat()) };
  const reader = new EventReader(new FileClocks([]), lastSingleDay(), {});
  const events = rows.flatMap(row => {
    const title = columns.read(row, 'title').trim();
    const times = eventTimes(
      column => readCellTimes(columns.read(row, column), habits),
      columns.read(row, 'allDay'),
    );
    if (title === '' || !times) return [];
    const recurrence = columns.read(row, 'recurrence').trim();
    const event = new CalendarEvent({
      title,
      ...times,
      location: columns.read(row, 'location') || null,
      description: columns.read(row, 'description') || null,
      recurrence: parseRecurrenceText(recurrence),
      categoryId,
    });
    return /FREQ=/i.test(recurrence) ? withRrule(event, recurrence, reader) : event;
  });
  return { events, singleDayRules: reader.singleDayRules, isWhole: true };
}

/** The times of an event; null without a day. The day may stand in a column of its own, and both times in one cell. */
function eventTimes(
  read: (column: 'day' | 'start' | 'end') => CellTimes,
  allDayText: string,
): Pick<CalendarEvent, 'start' | 'end' | 'allDay'> | null {
  const [shared, first, last] = [read('day'), read('start'), read('end')];
  const [day, nextDay] = [...first.days, ...shared.days];
  if (!day) return null;
  const [startTime, nextTime] = [...first.times, ...shared.times];
  const endTime = last.times[0] ?? nextTime;
  // A day without a time is a whole day, unless the file says otherwise.
  const allDay = allDayText.trim() === '' ? !startTime : /^(是|1|true|yes|y|√)$/i.test(allDayText.trim());
  const start = allDay ? day : day.with(startTime ?? {});
  const endDay = last.days[0] ?? nextDay;
  const named = endDay || endTime ? (endDay ?? day).with(endTime ?? {}) : start;
  // What begins at 22:00 and ends at 02:00 ends on the next day.
  const end = !endDay && named.isBefore(start) ? named.addDays(1) : named;
  // Other programs let a whole day end with the midnight after it.
  const wholeEnd = endTime && end.isAfter(start) ? end.add(-1).date : end.date;
  const ownEnd = allDay ? wholeEnd : end;
  return { start, end: ownEnd.isBefore(start) ? start : ownEnd, allDay };
}

/** Other programs write a rule as in their calendar files, and it is read as one of those. */
function withRrule(event: CalendarEvent, rule: string, reader: EventReader): readonly CalendarEvent[] {
  const { title, start, end, allDay, location, description, categoryId } = event;
  if (!start) return [event];
  const lines = [
    'SUMMARY:-',
    timeLine('DTSTART', event, '', [start]),
    ...(end ? [timeLine('DTEND', event, '', [end.addDays(allDay ? 1 : 0)])] : []),
    `RRULE:${rule}`,
  ];
  const read = reader.read(new IcsEvent({ name: 'VEVENT', lines, parts: [] }));
  return read.map(one => one.copyWith({ title, location, description, categoryId }));
}
