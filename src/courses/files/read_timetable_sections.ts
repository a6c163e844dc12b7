/*
 * Turns tables of text cells, keyed by section name, into a timetable, its courses and its
 * exceptions. The term comes first, because its periods and week count bound what a course rule
 * may say. Reading the courses then yields two maps from the codes in the tables to uuids, and the
 * exceptions are resolved through them. A problem in the term, the periods or the courses throws a
 * CourseImportException and ends the import, while a bad exception row becomes a warning.
 */
import { inTurns } from '../../base/async/in_turns.ts';
import { readCsvText } from '../../base/csv/csv_field.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import { Course, CourseMeeting } from '../data/course.ts';
import { CourseException } from '../data/course_exception.ts';
import { validatePeriodTimes } from '../data/period_times.ts';
import { isValidTermReminder, PeriodTime, remindersOfCourses, Timetable } from '../data/timetable.ts';
import { CourseImportException, type ImportedTimetable } from './imported_timetable.ts';
import {
  normalizeClockText,
  normalizeColorArgb,
  parseExceptionAction,
  parseReminderMinutesList,
  parseSheetDate,
  parseWeekdayText,
  parseYesNo,
} from './read_cells.ts';
import {
  courseColumns,
  exceptionColumns,
  formatVersion,
  periodColumns,
  type Rows,
  type SectionName,
  type TermLabel,
} from './timetable_sections.ts';
import { parseWeekExpression } from './week_list.ts';

/**
 * The timetable, its courses and its exceptions carry this same value, which ties them together.
 * It is equal for each import, so it does not tell two imported timetables apart.
 */
const timetableUuid = 'imported_timetable';

/**
 * Reads a timetable from its tables, also from those that a person has written or changed. Only adjustments that cannot
 * be read are left out.
 */
export async function readTimetableSections(sections: ReadonlyMap<string, Rows>): Promise<ImportedTimetable> {
  const timetable = readTerm(sections);
  const { courses, ruleUuids } = await readCourses(sections, timetable);
  const courseUuids = new Map([...courses].map(([code, { uuid }]) => [code, uuid]));
  const { exceptions, warnings } = await readExceptions(sections, timetable, { courseUuids, ruleUuids });
  return { timetable, courses: [...courses.values()], exceptions, warnings };
}

interface SectionRow<Column extends string> {
  /** The number of the row in its table. The header is the first. */
  readonly number: number;
  /**
   * The trimmed cell, or '' when the column is absent or the row is too short.
   */
  readonly cell: (column: Column) => string;
  /** A cell as the user wrote it, with its blanks. */
  readonly text: (column: Column) => string;
}

/** The rows of a table. Columns may stand in any order, with others among them. */
function readSectionTable<Column extends string>(
  sections: ReadonlyMap<string, Rows>,
  name: SectionName,
  columns: readonly Column[],
  optional: readonly Column[] = [],
): readonly SectionRow<Column>[] {
  // A section that is absent and one without rows both end up without a header and fail. A header
  // alone is accepted and gives no rows.
  const [header, ...rows] = sections.get(name) ?? [];
  if (!header) throw new CourseImportException(`“${name}”没有表头`);
  // If a header names a column twice, the later place wins.
  const places = new Map(header.map((cell, place) => [cell.trim(), place]));
  const missing = columns.find(column => !places.has(column) && !optional.includes(column));
  if (missing) throw new CourseImportException(`“${name}”缺少“${missing}”列`);
  return rows.map((row, at) => {
    // An absent optional column looks up place -1, which no row has, so it reads as '' just like a
    // cell beyond the end of a short row.
    const cell = (column: Column) => row[places.get(column) ?? -1] ?? '';
    // The index starts at 0 after the header, so the first data row gets number 2, which is also
    // what the messages show.
    return {
      number: at + 2,
      cell: column => cell(column).trim(),
      text: column => readCsvText(cell(column)),
    };
  });
}

