import { DateTime } from '../../base/time/date_time.ts';
import { compactDateKey } from '../../calendar_core/days/calendar_dates.ts';
import { formatIcsDateTime } from '../../calendar_core/ics/values.ts';
import { toTimeZone } from '../../calendar_core/time/zone_conversion.ts';
import type { CalendarAccount } from '../calendars/calendar_account.ts';
import type { CalendarAccountManager } from '../calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { exclusionDateFor, exDatesWith } from './exclusion_dates.ts';
import type { SeriesContext } from './series_item.ts';

// An occurrence that was changed on its own is an event of its own, while its series leaves out the day. In calendars
// that live only here the two are linked by the uid: "SERIES_EXCLUDE_DATE_20260305". Other devices read that too. In
// outside calendars both have the same uid, and lie in one file.

const marker = '_EXCLUDE_DATE_';
const unlinkedPrefix = 'cv-unlinked-series-';

/** Among the other events are the occurrences that were changed on their own. */
export interface EventSeriesContext extends SeriesContext {
  /** All stored events. */
  readonly events: readonly CalendarEvent[];
  readonly calendars: Pick<CalendarAccountManager, 'findCalendarCategory' | 'findAccount'>;
}

export interface DetachedException {
  readonly event: CalendarEvent;
  /** The day of the series that it replaces. */
  readonly date: DateTime;
}

/** What links an event to the day of a series that it replaces. */
type SeriesLink = Pick<CalendarEvent, 'icsUid' | 'recurrenceId' | 'recurrenceIdDate'>;

export const noLink: SeriesLink = { icsUid: '', recurrenceId: '', recurrenceIdDate: null };

export function seriesLink(seriesUid: string, date: DateTime): SeriesLink {
  const day = compactDateKey(date);
  return { icsUid: `${seriesUid}${marker}${day}`, recurrenceId: day, recurrenceIdDate: date };
}

/** What a series in an outside calendar calls the day on this date. */
export function outsideLink(series: CalendarEvent, date: DateTime): SeriesLink {
  const start = exclusionDateFor(series, date);
  return {
    icsUid: uidOf(series),
    recurrenceId: outsideDayName(series, start),
    recurrenceIdDate: start,
  };
}

/** The name of a day in an outside calendar: its start as calendar files write it. */
export function outsideDayName(
  { allDay, startTimezone }: Pick<CalendarEvent, 'allDay' | 'startTimezone'>,
  start: DateTime,
): string {
  if (allDay) return compactDateKey(start);
  return `${formatIcsDateTime(start)}${startTimezone === 'UTC' ? 'Z' : ''}`;
}

/** Whether a series in a local calendar may know the event as one of its days. */
export function isLinked(
  { icsUid, recurrenceId, categoryId }: CalendarEvent,
  context: EventSeriesContext,
): boolean {
  return (recurrenceId !== '' || icsUid.includes(marker)) && localAccountOf(categoryId, context) !== null;
}

/**
 * The uid by which a series knows its changed occurrences; null outside local calendars. The prefix says that days were
 * excluded before there was one, so that a changed occurrence may exist without a link.
 */
export function ensureSeriesUid(
  { id, icsUid, categoryId, exDates }: CalendarEvent,
  context: EventSeriesContext,
): string | null {
  if (localAccountOf(categoryId, context) === null) return null;
  return icsUid || (exDates?.length ? unlinkedPrefix : '') + id;
}

/** The changed occurrences of a series, in the order of the store. */
export function detachedExceptionsOf(
  series: CalendarEvent,
  context: EventSeriesContext,
): readonly DetachedException[] {
  const account = localAccountOf(series.categoryId, context);
  if (!series.icsUid || !series.recurrence || (account === null && !isOutside(series, context))) return [];
  const others = context.events.filter(event => event.id !== series.id);
  // The same series copied into a second calendar: each keeps to its own occurrences.
  const isShared = others.some(({ recurrence, icsUid }) => recurrence && icsUid === series.icsUid);
  return others.flatMap(event => {
    const { categoryId, recurrence } = event;
    const isNear =
      categoryId === series.categoryId ||
      (account !== null && !isShared && localAccountOf(categoryId, context) === account);
    const date = recurrence || !isNear ? null : replacedDate(event, series);
    return date ? [{ event, date }] : [];
  });
}

