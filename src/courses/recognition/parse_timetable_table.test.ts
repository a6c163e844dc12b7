/*
 * Tests the reading of single cells with `parseCourseCell` and of whole tables with
 * `parseTimetableTable`. Both results are turned into short texts, so that a case fits on a line
 * or two and a failure shows which part was misread.
 */
import { expect, test } from 'vitest';
import { describeWeekPattern } from '../grid/describe_week_pattern.ts';
import { parseCourseCell } from './parse_course_cell.ts';
import { parseTimetableTable } from './parse_timetable_table.ts';

/** Reads a cell as "高等数学 | 张三 | A305 | 每周 | notes"; null for what is no course. */
function read(text: string, weekCount = 16): string | null {
  const course = parseCourseCell(text, weekCount);
  if (!course) return null;
  const { name, teacher, location, notes, weekMask } = course;
  // Cuts empty fields only at the end. Those in the middle keep their place, as in "高等数学 |  |  |
  // 每周".
  return [name, teacher, location, describeWeekPattern(weekMask), notes].join(' | ').replace(/[ |]+$/, '');
}

// A bare name such as 李建国 stays in the notes, since only a label like 教师： or a following 老师 marks
// a teacher. 教一201 stays there too, because a number right after a Chinese character is no room by
// itself, while 信息楼B402 is found by its 楼 and 二教201 by its label. The name of 51 characters is one
// over the limit.
test.each([
  ['高等数学\n张三老师\nA305', '高等数学 | 张三 | A305 | 每周'],
  ['大学英语 教师：李四 地点：二教201 (单)', '大学英语 | 李四 | 二教201 | 单周'],
  ['高等数学A\n1-16周\n李建国\n教一201', '高等数学A |  |  | 每周 | 李建国 · 教一201'],
  ['数据结构\n1-3周陈晓东\n信息楼B402', '数据结构 |  | 信息楼B402 | 1、2、3周 | 陈晓东'],
  // A week, a day and a period beside a course make no heading of it.
  ['高等数学\r第1-8周\r302', '高等数学 |  | 302 | 1、2、3、4、5、6、7、8周'],
  ['线性代数 第14-16周 三教201', '线性代数 |  |  | 14、15、16周 | 三教201'],
  ['高等数学(1-2节)1-16周', '高等数学 |  |  | 每周'],
  ['大学物理\n周天成\n第3、4节', '大学物理 |  |  | 每周 | 周天成'],
  ['二十四节气与农时\n5,7,9周', '二十四节气与农时 |  |  | 5、7、9周'],
  ['形势与政策\n第1-16周 双周', '形势与政策 |  |  | 双周'],
  ['形势与政策\n1-30周(单双周)', '形势与政策 |  |  | 每周'],
  ['大学英语（1-3周）', '大学英语 |  |  | 1、2、3周'],
  ['数据结构\n1-5(单周)\nB402', '数据结构 |  | B402 | 1、3、5周'],
  ['数据结构\n2-6双周\nB402', '数据结构 |  | B402 | 2、4、6周'],
  ['数据结构\n1-3(周)[01-02节]\nB402', '数据结构 |  | B402 | 1、2、3周'],
  ['周一', null],
  ['3月12日 星期四', null],
  ['第3节', null],
  ['第3-4节 10:00-11:40', null],
  ['1-16周', null],
  ['08:00 升旗', null],
  ['很'.repeat(51), null],
  [' ', null],
])('the cell %j is %s', (text, expected) => {
  expect(read(text)).toBe(expected);
});

