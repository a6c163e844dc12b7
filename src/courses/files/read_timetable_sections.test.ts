/*
 * Checks the reading of a timetable by building the tables of a small term once, altering one cell
 * or column through readWith and reading the result. Some alterations refuse the whole file,
 * others only skip an adjustment with a warning or fall back to a default. The last tests call the
 * readers of cells and week lists directly, with the looser forms that people and spreadsheets
 * produce.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { Course, CourseMeeting } from '../data/course.ts';
import { CourseException } from '../data/course_exception.ts';
import { Timetable } from '../data/timetable.ts';
import type { ImportedTimetable } from './imported_timetable.ts';
import {
  normalizeClockText,
  normalizeColorArgb,
  parseExceptionAction,
  parseReminderMinutesList,
  parseSheetDate,
  parseWeekdayText,
} from './read_cells.ts';
import { readTimetableSections } from './read_timetable_sections.ts';
import { buildTimetableSections, type SectionName } from './timetable_sections.ts';
import { formatWeekList, parseWeekExpression } from './week_list.ts';

const day = DateTime.wall(2025, 9, 1);
const meetings = ['a', 'b'].map(uuid => new CourseMeeting({ uuid, weekMask: '1'.repeat(16) }));
/**
 * In the course table 体育, which has no meetings, takes the first row below the header as C001. 数学
 * follows as C002 with one row for each of its two meetings, so cases that need a rule name row 2
 * or 3.
 */
const written = buildTimetableSections({
  term: new Timetable({ uuid: 'term', name: '高一', termStart: day, totalWeeks: 16 }),
  courses: [
    new Course({ uuid: 'math', name: '数学', meetings }),
    new Course({ uuid: 'pe', name: '体育', meetings: [] }),
  ],
  exceptions: ['a', 'b'].map(
    meetingUuid => new CourseException({ uuid: 'x', courseUuid: 'math', meetingUuid, originalDate: day }),
  ),
});

/**
 * Reads a term with another text in one cell: in the first row below the header unless a row is named. Null takes the
 * column away.
 */
function readWith(
  section: SectionName,
  column: string,
  text: string | null,
  at = 1,
): Promise<ImportedTimetable> {
  // The rows are copied along with the list, since the tests share the written tables and a change
  // in place would leak into the next case.
  const rows = (written.get(section) ?? []).map(row => [...row]);
  // The term table holds a key and its value in each row, so there the column argument picks a row
  // and the text goes into cell 1. In the other tables it is looked up in the header.
  const place = section === '学期信息' ? 1 : (rows[0]?.indexOf(column) ?? -1);
  const row = section === '学期信息' ? rows.findIndex(([key]) => key === column) : at;
  if (text === null) {
    if (section === '学期信息') rows.splice(row, 1);
    else for (const cells of rows) cells.splice(place, 1);
  } else if (rows[row]) rows[row][place] = text;
  // In the Map constructor a later entry replaces an earlier one with the same key, so the altered
  // table takes the place of the written one.
  return readTimetableSections(new Map([...written, [section, rows]]));
}

// The row numbers in the messages count the header as row 1, so they are one above the index given
// to readWith: index 2 is reported as row 3.
test.each<[SectionName, string, string | null, string, number?]>([
  ['学期信息', '格式版本', '2', '课程表文件版本 2 高于当前支持版本，请升级Corvel日历'],
  ['学期信息', '格式版本', null, '学期信息中的格式版本无效'],
  ['学期信息', '学期名称', ' ', '学期名称不能为空'],
  ['学期信息', '开学日期', '2025/09/01', '开学日期格式不正确，请使用 yyyy-MM-dd'],
  ['学期信息', '结束日期', '2025-08-31', '结束日期格式不正确，请检查学期日期'],
  ['学期信息', '学期周数', '61', '学期周数应为 1—60 周'],
  ['学期信息', '每周开始', '', '“每周开始”应填写周一至周日'],
  ['学期信息', '学期提醒提前分钟', '-3', '学期提醒提前分钟无效'],
  ['节次时间', '节次序号', '2', '节次时间第 3 行的节次序号无效或重复'],
  ['节次时间', '节次序号', '11', '节次序号必须从 1 开始连续排列'],
  ['节次时间', '结束时间', '7:00', '第1节的结束时间必须晚于开始时间'],
  ['课程安排', '上课周次', null, '“课程安排”缺少“上课周次”列'],
  ['课程安排', '课程名称', '', '课程安排第 2 行缺少课程编号或课程名称'],
  ['课程安排', '课程编号', 'C002', '课程编号 C002 对应了多个数据标识'],
  ['课程安排', '课程标识（勿修改）', 'math', '课程安排第 3 行的课程标识重复'],
  ['课程安排', '课程名称', '语文', '课程编号 C002 对应了多个不同的课程名称', 2],
  ['课程安排', '规则编号', '', '课程安排第 3 行的规则编号为空', 2],
  ['课程安排', '规则编号', 'R001', '课程安排第 4 行的规则编号或规则标识重复', 3],
  ['课程安排', '规则标识（勿修改）', 'a', '课程安排第 4 行的规则编号或规则标识重复', 3],
  ['课程安排', '上课星期', '周天', '课程安排第 3 行的星期或节次范围无效', 2],
  ['课程安排', '结束节次', '11', '课程安排第 3 行的星期或节次范围无效', 2],
])('in %s, %s %j is refused', async (section, column, text, message, at) => {
  await expect(readWith(section, column, text, at)).rejects.toThrow(message);
});