/** The account of a calendar that lives only in this system; null for every other and for unknown calendars. */
export function localAccountOf(categoryId: string, context: EventSeriesContext): string | null {
  const account = accountOf(categoryId, context);
  return account?.type === 'local' ? account.id : null;
}

/** Whether the calendar belongs to another program. */
export function isOutside({ categoryId }: CalendarEvent, context: EventSeriesContext): boolean {
  return (accountOf(categoryId, context)?.type ?? 'local') !== 'local';
}

/** Whether the calendar's server drops a changed day once its series no longer has that day. */
export function forgetsDays({ categoryId }: CalendarEvent, context: EventSeriesContext): boolean {
  const type = accountOf(categoryId, context)?.type;
  return type === 'outlook' || type === 'google';
}

function accountOf(categoryId: string, { calendars }: EventSeriesContext): CalendarAccount | null {
  const category = calendars.findCalendarCategory(categoryId);
  return category && calendars.findAccount(category.accountId);
}

/** The uid of the series to which a changed occurrence belongs, or the event's own uid. */
export function seriesUidOf({ icsUid }: Pick<CalendarEvent, 'icsUid'>): string {
  const end = icsUid.lastIndexOf(marker);
  return end < 0 ? icsUid : icsUid.slice(0, end);
}

/** Whether the event is a series, or at least no day of one. */
export function isWhole({ recurrenceId }: Pick<CalendarEvent, 'recurrenceId'>): boolean {
  return recurrenceId === '';
}

/** The uid by which its changed days know a series. */
export function uidOf({ id, icsUid }: Pick<CalendarEvent, 'id' | 'icsUid'>): string {
  return icsUid || id;
}

/** What names an event in its calendar. Outside, a changed occurrence has no more than the uid of its series. */
export function ownUidOf({ id, icsUid, recurrenceIdDate }: CalendarEvent): string {
  if (!recurrenceIdDate || icsUid.includes(marker)) return icsUid || id;
  return seriesLink(icsUid, recurrenceIdDate).icsUid;
}

/** The series that have to leave out more days now that these events replace them. */
export function seriesWithoutReplaced(
  stored: readonly CalendarEvent[],
  added: readonly CalendarEvent[],
): readonly CalendarEvent[] {
  const keyOf = (event: CalendarEvent) => `${event.categoryId} ${seriesUidOf(event)}`;
  const changedDays = added.filter(({ recurrence, recurrenceIdDate }) => !recurrence && recurrenceIdDate);
  const keys = new Set(changedDays.map(keyOf));
  const series = stored.filter(event => event.recurrence && event.icsUid !== '' && keys.has(keyOf(event)));
  return series.flatMap(event => {
    const ofSeries = changedDays.filter(({ categoryId }) => categoryId === event.categoryId);
    const exDates = exDatesWith(event, ...ofSeries.flatMap(day => replacedDate(day, event) ?? []));
    return exDates.length > (event.exDates?.length ?? 0) ? event.copyWith({ exDates }) : [];
  });
}

/** The day of the series that the event replaces; null when it does not belong to it. */
export function replacedDate(event: CalendarEvent, series: CalendarEvent): DateTime | null {
  const { icsUid, recurrenceId, recurrenceIdDate } = event;
  const prefix = series.icsUid + marker;
  if (icsUid !== series.icsUid && !icsUid.startsWith(prefix)) return null;
  const text = icsUid.startsWith(prefix) ? icsUid.slice(prefix.length) : recurrenceId;
  const date = recurrenceIdDate ?? DateTime.parse(text);
  if (!date || !series.startTimezone) return date?.toDeviceTime() ?? null;
  return toTimeZone(date, series.startTimezone, series.startTimezoneDefinition);
}
