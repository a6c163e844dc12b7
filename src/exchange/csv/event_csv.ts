import { parseCsvDateTime } from '../../base/csv/csv_date.ts';
import { csvTextField, readCsvText } from '../../base/csv/csv_field.ts';
import { CsvImportError } from '../../base/csv/csv_import_error.ts';
import { parseCsv } from '../../base/csv/parse_csv.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReader } from '../ics/read/event_reader.ts';
import { FileClocks } from '../ics/read/file_clocks.ts';
import { IcsEvent } from '../ics/read/ics_event.ts';
import { lastSingleDay, type ReadCalendar } from '../ics/read/read_ics.ts';
import { timeLine } from '../ics/write/ics_writer.ts';
import { describeRecurrenceForCsv, parseRecurrenceText } from './recurrence_text.ts';

/** In the order of the file. */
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

/** The file is no table of events. Its message is for the user. */
export class CsvImportException extends CsvImportError {}

/** One row for each event, in the order given. They come from `eventsForCsv`, since a row has no zone and few rules. */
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
  const [header = [], ...rows] = parseCsv(text.trimStart(), { lenient: true });
  const places = new Map(
    columns.map(column => {
      const place = header.indexOf(headers[column]);
      return [column, place === -1 ? header.indexOf(column) : place];
    }),
  );
  if (places.get('title') === -1 || places.get('start') === -1) {
    throw new CsvImportException('缺少必要的列：标题/title 或 开始时间/start，无法导入。');
  }

  const reader = new EventReader(new FileClocks([]), lastSingleDay(), {});
  const events = rows.flatMap(row => {
    const cell = (column: Column) => readCsvText(row[places.get(column) ?? -1] ?? '');
    const title = cell('title').trim();
    const start = parseCsvDateTime(cell('start').trim());
    if (title === '' || !start) return [];
    const end = parseCsvDateTime(cell('end').trim());
    const recurrence = cell('recurrence').trim();
    const event = new CalendarEvent({
      title,
      start,
      end: end?.isBefore(start) ? start : end,
      allDay: ['是', '1', 'true'].includes(cell('allDay').toLowerCase()),
      location: cell('location') || null,
      description: cell('description') || null,
      recurrence: parseRecurrenceText(recurrence),
      categoryId,
    });
    return /FREQ=/i.test(recurrence) ? withRrule(event, recurrence, reader) : event;
  });
  return { events, singleDayRules: reader.singleDayRules, isWhole: true };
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
