import type { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { compareSpecialDays, type SpecialDayEntry } from './special_day_entry.ts';

/** Some five years. A repeat without a date until then is over. */
const searchedDays = 1830;

export function buildCountdownEntry(
  item: CalendarEvent,
  today: DateTime,
  expander: RecurrenceExpander,
): SpecialDayEntry | null {
  if (item.specialData?.type !== 'countdown') return null;
  const nextDate = item.recurrence ? nextOccurrence(item, today, expander) : item.deviceStart()?.date;
  return nextDate ? { item, nextDate, daysLeft: nextDate.daysSince(today) } : null;
}

export function buildCountdownEntries(
  items: readonly CalendarEvent[],
  today: DateTime,
  expander: RecurrenceExpander,
): readonly SpecialDayEntry[] {
  return items.flatMap(item => buildCountdownEntry(item, today, expander) ?? []).sort(compareSpecialDays);
}

function nextOccurrence(item: CalendarEvent, today: DateTime, expander: RecurrenceExpander): DateTime | null {
  const later = expander.expandOccurrences(item, today.toUtc(), today.addDays(searchedDays).toUtc());
  for (const start of item.start ? [item.start, ...later] : []) {
    const date = item.deviceStart(start)?.date;
    if (date && !date.isBefore(today) && !expander.isSkippedOccurrenceDate(item, start)) return date;
  }
  return null;
}
