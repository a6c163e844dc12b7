/*
 * Builds one small term by hand and checks the texts that people see in its files: the week as a
 * grid and as a list, the tables about the term, and then the finished CSV text and workbook. The
 * records at the top are shared by the tests, and are chosen to hold awkward cases. Where a test
 * needs something else, it spreads the shared week into a new object, so the tests do not depend
 * on their order.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { xmlElements } from '../../base/xml/xml_elements.ts';
import { ZipReader } from '../../base/zip/zip_reader.ts';
import { Course, CourseMeeting } from '../data/course.ts';
import { CourseException } from '../data/course_exception.ts';
import { defaultPeriods, Timetable } from '../data/timetable.ts';
import { expandCourseOccurrences } from '../lessons_of_days/course_occurrence.ts';
import {
  buildCourseDetailRows,
  buildExceptionRows,
  buildPeriodRows,
  buildTermInfoRows,
  reminderOffsetText,
} from './term_tables.ts';
import { buildCompleteTimetableCsv } from './timetable_csv_file.ts';
import type { TimetableExport } from './timetable_export.ts';
import { buildTimetableWorkbook } from './timetable_workbook.ts';
import { buildWeekGridRows, buildWeeklyLessonRows } from './week_tables.ts';

const monday = DateTime.wall(2025, 9, 1);
/**
 * Four weeks from Monday 2025-09-01 end on 2025-09-28. The third period has no times, so texts
 * about it have to do without them.
 */
const term = new Timetable({
  uuid: 'term',
  name: '高一',
  termStart: monday,
  totalWeeks: 4,
  periods: [
    ...defaultPeriods.slice(0, 2),
    ...defaultPeriods.slice(2, 3).map(period => period.copyWith({ start: '', end: '' })),
  ],
});
/**
 * The first name looks like a formula and its teacher is a single space. The second course is
 * disabled, has a rule for no week, and uses the rule uuid a again, so a rule is found by course
 * and rule together.
 */
const courses = [
  new Course({
    uuid: 'math',
    timetableUuid: 'term',
    name: '=数学',
    teacher: ' ',
    notes: '带尺子',
    colorArgb: '#4c8ee8',
    remindersMinutesBefore: [],
    meetings: [
      new CourseMeeting({ uuid: 'a', weekday: 1, startPeriod: 1, endPeriod: 2, weekMask: '1111' }),
      new CourseMeeting({
        uuid: 'b',
        weekday: 3,
        startPeriod: 3,
        endPeriod: 3,
        weekMask: '1101',
        location: '302',
      }),
      new CourseMeeting({ uuid: 'c', weekday: 6, startPeriod: 1, endPeriod: 1, weekMask: '1000' }),
    ],
  }),
  new Course({
    uuid: 'art',
    timetableUuid: 'term',
    name: 'Art',
    teacher: '王老师',
    enabled: false,
    meetings: [new CourseMeeting({ uuid: 'a', weekMask: '0000' })],
  }),
];
const adjustment = { courseUuid: 'math', originalDate: monday };
/**
 * The first moves Wednesday's lesson of period 3 to periods 1 and 2 on Monday, where another
 * lesson already is. The second belongs to a course that does not exist, and the third names
 * period 9 in a term of three.
 */
const exceptions = [
  new CourseException({
    ...adjustment,
    uuid: 'x',
    meetingUuid: 'b',
    originalDate: monday.addDays(2),
    action: 'reschedule',
    targetDate: monday,
    targetStartPeriod: 1,
    targetEndPeriod: 2,
    reason: '运动会',
  }),
  new CourseException({ ...adjustment, uuid: 'y', courseUuid: 'gone', keepReminders: false }),
  new CourseException({ ...adjustment, uuid: 'z', action: 'override', targetStartPeriod: 9 }),
];
/**
 * Lessons are expanded for all seven days but only Monday and Wednesday are shown, so the one on
 * Saturday has to be left out of the tables and of the count.
 */
const week: TimetableExport = {
  ...{ term, courses, exceptions, weekStart: monday, showDates: true },
  weekdays: new Set([1, 3]),
  lessons: expandCourseOccurrences({
    ...{ term, courses, adjustments: exceptions, firstDay: monday, lastDay: monday.addDays(6) },
    statutoryDays: { statutoryDayMark: () => '' },
  }),
};

