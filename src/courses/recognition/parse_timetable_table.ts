import type { OcrTable } from '../../ai_client/ocr/ocr_table.ts';
import { Course, CourseMeeting } from '../data/course.ts';
import { PeriodTime } from '../data/timetable.ts';
import { periodNameOf, timeRangeOf, weekdayOf } from './cell_texts.ts';
import { parseCourseCell, type TableCellCourse, teacherOnlyText } from './parse_course_cell.ts';
import type { RecognitionResult, RecognizedCourse } from './recognition_result.ts';

/** A period with its cells: a row of the table, or a column where the days stand below one another. */
interface PeriodLine {
  readonly label: string;
  readonly cells: readonly DayCell[];
}

interface DayCell {
  /** The place of the cell in its line. */
  readonly place: number;
  readonly weekday: number;
  readonly text: string;
}

interface PlacedCell extends TableCellCourse {
  readonly weekday: number;
  readonly period: number;
}

type ReadCell = (cell: DayCell) => TableCellCourse | null;

const palette = [
  ...['FF4C8EE8', 'FF4CAF50', 'FFFF9800', 'FF9C27B0'],
  ...['FF00ACC1', 'FFE85B6A', 'FF3F51B5', 'FF8D6E63'],
];

/** Reads the courses of a table; there are none when it is no timetable. `weekCount`: how many weeks their term has. */
export function parseTimetableTable(table: OcrTable, weekCount: number): RecognitionResult {
  const read: ReadCell = ({ text }) => parseCourseCell(text, weekCount);
  const lines = linesOf(table).reduce<readonly PeriodLine[]>(
    (above, line) => withLine(above, line, read),
    [],
  );
  const activities = new Set<string>();
  const periods = lines.map(({ label, cells }, at) => {
    let name = periodNameOf(label);
    if (name === null) {
      name = mostFrequentCourseName(cells, read);
      activities.add(name);
    }
    return new PeriodTime({ index: at + 1, name, ...timeRangeOf(label) });
  });
  const placed = lines.flatMap(({ cells }, at) =>
    cells.flatMap(cell => {
      const course = read(cell);
      return course ? { ...course, weekday: cell.weekday, period: at + 1 } : [];
    }),
  );
  return {
    periods,
    courses: groupCellsIntoCourses(placed),
    messages:
      activities.size > 0 ? [`已按原表顺序保留${[...activities].join('、')}等活动，可在导入前调整。`] : [],
  };
}

/** The lines of a table. As a rule the weekdays stand in a row, else in a column. */
function linesOf(rows: OcrTable): readonly PeriodLine[] {
  const columns = (rows[0] ?? []).map((_, place) => rows.map(row => row[place] ?? ''));
  const [row, inRow] = findWeekdays(rows);
  const [column, inColumn] = findWeekdays(columns);
  if (inRow >= 2 && inRow >= inColumn) {
    const days = rows[row] ?? [];
    const isLabel = (place: number) => weekdayOf(days[place] ?? '') === null;
    return rows.slice(row + 1).map(line => periodLine(line, days, isLabel));
  }
  if (inColumn < 2) return [];
  const days = columns[column] ?? [];
  const firstDay = days.findIndex(text => weekdayOf(text) !== null);
  const isLabel = (place: number) => place === Math.max(firstDay - 1, 0);
  return columns.toSpliced(column, 1).map(line => periodLine(line, days, isLabel));
}

/** The first line with the most weekdays, and how many it has. */
function findWeekdays(lines: OcrTable): readonly [line: number, count: number] {
  const counts = lines.map(line => new Set(line.map(weekdayOf).filter(day => day !== null)).size);
  const most = Math.max(0, ...counts);
  return [counts.indexOf(most), most];
}

function periodLine(
  line: readonly string[],
  days: readonly string[],
  isLabel: (place: number) => boolean,
): PeriodLine {
  const texts = line.map(text => text.trim());
  return {
    label: texts.filter((text, place) => text !== '' && isLabel(place)).join(' '),
    cells: texts.flatMap((text, place) => {
      const weekday = weekdayOf(days[place] ?? '');
      return weekday === null || text === '' ? [] : { place, weekday, text };
    }),
  };
}

