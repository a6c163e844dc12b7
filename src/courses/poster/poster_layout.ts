import type { DateTime } from '../../base/time/date_time.ts';
import { dateText, monthDayText } from '../../calendar_core/days/date_texts.ts';
import type { Timetable } from '../data/timetable.ts';
import type { CourseExportFontSize, PosterOptions } from './export_options.ts';

/** The height of what stands above, between and below the rows of the periods. */
const otherHeight = 262;
const paper = { short: 595.28, long: 841.89 };

interface TextSize {
  readonly rowHeight: number;
  readonly scale: number;
}

export const posterTextSizes: Readonly<Record<CourseExportFontSize, TextSize>> = {
  small: { rowHeight: 58, scale: 1 },
  standard: { rowHeight: 62, scale: 1.22 },
  large: { rowHeight: 68, scale: 1.4 },
  extraLarge: { rowHeight: 74, scale: 1.58 },
};

type Periods = Pick<Timetable, 'periods'>;
type PosterSize = Pick<PosterOptions, 'orientation' | 'fontSize'>;

export function posterWidth({ orientation }: Pick<PosterOptions, 'orientation'>): number {
  return orientation === 'landscape' ? 1180 : 840;
}

/** The height of the poster, at least that of a sheet of paper of this width. */
export function posterHeight({ periods }: Periods, size: PosterSize): number {
  const { short, long } = paper;
  const ratio = size.orientation === 'landscape' ? short / long : long / short;
  const neededHeight = periods.length * posterTextSizes[size.fontSize].rowHeight + otherHeight;
  return Math.max(neededHeight, posterWidth(size) * ratio);
}

/** The height of one period. */
export function posterRowHeight(term: Periods, size: PosterSize & Pick<PosterOptions, 'layout'>): number {
  const room = (posterHeight(term, size) - otherHeight) / Math.max(1, term.periods.length);
  return size.layout === 'compact' ? Math.min(room, posterTextSizes[size.fontSize].rowHeight * 0.82) : room;
}

export function posterTitle({ name }: Pick<Timetable, 'name'>): string {
  return `${name.trim().replace(/课程表$/, '')}课程表`;
}

/** The days of a week: "2026年12月28日—2027年1月3日", the second year only where it is another one. */
export function posterWeekText(weekStart: DateTime): string {
  const lastDay = weekStart.addDays(6);
  const isSameYear = lastDay.year === weekStart.year;
  return `${dateText(weekStart)}—${isSameYear ? monthDayText(lastDay) : dateText(lastDay)}`;
}
