import type { DateTime } from '../../base/time/date_time.ts';
import { itemDuration, occurrenceEnd } from '../../calendar_core/recurrence/occurrence_times.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import { wallTimeInZone } from '../../calendar_core/time/zone_conversion.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { editedFields, hasEdits } from '../operations/edited_fields.ts';
import type { CarriedDays } from './carried_days.ts';
import type { DetachedException } from './detached_exceptions.ts';
import { fromUtc, isInUtc } from './utc_dates.ts';

const contents = ['title', 'description', 'location', 'color', 'reminders', 'star'] as const;

interface SeriesDay {
  readonly series: CalendarEvent;
  /** Null: the series has that day no more. */
  readonly date: DateTime | null;
}

export interface FollowingDay extends DetachedException {
  readonly hasFollowed: boolean;
  /** Whether something has changed in the series that this day has otherwise. */
  readonly isLeftBehind: boolean;
}

/** Days that were changed alone go along with their series, but for what was changed on them. */
export function followSeries(
  exceptions: readonly DetachedException[],
  old: CalendarEvent,
  next: CalendarEvent,
  carried: CarriedDays | null,
): readonly FollowingDay[] {
  return exceptions.map(({ event, date }) => {
    const newDate = carried ? (carried.get(date.epochDay) ?? null) : date;
    const followed = followDay(event, { series: old, date }, { series: next, date: newDate });
    return { ...followed, date, hasFollowed: hasEdits(event, followed.event) };
  });
}

function followDay(event: CalendarEvent, before: SeriesDay, after: SeriesDay) {
  const [old, next] = [dayOf(before), dayOf(after)];
  return old && next ? followEvent(event, old, next) : { event, isLeftBehind: true };
}

/** What somebody has made of a changed day: all that it has in common with its series is as it was before. */
export function ownChanges(
  event: CalendarEvent,
  dayOfSeries: CalendarEvent,
  previous: CalendarEvent,
): CalendarEvent {
  const { categoryId } = event.categoryId === dayOfSeries.categoryId ? previous : event;
  const own = followEvent(event, dayOfSeries, previous).event;
  const { start, end } = event;
  // Whoever has given it another day or hour means both, also where one of them is that of the series.
  const isMoved = !own.start?.equals(previous.start) || own.end?.equals(previous.end) === false;
  return own.copyWith({ categoryId, ...(isMoved && { start, end }) });
}

/** The event with all that has changed from `old` to `next`, except what it has otherwise than `old`. */
function followEvent(event: CalendarEvent, old: CalendarEvent, next: CalendarEvent) {
  const own = editedFields(old, event);
  const changed = editedFields(old, next);
  const names = contents.filter(name => name in changed);
  const followed = names.filter(name => !(name in own));
  const { isLeftBehind, ...times } = followTimes(event, old, next);
  return {
    event: event.copyWith({
      ...Object.fromEntries(followed.map(name => [name, next[name]])),
      ...times,
    }),
    isLeftBehind: isLeftBehind || followed.length < names.length,
  };
}

/** Day, hour and length each go along by themselves. */
function followTimes(event: CalendarEvent, old: CalendarEvent, next: CalendarEvent) {
  const [own, before, after] = [event, old, next].map(clockOf);
  const [start, oldStart, newStart] = [event.start, old.start, next.start];
  if (before !== after || own !== before || !start || !oldStart || !newStart) {
    const isSame = own === before && start?.equals(oldStart) && event.end?.equals(old.end) !== false;
    const { allDay, startTimezone, startTimezoneDefinition, endTimezone, endTimezoneDefinition } = next;
    const zones = { startTimezone, startTimezoneDefinition, endTimezone, endTimezoneDefinition };
    const isLeftBehind = !isSame && before !== after;
    return isSame ? { allDay, ...zones, start: next.start, end: next.end, isLeftBehind } : { isLeftBehind };
  }
  // A series in UTC is moved by the clock of the device, where its days begin at another hour.
  const isUtc = isInUtc(event);
  const [shown, oldShown, newShown] = isUtc
    ? ([fromUtc(start), fromUtc(oldStart), fromUtc(newStart)] as const)
    : ([start, oldStart, newStart] as const);
  const hasDay = shown.isSameDay(oldShown);
  const hasTime = shown.timeOfDay === oldShown.timeOfDay;
  const hasLength = itemDuration(event) === itemDuration(old);
  const { hour, minute, second } = hasTime ? newShown : shown;
  const newTime = (hasDay ? newShown : shown).with({ hour, minute, second });
  const time = isUtc ? wallTimeInZone(newTime, 'UTC') : newTime;
  const end = occurrenceEnd(hasLength ? next : event, time);
  return {
    start: time,
    end,
    specialData: event.specialData?.forOccurrence(time, end),
    isLeftBehind:
      (!hasDay && !newShown.isSameDay(oldShown)) ||
      (!hasTime && newShown.timeOfDay !== oldShown.timeOfDay) ||
      (!hasLength && itemDuration(next) !== itemDuration(old)),
  };
}

function dayOf({ series, date }: SeriesDay): CalendarEvent | null {
  const start = date && series.start?.addDays(date.daysSince(series.start));
  return start ? series.copyWith({ start, end: occurrenceEnd(series, start) }) : null;
}

/** By what the times of an item go: whole days, or the clocks of its zones. */
function clockOf({ allDay, startTimezone, endTimezone }: RepeatingItem): string {
  return JSON.stringify([allDay, startTimezone || '', endTimezone || startTimezone || '']);
}
