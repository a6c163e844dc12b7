import type { DateTime } from '../../base/time/date_time.ts';
import { clockText, dottedDayText, formatTimeRange } from '../../calendar_core/days/date_texts.ts';
import { courseCategoryId } from '../../courses/lessons_of_days/lesson_item.ts';
import { lastDayOfSpan, monthDaysOfSpan } from '../../events/range/item_days.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { withClocks } from '../../events/texts/clocks_elsewhere.ts';
import { compactLabel, rowLabel } from './item_labels.ts';

/**
 * The time of an item as a day says it: "13:00 - 01:05（上海 16:05）", on its last day "至 01:05（上海 16:05）". Empty when the
 * item lasts that whole day.
 */
export function timeTextOn({ start, end, allDay, clocks }: ViewEntry, day: DateTime): string {
  if (allDay || !(start.isSameDay(day) || end?.isSameDay(day))) return '';
  const isFirst = start.isSameDay(day);
  const text = isFirst ? formatTimeRange(start, end) : `至 ${clockText(end ?? start)}`;
  return clocks && (isFirst || clocks.end)
    ? withClocks(text, isFirst ? clocks : { ...clocks, start: '' })
    : text;
}

/**
 * The time of an item on two lines: "22:00", "次日06:00". Where it goes on for days, the second one has its last day:
 * "08:00", "至1.26". The day is an `epochDay`.
 */
export function timeLines(entry: ViewEntry, day = entry.start.epochDay): string {
  const { start, end, allDay } = entry;
  const { first, last } = monthDaysOfSpan(entry);
  if (last > first) {
    const begin = allDay ? '全天' : day > first ? '跨日' : clockText(start);
    return `${begin}\n至${dottedDayText(lastDayOfSpan(entry))}`;
  }
  return allDay ? '全天' : formatTimeRange(start, end, '\n');
}

/** The second line of a dense row: "09:00 - 10:30 · 二楼会议室 · 每周三". */
export function detailText(entry: ViewEntry, day: DateTime, series: AgendaItem | null): string {
  const label = compactLabel(entry);
  const isCourse = entry.categoryId === courseCategoryId;
  const isTimeless = label === null || entry.kind === 'todo' || isCourse;
  const time = entry.allDay ? (isTimeless ? '全天' : '') : timeTextOn(entry, day) || '跨日';
  const repeats = (label === null || entry.kind === 'todo') && rowLabel(entry, series);
  return [time, label, entry.location?.trim(), repeats === '单次' ? '' : repeats].filter(Boolean).join(' · ');
}
