import type { PictureWord } from '../picture_reader.ts';
import { textOfCell } from './cell_text.ts';
import { type FlatWord, flatten, holds, middleOf, turn } from './flat_words.ts';
import { findRows, type PeriodRow } from './period_rows.ts';
import { type DayColumn, type DayHeader, findDays } from './weekdays.ts';

/** Rows and columns are counted from 0; a cell ends before `row_end` and `col_end`. */
export interface TableCell {
  readonly row_start: number;
  readonly row_end: number;
  readonly col_start: number;
  readonly col_end: number;
  readonly words: string;
}

/** A part of a list. It ends before `end`. */
type Span = readonly [start: number, end: number];

interface Lesson {
  readonly words: readonly FlatWord[];
  readonly days: Span;
  readonly rows: Span;
}

/**
 * The timetable in a picture, with the days in its first row and the periods in its first column. Empty where there is
 * none.
 */
export function readTimetable(words: readonly PictureWord[]): readonly TableCell[] {
  const across = flatten(words);
  const down = across.map(turn);
  const [header, headerDown] = [findDays(across), findDays(down)];
  const isDown = (headerDown?.columns.length ?? 0) > (header?.columns.length ?? 0);
  const found = isDown ? headerDown : header;
  return found ? readGrid(isDown ? down : across, found) : [];
}

function readGrid(words: readonly FlatWord[], header: DayHeader): readonly TableCell[] {
  const { columns } = header;
  const body = words.filter(({ area }) => middleOf(area)[1] > header.bottomAt(middleOf(area)[0]));
  const start = columns[0]?.left ?? 0;
  const isLabel = ({ area }: FlatWord) => middleOf(area)[0] < start;
  const rows = findRows(body.filter(isLabel), header.bottomAt(start));
  if (rows.length === 0) return [];
  const lessons = joinLessons(
    groupWords(
      body.filter(word => !isLabel(word)),
      columns,
    )
      .filter(group => !isDate(group))
      .flatMap(group => placeLessons(group, header, rows)),
  );
  const cell = (row: Span, column: Span, text: string): TableCell => ({
    row_start: row[0],
    row_end: row[1],
    col_start: column[0],
    col_end: column[1],
    words: text,
  });
  return [
    ...columns.map(({ day }, index) =>
      cell([0, 1], [index + 1, index + 2], `星期${'一二三四五六日'[day - 1]}`),
    ),
    ...rows.map(({ label }, index) => cell([index + 1, index + 2], [0, 1], label)),
    ...lessons.map(({ words, rows, days }) =>
      cell([rows[0] + 1, rows[1] + 1], [days[0] + 1, days[1] + 1], textOfCell(words)),
    ),
  ];
}

/**
 * Groups words that have no line between them. A line that touches a text may be overlooked, but not where another day
 * begins.
 */
function groupWords(
  words: readonly FlatWord[],
  columns: readonly DayColumn[],
): readonly (readonly FlatWord[])[] {
  const dayOf = ({ area }: FlatWord) => {
    const [x] = middleOf(area);
    return columns.findIndex(({ left, right }) => left < x && x < right);
  };
  const groups: FlatWord[][] = [];
  for (const word of words) {
    const isNear = (other: FlatWord) =>
      dayOf(other) === dayOf(word) &&
      holds(other.cell, middleOf(word.area)) &&
      holds(word.cell, middleOf(other.area));
    const near = groups.filter(group => group.some(isNear));
    const joined = [...near.flat(), word];
    for (const group of near) groups.splice(groups.indexOf(group), 1);
    groups.push(joined);
  }
  return groups;
}

function placeLessons(
  words: readonly FlatWord[],
  header: DayHeader,
  rows: readonly PeriodRow[],
): readonly Lesson[] {
  const { columns, hasLines } = header;
  const cell = {
    left: medianOf(words.map(({ cell }) => cell.left)),
    top: medianOf(words.map(({ cell }) => cell.top)),
    right: medianOf(words.map(({ cell }) => cell.right)),
    bottom: medianOf(words.map(({ cell }) => cell.bottom)),
  };
  const days = spanOf(columns, ({ middle }) => cell.left < middle && middle < cell.right);
  const periods = spanOf(rows, ({ middle }) => cell.top < middle && middle < cell.bottom);
  const isOpen = periods[1] - periods[0] === rows.length && rows.length > 2;
  const hasDays = days[1] - days[0] === 1 || (hasLines && days[1] > days[0]);
  if (hasDays && periods[1] > periods[0] && !isOpen) return [{ words, days, rows: periods }];
  // Without lines around it, each line of text belongs to the nearest day and period.
  const height = ((rows.at(-1)?.middle ?? 0) - (rows[0]?.middle ?? 0)) / Math.max(1, rows.length - 1);
  return words.flatMap(word => {
    const [x, y] = middleOf(word.area);
    const day = nearest(columns, x);
    const row = nearest(rows, y);
    // Remarks stand below or beside the table.
    const isOutside = x > (columns.at(-1)?.right ?? x) || y > (rows.at(-1)?.middle ?? y) + height;
    return isOutside ? [] : [{ words: [word], days: hasDays ? days : [day, day + 1], rows: [row, row + 1] }];
  });
}

function joinLessons(lessons: readonly Lesson[]): readonly Lesson[] {
  const joined: Lesson[] = [];
  for (const lesson of lessons) {
    const same = joined.findIndex(
      ({ days, rows }) => overlap(days, lesson.days) && overlap(rows, lesson.rows),
    );
    const other = joined[same];
    if (other) joined[same] = { ...other, words: [...other.words, ...lesson.words] };
    else joined.push(lesson);
  }
  return joined;
}

/** Whether this is a date: some timetables have them below the days. */
function isDate(words: readonly FlatWord[]): boolean {
  return words.every(({ text }) => /^\d{1,2}(?:[/.\-月]\d{1,2}日?|[日号])?$/.test(text));
}

function overlap(a: Span, b: Span): boolean {
  return a[0] < b[1] && b[0] < a[1];
}

function spanOf<T>(list: readonly T[], isWithin: (one: T) => boolean): Span {
  const start = list.findIndex(isWithin);
  return start < 0 ? [0, 0] : [start, list.findLastIndex(isWithin) + 1];
}

function nearest(places: readonly Pick<DayColumn, 'middle'>[], value: number): number {
  const distances = places.map(({ middle }) => Math.abs(middle - value));
  return distances.indexOf(Math.min(...distances));
}

function medianOf(numbers: readonly number[]): number {
  return numbers.toSorted((a, b) => a - b)[Math.floor(numbers.length / 2)] ?? 0;
}
