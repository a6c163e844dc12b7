import { mergeStringLists } from '../../base/text/merge_string_lists.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import type { CalendarItem } from '../model/calendar_item.ts';
import { EventReminder } from '../model/event_reminder.ts';
import { editedFields } from '../operations/edited_fields.ts';
import { seriesUidOf } from '../series/detached_exceptions.ts';
import { asOrdinaryDay } from '../special_days/as_ordinary_day.ts';
import { occurrenceWithId } from '../store/find_event.ts';

/** Of an item that was changed here (`mine`) and elsewhere since both were like `previous`. */
export interface ItemVersions<Item extends CalendarItem> {
  readonly mine: Item;
  readonly theirs: Item;
  readonly previous: Item;
}

/** What was changed here stays, the rest is taken over. Of excluded days and reminders, what both have done holds. */
export function mergeEvent(versions: ItemVersions<CalendarEvent>): CalendarEvent {
  const { mine, theirs, previous } = versions;
  const [own, former] = [mine, previous].map(coverOf);
  const merged = theirs.copyWith({
    // A new cover says nothing of the date, which others may have changed.
    ...editedFields(previous, withCover(mine, former)),
    remoteId: theirs.remoteId,
    exDates: mergeExDates(versions),
    reminders: mergeReminders(versions),
  });
  return withCover(merged, own === former ? coverOf(theirs) : own);
}

function coverOf({ specialData }: CalendarEvent): string | null {
  return specialData?.coverPresetKey ?? null;
}

function withCover(event: CalendarEvent, coverPresetKey: string | null = null): CalendarEvent {
  const { specialData } = event;
  return specialData ? event.copyWith({ specialData: specialData.copyWith({ coverPresetKey }) }) : event;
}

/** What a day was that has left its series: both sides began with that. Null for other events. */
export function dayOfSeries(
  events: readonly CalendarEvent[],
  { icsUid, recurrenceIdDate }: CalendarEvent,
): CalendarEvent | null {
  const uid = seriesUidOf({ icsUid });
  const series = uid !== icsUid && events.find(event => event.icsUid === uid && event.recurrence);
  const times =
    series && recurrenceIdDate && occurrenceWithId(series, series.occurrenceKey(recurrenceIdDate));
  if (!times) return null;
  const day = series.copyWith({ ...times, exDates: null });
  return asOrdinaryDay(day, day);
}

export function mergeExDates(versions: ItemVersions<CalendarItem>): readonly DateTime[] | null {
  const days = mergeEach(versions, ({ exDates }) => exDates?.map(date => date.formatDateKey()));
  return days.length > 0 ? days.flatMap(day => DateTime.parse(day) ?? []) : null;
}

function mergeReminders(versions: ItemVersions<CalendarItem>): readonly EventReminder[] | null {
  const reminders = mergeEach(versions, item =>
    item.reminders?.map(reminder => JSON.stringify(reminder.toJson())),
  );
  return reminders.length > 0 ? reminders.map(text => EventReminder.fromJson(JSON.parse(text))) : null;
}

function mergeEach<Item>(
  { mine, theirs, previous }: { readonly [Name in keyof ItemVersions<CalendarItem>]: Item },
  textsOf: (item: Item) => readonly string[] | undefined,
): readonly string[] {
  return mergeStringLists(textsOf(previous) ?? [], textsOf(mine) ?? [], textsOf(theirs) ?? []);
}