/**
 * Reads the term from rows of label and value instead of named columns. The checks run in order
 * and the first that fails decides the message; without the section, that is the one for the
 * format version.
 */
function readTerm(sections: ReadonlyMap<string, Rows>): Timetable {
  const [, ...rows] = sections.get('学期信息') ?? [];
  // Values stay untrimmed here because texts go through readCsvText before they are trimmed.
  const fields = new Map(rows.map(([key = '', value = '']) => [key.trim(), value]));
  // Gives undefined for a missing label but '' for a blank value. The defaults set with ?? below
  // therefore apply only when the label itself is missing.
  const field = (name: TermLabel) => fields.get(name)?.trim();

  const version = parseInteger(field('格式版本'));
  if (version === null || version < 1) fail('学期信息中的格式版本无效');
  if (version > formatVersion) fail(`课程表文件版本 ${version} 高于当前支持版本，请升级Corvel日历`);
  const name = readCsvText(fields.get('学期名称') ?? '').trim();
  if (name === '') fail('学期名称不能为空');
  const termStart = parseSheetDate(field('开学日期') ?? '');
  if (!termStart) fail('开学日期格式不正确，请使用 yyyy-MM-dd');
  const termEnd = parseSheetDate(field('结束日期') ?? '');
  // An end on the first day itself passes. The end date is only checked: the Timetable receives
  // the start and the number of weeks.
  if (!termEnd || termEnd.isBefore(termStart)) fail('结束日期格式不正确，请检查学期日期');
  const totalWeeks = parseInteger(field('学期周数'));
  if (totalWeeks === null || totalWeeks < 1 || totalWeeks > 60) fail('学期周数应为 1—60 周');
  const weekStart = parseWeekdayText(field('每周开始') ?? '周一');
  if (weekStart === null) fail('“每周开始”应填写周一至周日');
  const periods = readPeriods(sections);
  const reminderMinutesBefore = parseInteger(field('学期提醒提前分钟') ?? remindersOfCourses);
  if (!isValidTermReminder(reminderMinutesBefore)) fail('学期提醒提前分钟无效');
  // A blank or missing time zone becomes 'system', and the two switches fall back to true.
  return new Timetable({
    ...{ uuid: timetableUuid, name, termStart, totalWeeks, weekStart, periods, reminderMinutesBefore },
    timezone: readCsvText(fields.get('课程时区') ?? '').trim() || 'system',
    enabled: parseYesNo(field('启用') ?? '', true),
    showInCalendar: parseYesNo(field('在普通日历中显示') ?? '', true),
  });
}

/**
 * Rows may stand in any order. The map by index finds duplicates, and the order is established
 * afterwards.
 */
function readPeriods(sections: ReadonlyMap<string, Rows>): readonly PeriodTime[] {
  const periods = new Map<number, PeriodTime>();
  for (const { number, cell, text } of readSectionTable(sections, '节次时间', periodColumns)) {
    const index = parseInteger(cell('节次序号'));
    if (index === null || index < 1 || periods.has(index)) {
      fail(`节次时间第 ${number} 行的节次序号无效或重复`);
    }
    const name = text('节次名称').trim() || `第${index}节`;
    const [start, end] = [normalizeClockText(cell('开始时间')), normalizeClockText(cell('结束时间'))];
    periods.set(index, new PeriodTime({ index, name, start, end }));
  }
  const inOrder = [...periods.values()].sort((a, b) => a.index - b.index);
  if (inOrder.length === 0) fail('至少需要一个有效节次');
  // With 1, 2, 4 the third place expects 3 and finds 4, so it fails. Without gaps the number of
  // periods equals the highest index, which readMeeting and readException rely on when they
  // compare with periods.length.
  if (inOrder.some(({ index }, at) => index !== at + 1)) fail('节次序号必须从 1 开始连续排列');
  const problem = validatePeriodTimes(inOrder);
  if (problem) fail(problem);
  return inOrder;
}

