import type { TableCell } from '../../service/pictures/timetable/read_timetable.ts';
import type { DrawnLesson } from './drawn_timetable.ts';

export interface Comparison {
  readonly right: number;
  /** A line for each lesson that is wrong or missing. */
  readonly wrong: readonly string[];
  /** Cells where no lesson is. */
  readonly invented: readonly string[];
}

/** A lesson is right on its day, in its periods, and with all its texts, each on a line of its own. */
export function compareLessons(lessons: readonly DrawnLesson[], cells: readonly TableCell[]): Comparison {
  const found = cells.filter(({ row_start, col_start }) => row_start > 0 && col_start > 0);
  const cellOf = ({ day, first, last }: DrawnLesson) =>
    found.find(cell => cell.col_start === day && cell.row_start <= last && cell.row_end > first);
  const wrong = lessons.flatMap(lesson => {
    const cell = cellOf(lesson);
    const { day, first, last, lines } = lesson;
    const isRight =
      cell?.row_start === first &&
      cell.row_end === last + 1 &&
      cell.col_end === day + 1 &&
      plain(cell.words) === plain(lines.join('\n'));
    return isRight
      ? []
      : [`${day}: ${first}-${last} ${lines.join(' ')} -> ${cell ? textOf(cell) : 'nothing'}`];
  });
  const known = new Set(lessons.map(cellOf));
  const invented = found.filter(cell => !known.has(cell)).map(textOf);
  return { right: lessons.length - wrong.length, wrong, invented };
}

/** Wide and narrow brackets are the same to the app. */
function plain(text: string): string {
  return text.replaceAll('（', '(').replaceAll('）', ')').replaceAll('，', ',').replaceAll(' ', '');
}

function textOf({ row_start, row_end, col_start, words }: TableCell): string {
  return `${col_start}: ${row_start}-${row_end - 1} ${words.replaceAll('\n', ' ')}`;
}
