import { parseInteger } from '../../base/text/stored_values.ts';
import { buildWeekMask } from '../data/week_mask.ts';
import { CourseImportException } from './imported_timetable.ts';

/** The weeks in which a lesson is held: "1-8,10". Empty without any. */
export function formatWeekList(mask: string): string {
  return [...mask.matchAll(/1+/g)]
    .map(({ 0: run, index }) => (run.length === 1 ? `${index + 1}` : `${index + 1}-${index + run.length}`))
    .join(',');
}

/** The mask of what a cell says, as this app or a person has written it: 每周, 单周, 1-8,10, or a mask. */
export function parseWeekExpression(cell: string, totalWeeks: number): string {
  const text = cell.trim();
  if (text === '' || text === '每周') return buildWeekMask(totalWeeks, 'every');
  if (text === '单周') return buildWeekMask(totalWeeks, 'odd');
  if (text === '双周') return buildWeekMask(totalWeeks, 'even');
  // The tenth and the eleventh week are written with the same digits.
  if (/^[01]+$/.test(text) && text !== '10' && text !== '11') {
    return text.slice(0, totalWeeks).padEnd(totalWeeks, '0');
  }

  const weeks = new Set<number>();
  for (const piece of text.split(/[,，;；\s]+/)) {
    if (piece === '') continue;
    const [first, last] = readWeeks(piece, totalWeeks);
    for (let week = first; week <= last; week++) weeks.add(week);
  }
  if (weeks.size === 0) throw new CourseImportException('上课周次不能为空');
  return Array.from({ length: totalWeeks }, (_, at) => (weeks.has(at + 1) ? '1' : '0')).join('');
}

/** Reads a part of such a list: "3" or "3-5". */
function readWeeks(text: string, totalWeeks: number): readonly [first: number, last: number] {
  const [, start, end] = /^(\d+)[-—~至](\d+)$/.exec(text) ?? [];
  if (start !== undefined) {
    const [first, last] = [Number(start), Number(end)];
    if (first >= 1 && first <= last && last <= totalWeeks) return [first, last];
    throw new CourseImportException(`上课周次“${text}”超出 1—${totalWeeks} 周`);
  }
  const week = parseInteger(text);
  if (week !== null && week >= 1 && week <= totalWeeks) return [week, week];
  throw new CourseImportException(`上课周次“${text}”无效`);
}
