/*
 * Checks readTimetable from the words of a picture to its lessons and row labels, without any
 * picture being read. The words come either from recorded files or from small tables that are
 * built in the tests with round measures. Both kinds have the form that the picture reader gives,
 * so the same path serves them. Lessons are compared as short sorted lines, which makes the order
 * of the result irrelevant.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import type { PictureWord, Point } from '../picture_reader.ts';
import { readTimetable } from './read_timetable.ts';

/** Words as they were read from a picture: a text, its four corners and the four places where its cell ends. */
function recorded(name: string): readonly PictureWord[] {
  const text = readFileSync(new URL(`../../../tests/pictures/${name}.tsv`, import.meta.url), 'utf8');
  // Without the trim, a newline at the end of the file would become a word with no corners.
  return text
    .trim()
    .split('\n')
    .map(line => {
      // A line holds the text and then eight points, parted by tabs: "12,34" becomes [12, 34]. The
      // first four are the corners, the rest the edges.
      const [words = '', ...points] = line.split('\t');
      const places = points.map(point => point.split(',').map(Number) as unknown as Point);
      const [corners, edges] = [places.slice(0, 4), places.slice(4)] as unknown as [Corners, Corners];
      return { words, corners, edges };
    });
}

type Corners = PictureWord['corners'];

/** A line for each cell, such as "1, 3-4: 线性代数 3-14周". */
function lessonsIn(words: readonly PictureWord[]): readonly string[] {
  // Row 0 holds the days and column 0 the periods, so both are left out. Ends are exclusive:
  // row_start 3 and row_end 5 give "3-4".
  return readTimetable(words)
    .filter(({ row_start, col_start }) => row_start > 0 && col_start > 0)
    .toSorted((a, b) => a.col_start - b.col_start || a.row_start - b.row_start)
    .map(
      ({ row_start, row_end, col_start, words }) =>
        `${col_start}, ${row_start}-${row_end - 1}: ${words.replaceAll('\n', ' ')}`,
    );
}

test('a photographed timetable gives its lessons, each in its periods', () => {
  const words = recorded('photographed_timetable');
  const labels = readTimetable(words).filter(({ col_start }) => col_start === 0);
  expect(labels.map(label => label.words)).toEqual([
    '第1-2节 08:00-09:40',
    '第3-4节 10:00-11:40',
    '第5-6节 14:00-15:40',
    '第7-8节 16:00-17:40',
  ]);
  // The numbers are rows, not periods: "2-2" is the second label, 第3-4节.
  expect(lessonsIn(words)).toEqual([
    '1, 1-1: 高等数学A 1-16周 李建国 教一201',
    '1, 2-2: 线性代数 3-14周 赵敏 教二108',
    '1, 3-3: 体育（篮球） 1-16周 刘强 东操场',
    '2, 1-1: 大学英语 1-16周（单） 王芳 外语楼305',
    '2, 2-2: 程序设计基础 1-16周 孙伟 机房3',
    '2, 4-4: 形势与政策 5,7,9周 何静 教一报告厅',
    '3, 2-2: 大学物理 1-16周 周丽华 理科楼210',
    '3, 3-3: 程序设计实验 2-16周（双） 孙伟 机房3',
    '4, 1-1: 高等数学A 1-16周 李建国 教一201',
    '4, 3-3: 大学英语听说 1-8周 王芳 语音室2',
    '4, 4-4: 中国近现代史纲要 1-16周 郑海涛 教二301',
    '5, 1-1: 数据结构 1-12周 陈晓东 信息楼B402',
    '5, 2-2: 思想道德与法治 1-16周（双） 吴刚 教三大阶梯',
  ]);
});