/**
 * Adds a line. One without a course may be a free period of a teacher. Otherwise it is no part of the timetable, unless
 * it says who teaches the courses above it.
 */
function withLine(above: readonly PeriodLine[], line: PeriodLine, read: ReadCell): readonly PeriodLine[] {
  const last = above.at(-1);
  const merged = last && mergeTeacherRow(last, line, read);
  if (merged) return above.with(-1, merged);
  const isFree = ({ cells }: PeriodLine) => !cells.some(read);
  // One label may stand beside several lines of the table.
  const isSamePeriod = last?.label === line.label;
  if (isFree(line) && (isSamePeriod || periodNameOf(line.label) === null)) return above;
  return last && isSamePeriod && isFree(last) ? above.with(-1, line) : [...above, line];
}

/**
 * The line above with the teachers that this one names. Null when this one holds anything else than the teachers of
 * those courses.
 */
function mergeTeacherRow(above: PeriodLine, line: PeriodLine, read: ReadCell): PeriodLine | null {
  if (periodNameOf(above.label) === null || periodNameOf(line.label) !== null) return null;
  const teachers = new Map(line.cells.map(({ place, text }) => [place, teacherOnlyText(text)]));
  const taught = above.cells.filter(cell => teachers.get(cell.place) && read(cell)?.teacher === '');
  if (taught.length === 0 || taught.length < line.cells.length) return null;
  const addsTime = !timeRangeOf(above.label).start && timeRangeOf(line.label).start;
  return {
    label: addsTime ? `${above.label} ${line.label}` : above.label,
    cells: above.cells.map(cell =>
      taught.includes(cell) ? { ...cell, text: `${cell.text}\n教师：${teachers.get(cell.place)}` } : cell,
    ),
  };
}

/** The name for a period without a number, such as 午休. */
function mostFrequentCourseName(cells: readonly DayCell[], read: ReadCell): string {
  const names = cells.flatMap(cell => read(cell)?.name ?? []);
  const countOf = (name: string) => names.filter(other => other === name).length;
  return names.reduce((most, name) => (countOf(name) > countOf(most) ? name : most), names[0] ?? '活动时段');
}

/** Makes courses of the cells. Those that say the same are one course, and those of neighbouring periods one lesson. */
function groupCellsIntoCourses(cells: readonly PlacedCell[]): readonly RecognizedCourse[] {
  const courses = new Map<string, RecognizedCourse>();
  for (const cell of cells) {
    const { name, teacher, location, notes, source } = cell;
    const key = JSON.stringify([name, teacher, location, notes]);
    const course =
      courses.get(key)?.course ??
      new Course({
        ...{ uuid: crypto.randomUUID(), name, teacher, defaultLocation: location, notes },
        colorArgb: palette[courses.size % palette.length],
      });
    const meetings = withMeeting(course.meetings, cell);
    courses.set(key, { source, selected: true, ...courses.get(key), course: course.copyWith({ meetings }) });
  }
  return [...courses.values()];
}

function withMeeting(
  meetings: readonly CourseMeeting[],
  { weekday, period, weekMask }: PlacedCell,
): readonly CourseMeeting[] {
  const alike = meetings.filter(one => one.weekday === weekday && one.weekMask === weekMask);
  if (alike.some(({ startPeriod, endPeriod }) => startPeriod <= period && period <= endPeriod))
    return meetings;
  const before = alike.find(({ endPeriod }) => endPeriod + 1 === period);
  if (before) return meetings.with(meetings.indexOf(before), before.copyWith({ endPeriod: period }));
  const time = { weekday, startPeriod: period, endPeriod: period, weekMask };
  return [...meetings, new CourseMeeting({ uuid: crypto.randomUUID(), ...time })];
}
