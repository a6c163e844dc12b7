import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { weekNumberOfDays } from '../../calendar_core/days/weeks.ts';
import type { DayLabels } from '../../calendar_core/festivals/day_labels.ts';
import type { DayCell } from '../cell/day_cell.ts';
import { type DayMarkSources, noMarks } from '../cell/day_marks.ts';
import { kept } from './kept.ts';
import type { MonthPageDays } from './month_layout.ts';
import type { MonthPageOptions } from './month_page_options.ts';

export interface MonthWeek {
  /** The day of the first cell, by its `epochDay`. */
  readonly firstCell: number;
  /** The number of the week. Empty where weeks are not counted. */
  readonly number: string;
  /** How many cells stay empty before the first day that has its place on the page. */
  readonly emptyCells: number;
  readonly cells: readonly DayCell[];
}

interface WeekParts {
  readonly month: DateTime;
  readonly days: MonthPageDays;
  readonly options: MonthPageOptions;
  readonly countsWeeks: boolean;
  readonly settings: AppSettings;
  readonly labels: DayLabels;
  readonly marks: DayMarkSources | null;
  readonly dots: ReadonlyMap<number, readonly string[]>;
  readonly itemCounts: ReadonlyMap<number, number>;
  readonly today: DateTime;
  /** The chosen day. Undefined where none can be chosen, null as long as none is. */
  readonly selectedDay: DateTime | null | undefined;
  readonly hasTabStop: boolean;
}

/** The weeks of a page. Weeks and days that are the same as before come as the same objects as before. */
export function monthWeeks(parts: WeekParts, earlier: readonly MonthWeek[] = []): readonly MonthWeek[] {
  const { firstCell, rowCount, shown } = parts.days;
  const cellOf = dayCells(parts);
  const weeks = Array.from({ length: rowCount }, (_, row) => {
    const start = firstCell + row * 7;
    const first = Math.max(start, shown.first);
    const count = Math.max(Math.min(start + 6, shown.last) - first + 1, 0);
    const before = earlier[row];
    const cells = Array.from({ length: count }, (_, index) => cellOf(first + index, before?.cells[index]));
    const firstDay = DateTime.ofEpochDay(first);
    const number = parts.countsWeeks ? weekNumberOfDays(firstDay, count, parts.settings) : '';
    return kept(before, {
      firstCell: start,
      number,
      emptyCells: first - start,
      cells: kept(before?.cells, cells),
    });
  });
  return kept(earlier, weeks);
}

function dayCells(parts: WeekParts): (day: number, earlier?: DayCell) => DayCell {
  const { days, options, labels, marks, dots, selectedDay } = parts;
  const today = parts.today.epochDay;
  const selected = selectedDay?.epochDay;
  const isOwn = (day: number) => day >= days.withItems.first && day <= days.withItems.last;
  const tabStop = [selected, today].find(day => day !== undefined && isOwn(day)) ?? days.withItems.first;
  const emphasised = options.weekCount === undefined ? parts.month : options.emphasisedMonth;

  return (day, earlier) => {
    const info = labels.forDate(DateTime.ofEpochDay(day));
    const { date } = info;
    const ownDots = dots.get(day);
    return kept(earlier, {
      info,
      isToday: day === today,
      isSelected: selectedDay === undefined ? undefined : day === selected && isOwn(day),
      isTabStop: parts.hasTabStop && day === tabStop,
      isDimmed: emphasised !== undefined && !isSameMonth(date, emphasised),
      itemCount: parts.itemCounts.get(day) ?? 0,
      dots: ownDots ? kept(earlier?.dots, ownDots) : null,
      marks: marks?.marksOf(date) ?? noMarks,
      monthChip: options.showsMonthChips && date.day === 1 ? `${date.month}月` : '',
      style: options.styleOf?.(date),
    });
  };
}

function isSameMonth(a: DateTime, b: DateTime): boolean {
  return a.month === b.month && a.year === b.year;
}