test('on a phone lessons reach over several periods, and their texts are wrapped', () => {
  const words = recorded('phone_timetable');
  const lessons = [
    '1, 1-2: 高等数学 教一201',
    '1, 5-7: 程序设计基础 机房3',
    '2, 3-4: 大学英语 外语楼305',
    '3, 1-2: 数据结构 信息楼B402',
    '4, 5-6: 大学物理实验 理科楼210',
    '5, 1-2: 线性代数 教二108',
    '5, 7-8: 体育 东操场',
  ];
  // Only words that are exactly these digits go, so the lessons stay. findRows can add a row above
  // where there is room, and rows below as far as a later time reaches.
  expect(lessonsIn(words)).toEqual(lessons);
  // Digits that stand alone are easily overlooked.
  expect(lessonsIn(words.filter(word => !['1', '7', '8'].includes(word.words)))).toEqual(lessons);
});

/** Lines of text in a table with cells of 200 by 100, or without any lines between them. */
function cell(
  text: string,
  column: number,
  row: number,
  columns = 1,
  hasLines = true,
): readonly PictureWord[] {
  // Without lines every word gets the same edges, so only its position tells where it belongs.
  const [left, top, right, bottom] = hasLines
    ? [column * 200, row * 100, (column + columns) * 200, (row + 1) * 100]
    : [0, 0, 2000, 2000];
  const middle = (column + columns / 2) * 200;
  return text.split(' ').map((words, index) => {
    const [half, y] = [words.length * 10, row * 100 + 10 + index * 25];
    const [start, end, x] = [middle - half, middle + half, middle];
    const corners = [
      [start, y],
      [end, y],
      [end, y + 20],
      [start, y + 20],
    ] as const;
    // The order is left, above, right, below: flatten takes x from the first and third, y from the
    // others.
    return {
      words,
      corners,
      edges: [
        [left, y + 10],
        [x, top],
        [right, y + 10],
        [x, bottom],
      ],
    };
  });
}

test('days may stand one below the other, breaks reach over all days, and lines may be missing', () => {
  // Here the periods run across, yet the result has days as columns again: 英语 stands below 第3-4节
  // and beside 周一, which gives "1, 2-2".
  const down = [
    ...[cell('第1-2节', 1, 0), cell('第3-4节', 2, 0), cell('周一', 0, 1), cell('周二', 0, 2)],
    ...[cell('英语 1-8周', 2, 1), cell('物理', 1, 2)],
  ].flat();
  expect(lessonsIn(down)).toEqual(['1, 2-2: 英语 1-8周', '2, 1-1: 物理']);

  const days = ['周一', '周二', '周三'].flatMap((day, index) => cell(day, index + 1, 0));
  // The break takes row 2, so period 2 becomes row 3. Its cell over three days is expected once,
  // at the first.
  const withBreak = [
    cell('1', 0, 1),
    cell('午休 12:00-13:30', 0, 2),
    cell('2', 0, 3),
    cell('午休', 1, 2, 3),
    cell('物理', 2, 3),
  ];
  expect(lessonsIn([...days, ...withBreak.flat()])).toEqual(['1, 2-2: 午休', '2, 3-3: 物理']);
  const labels = readTimetable([...days, ...withBreak.flat()]).filter(({ col_start }) => col_start === 0);
  expect(labels.map(label => label.words)).toEqual(['第1节', '午休 12:00-13:30', '第2节']);

  const plain = ['周一', '周二', '周三'].flatMap((day, index) => cell(day, index + 1, 0, 1, false));
  const lessons = [cell('1', 0, 1, 1, false), cell('2', 0, 2, 1, false), cell('英语 1-8周', 1, 1, 1, false)];
  // 物理 and 周丽华 are 5 apart, but 55 lie between 1-8周 and 物理, which belong to different rows.
  const more = [cell('3', 0, 3, 1, false), cell('物理 周丽华', 1, 2, 1, false), cell('语文', 3, 2, 1, false)];
  expect(lessonsIn([...plain, ...lessons.flat(), ...more.flat()])).toEqual([
    '1, 1-1: 英语 1-8周',
    '1, 2-2: 物理 周丽华',
    '3, 2-2: 语文',
  ]);
});

test('a notice holds no timetable', () => {
  expect(readTimetable(recorded('notice'))).toEqual([]);
});