interface ReadCourses {
  /** The courses by their codes. */
  readonly courses: ReadonlyMap<string, Course>;
  /**
   * Uuids by rule code. The codes must be unique across all courses, since one map serves the
   * whole table.
   */
  readonly ruleUuids: ReadonlyMap<string, string>;
}

/** A course has a row for each of its rules; the first one tells what it is. */
async function readCourses(sections: ReadonlyMap<string, Rows>, timetable: Timetable): Promise<ReadCourses> {
  const courses = new Map<string, Course>();
  const ruleUuids = new Map<string, string>();
  const uuids = new Set<string>();
  // By course code, then by rule uuid. The inner map finds duplicates and keeps the rules in the
  // order of their rows.
  const meetings = new Map<string, Map<string, CourseMeeting>>();
  const optional = ['课程标识（勿修改）', '规则标识（勿修改）', '跳过节假日'] as const;
  await inTurns(readSectionTable(sections, '课程安排', courseColumns, optional), row => {
    const { cell, text } = row;
    const place = `课程安排第 ${row.number} 行`;
    const [code, name] = [cell('课程编号'), text('课程名称').trim()];
    if (code === '' || name === '') fail(`${place}缺少课程编号或课程名称`);
    // Without an identifier of its own, a course takes its code as uuid.
    const uuid = cell('课程标识（勿修改）') || code;
    const known = courses.get(code);
    // Rows of one course must agree. If the first row of C1 has the identifier abc and the second
    // leaves it blank, the second yields C1, which differs from abc and fails.
    if (known && known.uuid !== uuid) fail(`课程编号 ${code} 对应了多个数据标识`);
    if (!known && uuids.has(uuid)) fail(`${place}的课程标识重复`);
    if (known && known.name !== name) fail(`课程编号 ${code} 对应了多个不同的课程名称`);
    uuids.add(uuid);
    // Only the first row supplies teacher, colour, reminders and the like; on later rows these
    // cells are not read.
    if (!known) courses.set(code, readCourse(row, uuid));

    const ruleCode = cell('规则编号');
    // A course without rules still needs a row to exist. It has been stored by now, so leaving
    // here loses nothing, whereas a weekday without a rule code fails on the next line.
    if (ruleCode === '' && cell('上课星期') === '') return;
    if (ruleCode === '') fail(`${place}的规则编号为空`);
    const meeting = readMeeting(row, timetable, place);
    // The uuid of a rule is unique only within its course.
    const ofCourse = meetings.get(code) ?? new Map<string, CourseMeeting>();
    if (ruleUuids.has(ruleCode) || ofCourse.has(meeting.uuid)) fail(`${place}的规则编号或规则标识重复`);
    ruleUuids.set(ruleCode, meeting.uuid);
    meetings.set(code, ofCourse.set(meeting.uuid, meeting));
  });
  // Courses are created without meetings and receive them once the rows are through. A course
  // without rules gets an empty list.
  const whole = [...courses].map(
    ([code, course]) =>
      [code, course.copyWith({ meetings: [...(meetings.get(code)?.values() ?? [])] })] as const,
  );
  return { courses: new Map(whole), ruleUuids };
}

type CourseRow = SectionRow<(typeof courseColumns)[number]>;

function readCourse({ cell, text }: CourseRow, uuid: string): Course {
  // The notes keep their outer blanks, unlike the other texts.
  return new Course({
    uuid,
    timetableUuid,
    name: text('课程名称').trim(),
    teacher: text('任课教师').trim(),
    defaultLocation: text('默认地点').trim(),
    colorArgb: normalizeColorArgb(cell('颜色')),
    remindersMinutesBefore: parseReminderMinutesList(cell('提醒分钟')),
    notes: text('课程备注'),
    enabled: parseYesNo(cell('启用'), true),
    skipHolidays: parseYesNo(cell('跳过节假日'), false),
  });
}