/** The lessons of a table whose rows are texts: "周一 第1节 ..." by the names of the periods. */
function lessonsOf(rows: readonly string[], weekCount = 16) {
  // A comma parts the cells and a slash stands for a line break, so 语文/李老师 is one cell of two
  // lines.
  const table = rows.map(row => row.split(',').map(cell => cell.trim().replaceAll('/', '\n')));
  const { courses, periods, messages } = parseTimetableTable(table, weekCount);
  // Lessons count periods from 1, the array from 0.
  const nameOf = (index: number) => periods[index - 1]?.name;
  // Lessons come course by course, in the order in which the courses first appear, not by day.
  // That is why both lessons of 体育 stand before 数学 in the second case.
  return {
    lessons: courses.flatMap(({ course: { name, teacher, meetings } }) =>
      meetings.map(({ weekday, startPeriod, endPeriod }) =>
        `${weekday} ${nameOf(startPeriod)}—${nameOf(endPeriod)} ${name} ${teacher}`.trim(),
      ),
    ),
    periods: periods.map(({ name, start, end }) => `${name} ${start}-${end}`),
    messages,
  };
}

// In the case with teacher rows, the line with 王五老师 and (赵六) fits both courses above it, so it
// gives them teachers and the period its time. The last line names two teachers where only one
// course stands above, so it is dropped and 语文 stays without a teacher. The table with 周一 and 单价
// is refused because a timetable needs at least two weekdays.
test.each<[string, string[], string[], string[], string[]?]>([
  [
    'days beside one another',
    [
      '2026年第1学期,2026年第1学期,2026年第1学期,2026年第1学期',
      '节次,星期一,星期二,星期三',
      '第1-2节 08:00-09:40,语文/李老师,数学,',
      '第3-4节 10:00-11:40,语文/李老师,,数学',
    ],
    ['1 第1-2节—第3-4节 语文 李', '2 第1-2节—第1-2节 数学', '3 第3-4节—第3-4节 数学'],
    ['第1-2节 08:00-09:40', '第3-4节 10:00-11:40'],
  ],
  [
    'days below one another',
    [',1 8:00-8:45,2 8:55-9:40,3', '周一,语文,语文,', '周二,,数学,', '周三,体育,,体育'],
    ['1 第1节—第2节 语文', '3 第1节—第1节 体育', '3 第3节—第3节 体育', '2 第2节—第2节 数学'],
    ['第1节 08:00-08:45', '第2节 08:55-09:40', '第3节 -'],
  ],
  [
    'a break with a name, and lines that hold no course',
    [
      '上午,节次,Mon 3/12,Tue 3/13',
      '上午,第一节,语文,数学',
      '上午,,,',
      '午休 12:00-13:30,,午休,午休',
      '下午,第二节,语文,',
    ],
    [
      '1 第1节—第1节 语文',
      '1 第2节—第2节 语文',
      '2 第1节—第1节 数学',
      '1 午休—午休 午休',
      '2 午休—午休 午休',
    ],
    ['第1节 -', '午休 12:00-13:30', '第2节 -'],
    ['已按原表顺序保留午休等活动，可在导入前调整。'],
  ],
  [
    'free periods, also where a label stands beside two lines',
    [
      ',周一,周二',
      '上午 第1节,,',
      '上午 第2节,语文,',
      '上午 第2节,,',
      '下午 第1节,,',
      '下午 第1节,,语文',
      '合计,1,1',
    ],
    ['1 第2节—第2节 语文', '2 第1节—第1节 语文'],
    ['第1节 -', '第2节 -', '第1节 -'],
  ],
  [
    'teachers in a row of their own',
    [',周一,周二', '第1节,语文,数学', '08:00-08:45,王五老师,(赵六)', '第2节,语文,', ',李四老师,孙七老师'],
    ['1 第1节—第1节 语文 王五', '2 第1节—第1节 数学 赵六', '1 第2节—第2节 语文'],
    ['第1节 08:00-08:45', '第2节 -'],
  ],
  ['no timetable', [',周一,单价', '1,苹果,3'], [], []],
  ['nothing', [], [], []],
])('a table with %s', (_, rows, lessons, periods, messages = []) => {
  // A case without a fifth entry expects that there are no messages.
  expect(lessonsOf(rows)).toEqual({ lessons, periods, messages });
});
