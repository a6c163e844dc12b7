import { compareTexts } from '../../base/text/compare_texts.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { familyOf } from '../series/series_family.ts';
import { withChangedDays } from './changed_days.ts';
import { nextReturn } from './special_dates.ts';

/** A special day and the day it is counted down to. */
export interface SpecialDayEntry {
  readonly item: CalendarEvent;
  readonly nextDate: DateTime;
  /** Calendar days from today; negative when it is over and does not return. */
  readonly daysLeft: number;
}

/** The entries of all items that are special days of a kind. */
export function entriesOf<Entry extends SpecialDayEntry>(
  items: readonly CalendarEvent[],
  entryOf: (item: CalendarEvent) => Entry | null,
): readonly Entry[] {
  return items.flatMap(item => {
    const entry = entryOf(withChangedDays(item, items));
    return entry ? { ...entry, item } : [];
  });
}

/** Starred ones first, then what comes next. What is over follows. */
export function compareSpecialDays(a: SpecialDayEntry, b: SpecialDayEntry): number {
  return (
    Number(b.item.star) - Number(a.item.star) ||
    Number(a.daysLeft < 0) - Number(b.daysLeft < 0) ||
    a.daysLeft - b.daysLeft ||
    compareTexts(a.item.title, b.item.title)
  );
}

/**
 * Lists what is two series only once: a birthday that was changed from a later year on, where one series ends and the
 * other begins. Until then the first one stands for both.
 */
export function listedOnce<Entry extends SpecialDayEntry>(entries: readonly Entry[]): Entry[] {
  const ended = entries.flatMap(({ item }) => (item.recurrence?.until ? item : []));
  const others = entries.filter(({ item }) => !ended.some(other => goesOnAs(other, item)));
  return nextOfSeries(others, ({ specialData, title }) => `${specialData?.originYear || title}`);
}

/**
 * Of several series that have come from one, only the one that comes next is listed, also where years lie between them.
 */
export function nextOfSeries<Entry extends SpecialDayEntry>(
  entries: readonly Entry[],
  nameOf: (item: CalendarEvent) => string,
): Entry[] {
  const next = new Map<string, Entry>();
  const keyOf = ({ item }: Entry) => `${familyOf(item.id)} ${nameOf(item)}`;
  const isRunning = ({ item, daysLeft }: Entry) => daysLeft >= 0 && item.recurrence !== null;
  for (const entry of entries.filter(isRunning)) {
    const other = next.get(keyOf(entry));
    if (!other || entry.daysLeft < other.daysLeft) next.set(keyOf(entry), entry);
  }
  return entries.filter(entry => !isRunning(entry) || next.get(keyOf(entry)) === entry);
}

function goesOnAs(ended: CalendarEvent, other: CalendarEvent): boolean {
  const until = ended.recurrence?.until;
  // A series that begins on 29 February may leave out its first years.
  const begins = until && other.start && nextReturn(other, other.start.date);
  if (!begins) return false;
  const days = begins.daysSince(until);
  const [year, otherYear] = [ended, other].map(({ specialData }) => specialData?.originYear ?? 0);
  const isSame = year === otherYear && (year !== 0 || ended.title === other.title);
  return days > 0 && days <= 366 && isSame;
}