function readMeeting({ cell, text }: CourseRow, { periods, totalWeeks }: Timetable, place: string) {
  const weekday = parseWeekdayText(cell('上课星期'));
  const [startPeriod, endPeriod] = [parseInteger(cell('开始节次')), parseInteger(cell('结束节次'))];
  const isHeld = weekday !== null && startPeriod !== null && endPeriod !== null;
  // With 12 periods, 11 to 12 passes, while 11 to 13 and 3 to 2 fail. The start needs no upper
  // check of its own, as it cannot exceed the end.
  if (!isHeld || startPeriod < 1 || endPeriod < startPeriod || endPeriod > periods.length) {
    fail(`${place}的星期或节次范围无效`);
  }
  return new CourseMeeting({
    uuid: cell('规则标识（勿修改）') || cell('规则编号'),
    ...{ weekday, startPeriod, endPeriod },
    weekMask: parseWeekExpression(cell('上课周次'), totalWeeks),
    location: text('本时段地点').trim(),
  });
}

interface CodedUuids {
  readonly courseUuids: ReadonlyMap<string, string>;
  readonly ruleUuids: ReadonlyMap<string, string>;
}

/**
 * Leniency covers single rows only: a missing table or required column still throws from
 * readSectionTable.
 */
async function readExceptions(
  sections: ReadonlyMap<string, Rows>,
  timetable: Timetable,
  uuids: CodedUuids,
): Promise<Pick<ImportedTimetable, 'exceptions' | 'warnings'>> {
  const exceptions: CourseException[] = [];
  const warnings: string[] = [];
  await inTurns(readSectionTable(sections, '调课停课', exceptionColumns), row => {
    const exception = readException(row, timetable, uuids);
    // The returned string continues the sentence after the row number, which is why some of them
    // begin with 的: “调课停课第 3 行缺少目标日期，已跳过”.
    if (exception instanceof CourseException) exceptions.push(exception);
    else warnings.push(`调课停课第 ${row.number} 行${exception}，已跳过`);
  });
  return { exceptions, warnings };
}

/** Reads an adjustment, or tells what is wrong with it. */
function readException(
  { number, cell, text }: SectionRow<(typeof exceptionColumns)[number]>,
  { periods }: Timetable,
  { courseUuids, ruleUuids }: CodedUuids,
): CourseException | string {
  const courseUuid = courseUuids.get(cell('课程编号'));
  const meetingUuid = ruleUuids.get(cell('规则编号'));
  if (courseUuid === undefined || meetingUuid === undefined) return '找不到对应课程或上课规则';
  const originalDate = parseSheetDate(cell('原上课日期'));
  const action = parseExceptionAction(cell('处理方式'));
  if (!originalDate || !action) return '的日期或处理方式无效';
  const targetDate = parseSheetDate(cell('目标日期'));
  // Only rescheduling needs a target date; other actions pass without one.
  if (action === 'reschedule' && !targetDate) return '缺少目标日期';
  const targetStartPeriod = parseInteger(cell('目标开始节次'));
  const targetEndPeriod = parseInteger(cell('目标结束节次'));
  // Null counts as not specified and passes. With 12 periods, start 3 without an end is accepted,
  // but start 5 with end 4 fails because the end is measured from the start.
  const isPeriod = (period: number | null, first: number) =>
    period === null || (period >= first && period <= periods.length);
  if (!isPeriod(targetStartPeriod, 1) || !isPeriod(targetEndPeriod, targetStartPeriod ?? 1)) {
    return '的目标节次无效';
  }
  // Numbered by row, so the first data row gives imported_exception_1, and skipped rows leave gaps
  // in the numbers.
  return new CourseException({
    uuid: `imported_exception_${number - 1}`,
    ...{ timetableUuid, courseUuid, meetingUuid, originalDate, action },
    ...{ targetDate, targetStartPeriod, targetEndPeriod },
    targetLocation: text('目标地点').trim(),
    reason: text('原因').trim(),
    keepReminders: parseYesNo(cell('保留提醒'), true),
  });
}

/**
 * The return type never lets the compiler rule out null after a check, so termStart counts as a
 * date once its check is passed.
 */
function fail(message: string): never {
  throw new CourseImportException(message);
}
