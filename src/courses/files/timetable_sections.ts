/*
 * Turns the records of a term into four named tables of texts and lays them out as one list of
 * rows, for a sheet of a workbook or as CSV text. Courses are fitted to the term, sorted and given
 * codes first, and both the course table and the exception table are made from that one result, so
 * the codes in them agree. Names, places, notes and other free texts pass through the guard
 * against formulas on their way into a cell.
 */
import { encodeCsvRow, guardSpreadsheetText } from '../../base/csv/csv_field.ts';
import { compareTexts } from '../../base/text/compare_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { ruleOfAdjusted } from '../data/continued_rules.ts';
import { fitCourse } from '../data/fit_to_term.ts';
import { exceptionActionNames } from './read_cells.ts';
import type { TermRecords } from './timetable_export.ts';
import { formatWeekList } from './week_list.ts';

// The part of a file from which a timetable is read back: four tables of texts.

/** The cells of a table, row by row; rows may differ in length. */
export type Rows = readonly (readonly string[])[];

export const sectionNames = ['学期信息', '节次时间', '课程安排', '调课停课'] as const;
export type SectionName = (typeof sectionNames)[number];

/**
 * The order here is the order of the cells in the file, since tableOf picks them by these names.
 */
export const periodColumns = ['节次序号', '节次名称', '开始时间', '结束时间'] as const;
export const courseColumns = [
  '课程编号',
  '课程标识（勿修改）',
  '课程名称',
  '任课教师',
  '默认地点',
  '颜色',
  '提醒分钟',
  '课程备注',
  '启用',
  '跳过节假日',
  '规则编号',
  '规则标识（勿修改）',
  '上课星期',
  '开始节次',
  '结束节次',
  '上课周次',
  '本时段地点',
] as const;
export const exceptionColumns = [
  '课程编号',
  '规则编号',
  '原上课日期',
  '处理方式',
  '目标日期',
  '目标开始节次',
  '目标结束节次',
  '目标地点',
  '原因',
  '保留提醒',
] as const;

export type TermLabel =
  | '格式版本'
  | '学期名称'
  | '开学日期'
  | '结束日期'
  | '学期周数'
  | '每周开始'
  | '课程时区'
  | '启用'
  | '在普通日历中显示'
  | '学期提醒提前分钟';
/**
 * Asks for a text for every column, so a column added to a list above does not compile until its
 * cell is written.
 */
type Cells<Column extends string> = Readonly<Record<Column, string>>;

/**
 * Written twice, in the header row and as 格式版本. The import refuses a file with a higher number
 * than it supports.
 */
export const formatVersion = 1;
/** The sheet of a workbook that holds these tables. */
export const importSheetName = '_导入数据';
export const workbookHeader = '# Corvel日历课程表导入数据';
export const csvHeader = '# Corvel日历课程表 CSV';

export function buildTimetableSections(records: TermRecords): ReadonlyMap<SectionName, Rows> {
  const courses = codedCourses(records);
  return new Map<SectionName, Rows>([
    ['学期信息', [['字段', '值'], ...Object.entries(termFields(records))]],
    ['节次时间', tableOf(periodColumns, periodCells(records))],
    ['课程安排', tableOf(courseColumns, courses.flatMap(courseCells))],
    ['调课停课', tableOf(exceptionColumns, exceptionCells(records, courses))],
  ]);
}

/** The tables one below the other, each below its name. */
export function buildImportDataRows(sections: ReadonlyMap<SectionName, Rows>, header = workbookHeader): Rows {
  // An empty row and the name in brackets come before the rows of a table: the header row, [],
  // [学期信息], 字段 and 值, then the fields. The tables follow in the order in which the map was filled.
  const tables = [...sections].flatMap(([name, rows]) => [[], [`[${name}]`], ...rows]);
  return [[header, String(formatVersion)], ...tables];
}

export function encodeEmbeddedTimetableCsv(sections: ReadonlyMap<SectionName, Rows>): string {
  return buildImportDataRows(sections, csvHeader).map(encodeCsvRow).join('\r\n');
}

function tableOf<Column extends string>(columns: readonly Column[], rows: readonly Cells<Column>[]): Rows {
  // The column names are the first row, so a table without records still has one row.
  return [columns, ...rows.map(row => columns.map(column => row[column]))];
}

function termFields({ term }: TermRecords): Cells<TermLabel> {
  // The order of these keys is the order of the rows in the file.
  return {
    格式版本: String(formatVersion),
    学期名称: guardSpreadsheetText(term.name),
    开学日期: term.termStart.formatDateKey(),
    结束日期: term.termEnd.formatDateKey(),
    学期周数: String(term.totalWeeks),
    每周开始: weekdayLabel(term.weekStart, '周'),
    课程时区: guardSpreadsheetText(term.timezone),
    启用: yesNo(term.enabled),
    在普通日历中显示: yesNo(term.showInCalendar),
    学期提醒提前分钟: String(term.reminderMinutesBefore),
  };
}