test('a week as people read it', () => {
  // Both lessons start in period 1 on Monday and share a cell, split by the drawn line. The
  // teacher of one space leaves no line.
  const both = '=数学\n带尺子\n第1—2节\n────\n=数学\n302\n带尺子\n第1—2节\n调课';
  expect(buildWeekGridRows(week)).toEqual([
    ['高一课程表'],
    ['第 1 周 · 2025-09-01—2025-09-07 · 2 节课程'],
    [],
    ['节次', '周一\n9/1', '周三\n9/3'],
    ['第1节\n08:00—08:45', both, ''],
    ['第2节\n08:50—09:35', '', ''],
    ['第3节', '', ''],
  ]);
  // 28 days later is the fifth week of a term of four, so the line has dates but no week number.
  const later = { ...week, weekStart: monday.addDays(28), lessons: [] };
  expect(buildWeekGridRows(later)[1]).toEqual(['2025-09-29—2025-10-05 · 0 节课程']);
  // Without dates the second row stays as an empty text, so the rows below keep their places.
  const withoutDates = buildWeekGridRows({ ...week, showDates: false });
  expect([withoutDates[1], withoutDates[3]]).toEqual([[''], ['节次', '周一', '周三']]);

  // Unlike the grid, this table keeps the teacher's space as it is.
  expect(buildWeeklyLessonRows(week)).toEqual([
    ['日期', '星期', '节次', '时间', '课程名称', '任课教师', '地点', '课程备注', '状态'],
    ['2025-09-01', '周一', '第1—2节', '08:00—09:35', '=数学', ' ', '', '带尺子', '正常'],
    ['2025-09-01', '周一', '第1—2节', '08:00—09:35', '=数学', ' ', '302', '带尺子', '调课'],
  ]);
  expect(buildWeeklyLessonRows({ ...later, showDates: false })[1]).toEqual([
    '本周暂无课程',
    ...Array(7).fill(''),
  ]);
});

test('a term as people read it', () => {
  // An unknown course still gets a row here, while the tables for the import leave it out. The
  // target in period 9 gives an empty text.
  expect(buildExceptionRows(week).slice(1)).toEqual([
    ['=数学', '2025-09-03 周三', '调课', '2025-09-01 周一 · 第1—2节 08:00—09:35', '', '运动会', '是'],
    ['未知课程', '2025-09-01 周一', '停课', '—', '', '', '否'],
    ['=数学', '2025-09-01 周一', '覆盖', '', '', '', '是'],
  ]);
  const rules = [
    '周一 第1—2节 08:00—09:35 · 每周',
    '周三 第3节 · 第1-2,4周 · 302',
    '周六 第1节 08:00—08:45 · 第1周',
  ];
  expect(buildCourseDetailRows(week).slice(1)).toEqual([
    ['=数学', ' ', '', rules.join('\n'), '不提醒', '带尺子', '启用'],
    ['Art', '王老师', '', '周一 第1节 08:00—08:45 · 未设置周次', '提前 15 分钟', '', '停用'],
  ]);
  expect([0, 45, 120, 1440, 2880].map(reminderOffsetText)).toEqual([
    ...['上课时', '提前 45 分钟', '提前 2 小时', '提前 1 天', '提前 2 天'],
  ]);
  // The disabled course, its rule without weeks and the exception of the unknown course are
  // counted too: 3 and 1 rules make 4.
  expect(Object.fromEntries(buildTermInfoRows(week))).toEqual({
    项目: '内容',
    学期名称: '高一',
    学期日期: '2025-09-01—2025-09-28',
    学期周数: '4 周',
    每周开始: '周一',
    课程时区: '上海 (UTC+08:00)',
    节次数量: '3 节',
    课程数量: '2 门',
    上课安排: '4 条',
    调课停课: '3 条',
  });
  expect(buildPeriodRows(week).slice(1)).toEqual([
    ['1', '第1节', '08:00', '08:45', '45 分钟'],
    ['2', '第2节', '08:50', '09:35', '45 分钟'],
    ['3', '第3节', '', '', ''],
  ]);
});

test('no text of a CSV file is a formula', async () => {
  const text = await buildCompleteTimetableCsv({ ...week, term: term.copyWith({ name: '@高一' }) });
  expect(text).toMatch(/^'@高一课程表\r\n/);
  expect(text).toContain(`08:00—09:35,'=数学,`);
});

test.each([
  [true, 'FFE2EDFB'],
  [false, 'FFFFFFFF'],
])('a workbook has room for long texts, and colours of courses: %s', async (showCourseColors, color) => {
  const zip = new ZipReader(await buildTimetableWorkbook({ ...week, showCourseColors, fontSize: 14 }));
  // A part that is not found reads as an empty text, because decode takes undefined but not null.
  const read = async (path: string, name: string) => [
    ...xmlElements(new TextDecoder().decode((await zip.read(path)) ?? undefined), name),
  ];
  const rows = await read('xl/worksheets/sheet1.xml', 'row');
  // The first four rows are title, subtitle, a gap and the heads, so these are the heights of the
  // three periods.
  const heights = rows.slice(4).map(row => Number(row.attribute('ht')));
  // The shared cell on Monday has nine lines of 14 points, so its row must be higher than 126. The
  // rows without lessons keep the least height, 66.
  const nineLines = expect.toSatisfy(height => height > 9 * 14);
  expect(heights).toEqual([nineLines, 66, 66]);
  // The cell's s attribute is a place in the list of formats, and the format's fillId is a place
  // in the list of fills, so the colour is found in two steps.
  const style = rows[4]?.elements('c')[1]?.attribute('s');
  const [formats] = await read('xl/styles.xml', 'cellXfs');
  const fill = formats?.elements('xf')[Number(style)]?.attribute('fillId');
  const fills = await read('xl/styles.xml', 'fill');
  expect(fills[Number(fill)]?.elements('fgColor')[0]?.attribute('rgb')).toBe(color);
});
