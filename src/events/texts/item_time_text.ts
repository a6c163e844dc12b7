/*
 * Builds the date line of an item from its shown span: the first day, then clock times or the last
 * day as needed. Lunar labels take a separate path, where the year is part of the picked date.
 */
import type { DateTime } from '../../base/time/date_time.ts';
import { clockText, dayText, formatTimeRange } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { formatCalendarDateLabel, toPickedDate } from '../../calendar_core/lunar/picked_date.ts';
import type { ShownSpan } from '../range/item_days.ts';

interface DateLabelOptions {
  readonly currentYear: number;
  readonly isLunar?: boolean | undefined;
}

/** When an item takes place, in one line: "3月5日 周四 09:00 - 10:30". */
export function editorDateLabel({ start, end, allDay }: ShownSpan, options: DateLabelOptions): string {
  const { currentYear, isLunar = false } = options;
  // An item without an end is treated as ending on its start day.
  const last = end ?? start;
  const isOtherYear = last.year !== start.year;
  // With clock times, a span over New Year names both years; an all-day span names the first one
  // when it isn't the current year.
  const first = isLunar
    ? lunarDayText(start)
    : yearText(start, start.year !== currentYear || (isOtherYear && !allDay)) + dayText(start);
  if (last.isSameDay(start)) return allDay ? first : `${first} ${formatTimeRange(start, end)}`;
  const second = isLunar ? lunarDayText(last) : yearText(last, isOtherYear) + dayText(last);
  return allDay ? `${first} - ${second}` : `${first} ${clockText(start)} - ${second} ${clockText(last)}`;
}

function yearText({ year }: DateTime, isShown: boolean): string {
  return isShown ? `${year}年` : '';
}

/** "农历2025年闰六月初一 周五" */
function lunarDayText(date: DateTime): string {
  // The result may not be lunar, as for a day in 2200; the prefix 农历 is then left out.
  const picked = toPickedDate(date, true);
  const day = formatCalendarDateLabel(picked, { prefix: false });
  return `${picked.isLunar ? '农历' : ''}${day} ${weekdayLabel(date.weekday, '周')}`;
}