function periodCells({ term }: TermRecords): readonly Cells<(typeof periodColumns)[number]>[] {
  return term.periods.map(({ index, name, start, end }) => ({
    节次序号: String(index),
    节次名称: guardSpreadsheetText(name),
    开始时间: start,
    结束时间: end,
  }));
}

type CodedCourse = ReturnType<typeof codedCourses>[number];

/** The courses and their rules with codes. These are for people who look into a file, and mean nothing outside it. */
function codedCourses({ term, courses }: TermRecords) {
  // Counts on across the courses, so a rule's code is unique in the file: if the first course has
  // R001 to R003, the second starts with R004. Sorting comes before the codes, so these follow the
  // names, and it works on the array that map has made, not on the caller's.
  let rules = 0;
  return courses
    .map(course => fitCourse(course, term)) // Readers refuse a rule that does not fit.
    .sort((a, b) => compareTexts(a.name, b.name))
    .map((course, at) => ({
      course,
      code: codeOf('C', at + 1),
      rules: course.meetings.map(meeting => ({ meeting, code: codeOf('R', ++rules) })),
    }));
}

function codeOf(letter: string, number: number): string {
  // Pads to three digits without cutting: 7 gives C007, and 1000 gives C1000.
  return letter + String(number).padStart(3, '0');
}

/** The rows of a course: one for each of its rules, or one without any. */
function courseCells({ course, code, rules }: CodedCourse): readonly Cells<(typeof courseColumns)[number]>[] {
  // The cells about the rule are empty here and are overwritten for a course with rules, whose own
  // cells are repeated on each row.
  const ofCourse = {
    课程编号: code,
    '课程标识（勿修改）': course.uuid,
    课程名称: guardSpreadsheetText(course.name),
    任课教师: guardSpreadsheetText(course.teacher),
    默认地点: guardSpreadsheetText(course.defaultLocation),
    颜色: course.colorArgb.replace('#', '').toUpperCase(),
    提醒分钟: course.remindersMinutesBefore.join(','),
    课程备注: guardSpreadsheetText(course.notes),
    启用: yesNo(course.enabled),
    跳过节假日: yesNo(course.skipHolidays),
    规则编号: '',
    '规则标识（勿修改）': '',
    上课星期: '',
    开始节次: '',
    结束节次: '',
    上课周次: '',
    本时段地点: '',
  };
  // Without this row a course that has no rules would be lost from the file.
  if (rules.length === 0) return [ofCourse];
  // The mask 1101 is written as 1-2,4. For 0000 the list is empty and 0 is written, which is read
  // as a mask and filled up with zeros.
  return rules.map(({ meeting, code: ruleCode }) => ({
    ...ofCourse,
    规则编号: ruleCode,
    '规则标识（勿修改）': meeting.uuid,
    上课星期: weekdayLabel(meeting.weekday, '周'),
    开始节次: String(meeting.startPeriod),
    结束节次: String(meeting.endPeriod),
    // An empty cell means every week.
    上课周次: formatWeekList(meeting.weekMask) || '0',
    本时段地点: guardSpreadsheetText(meeting.location),
  }));
}

function exceptionCells(
  { term, exceptions }: TermRecords,
  courses: readonly CodedCourse[],
): readonly Cells<(typeof exceptionColumns)[number]>[] {
  // Gives one row or none for an exception, which flatMap joins into one table.
  return exceptions.flatMap(exception => {
    const { action, originalDate, targetStartPeriod, targetEndPeriod } = exception;
    const course = courses.find(one => one.course.uuid === exception.courseUuid);
    const adjusted = course && ruleOfAdjusted(term, course.course, exception);
    const rule = course?.rules.find(one => one.meeting.uuid === adjusted?.uuid);
    // A row refers to its rule by code. An exception whose course or rule is not found has no code
    // to write and is left out.
    if (!course || !rule) return [];
    // Whoever reads the file wants a day for each 调课, also for one that stays on its own.
    const targetDate = exception.targetDate ?? (action === 'reschedule' ? originalDate : null);
    return {
      课程编号: course.code,
      规则编号: rule.code,
      原上课日期: originalDate.formatDateKey(),
      处理方式: exceptionActionNames[action],
      目标日期: targetDate?.formatDateKey() ?? '',
      目标开始节次: String(targetStartPeriod ?? ''),
      目标结束节次: String(targetEndPeriod ?? ''),
      目标地点: guardSpreadsheetText(exception.targetLocation),
      原因: guardSpreadsheetText(exception.reason),
      保留提醒: yesNo(exception.keepReminders),
    };
  });
}

function yesNo(value: boolean): string {
  return value ? '是' : '否';
}
