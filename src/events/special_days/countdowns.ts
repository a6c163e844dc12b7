import { DateTime } from '../../base/time/date_time.ts';
import { lastCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { shownStartOf } from '../series/leap_day.ts';
import { compareSpecialDays, nextOfSeries, type SpecialDayEntry } from './special_day_entry.ts';

/** So many days are searched first: most countdowns return within five years. */
const searchedDays = 1830;

/** The entry of a countdown, or null. A repeat that is over counts from its last day. */
export function buildCountdownEntry(
  item: CalendarEvent,
  today: DateTime,
  expander: RecurrenceExpander,
): SpecialDayEntry | null {
  if (item.specialData?.type !== 'countdown') return null;
  const nextDate = item.recurrence
    ? (nextDay(item, today, expander) ??
      (item.start && daysBetween(item, item.start, today, expander).at(-1)))
    : item.deviceStart()?.date;
  return nextDate ? { item, nextDate, daysLeft: nextDate.daysSince(today) } : null;
}

export function buildCountdownEntries(
  items: readonly CalendarEvent[],
  today: DateTime,
  expander: RecurrenceExpander,
): readonly SpecialDayEntry[] {
  const entries = items.flatMap(item => buildCountdownEntry(item, today, expander) ?? []);
  return nextOfSeries(entries, ({ title }) => title)
    .filter(entry => !isEndedSeries(entry) || !entries.some(({ item }) => goesOnAs(entry, item, expander)))
    .sort(compareSpecialDays);
}

function isEndedSeries({ item, daysLeft }: SpecialDayEntry): boolean {
  return daysLeft < 0 && item.recurrence !== null;
}

/** Whether the other event goes on where this series has ended: what was changed from a later day on is two series. */
function goesOnAs(
  { item, nextDate }: SpecialDayEntry,
  other: CalendarEvent,
  expander: RecurrenceExpander,
): boolean {
  return other.title === item.title && shownStartOf(expander, other)?.isAfter(nextDate) === true;
}

function nextDay(item: CalendarEvent, today: DateTime, expander: RecurrenceExpander): DateTime | undefined {
  const [next] = daysBetween(item, today, today.addDays(searchedDays), expander);
  return next ?? daysBetween(item, today, DateTime.wall(lastCalendarYear + 1), expander)[0];
}

function daysBetween(
  item: CalendarEvent,
  first: DateTime,
  last: DateTime,
  expander: RecurrenceExpander,
): readonly DateTime[] {
  const later = expander.expandOccurrences(item, first.toUtc(), last.toUtc());
  return (item.start ? [item.start, ...later] : []).flatMap(start => {
    const date = item.deviceStart(start)?.date;
    const isIn = date && !date.isBefore(first.date) && !expander.isSkippedOccurrenceDate(item, start);
    return isIn ? date : [];
  });
}