test.each<[string, string, string]>([
  ['课程编号', 'C009', '找不到对应课程或上课规则'],
  ['处理方式', '换课', '的日期或处理方式无效'],
  ['处理方式', '调课', '缺少目标日期'],
  ['目标结束节次', '11', '的目标节次无效'],
])('an adjustment whose %s is %s is left out', async (column, text, problem) => {
  // Only the first of the two adjustments is spoiled. The other must still come through, and its
  // id ends in 2 although it is the only one left, so the number is not a count of those kept.
  const { exceptions, warnings } = await readWith('调课停课', column, text);
  expect(warnings).toEqual([`调课停课第 2 行${problem}，已跳过`]);
  expect(exceptions.map(({ uuid }) => uuid)).toEqual(['imported_exception_2']);
});

test('a table may lack what only this app needs', async () => {
  expect((await readWith('课程安排', '跳过节假日', null)).courses.map(course => course.skipHolidays)).toEqual(
    [false, false],
  );
  // Without the column of rule ids, the rule numbers R001 and R002 serve as the uuids of the
  // meetings.
  const { courses } = await readWith('课程安排', '规则标识（勿修改）', null);
  expect(courses.flatMap(course => course.meetings.map(({ uuid }) => uuid))).toEqual(['R001', 'R002']);
  expect((await readWith('学期信息', '学期提醒提前分钟', null)).timetable.reminderMinutesBefore).toBe(-2);
});

const dateOf = (cell: string) => parseSheetDate(cell)?.formatDateKey();

// A part of a day is rounded to whole minutes: 0.3333333 of 1440 is just under 480, which gives
// 08:00. In 45901.4 the fraction is dropped and the day stays. Keys written as numbers still reach
// the reader as text, because Object.keys gives strings.
test.each<[(cell: string) => unknown, Record<string, unknown>]>([
  [dateOf, { '2025-09-01': '2025-09-01', 20250901: '2025-09-01', '45901.4': '2025-09-01' }],
  [dateOf, { '2025-09-01T23:00-05:00': '2025-09-02', '2025-02-30': undefined, '': undefined }],
  [normalizeClockText, { '8:00': '08:00', '08:00:00': '08:00', '0.3333333': '08:00', '4.1666E-2': '01:00' }],
  [normalizeClockText, { 八点: '八点', '24:00': '24:00', '': '' }],
  [parseWeekdayText, { 星期三: 3, 周三: 3, 3: 3, 周天: null, 8: null }],
  [normalizeColorArgb, { '#4c8ee8': 'FF4C8EE8', '80ff0000': '80FF0000', red: 'FF4C8EE8' }],
  [parseReminderMinutesList, { '30, 10；10 abc 20000': [10, 30], '': [] }],
  [parseExceptionAction, { CANCEL: 'cancel', 停课: 'cancel', 覆盖: 'override', 换: null }],
])('cells in other forms: %o', (read, cells) => {
  expect(Object.fromEntries(Object.keys(cells).map(cell => [cell, read(cell)]))).toEqual(cells);
});

// The text 11 means week 11, while 0011 is taken as a mask that holds weeks 3 and 4. A single 0
// gives no weeks and is not refused.
test.each([
  ['每周', '1-16'],
  ['单周', '1,3,5,7,9,11,13,15'],
  ['双周', '2,4,6,8,10,12,14,16'],
  ['1-4, 6', '1-4,6'],
  ['3至5；16', '3-5,16'],
  ['0011', '3-4'],
  ['10', '10'],
  ['11', '11'],
  ['0', ''],
])('the weeks %s are %s', (text, weeks) => {
  expect(formatWeekList(parseWeekExpression(text, 16))).toBe(weeks);
});

// The range 5-3 is refused although both ends lie within the term, because it runs backwards. A
// comma alone names no week and counts as empty.
test.each([
  ['5-3', '上课周次“5-3”超出 1—16 周'],
  ['17', '上课周次“17”无效'],
  ['abc', '上课周次“abc”无效'],
  [',', '上课周次不能为空'],
])('the weeks %s are refused', (text, message) => {
  expect(() => parseWeekExpression(text, 16)).toThrow(message);
});
