import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { dayThere, laterPart } from '../../events/series/over_theirs.ts';
import { daysOfSeries } from '../../events/series/series_days.ts';
import { familyOf } from '../../events/series/series_family.ts';
import { accountSyncKey } from './account_sync.ts';

interface NextDay {
  readonly series: CalendarEvent;
  readonly date: DateTime;
}

/** A week in which somebody may have moved the days. */
const mostDaysMoved = 6;

/** Whoever changes all later days of a series elsewhere ends it there, and begins another one. */
export class NextSeries {
  /** For which changes it was fetched. */
  private readonly fetched = new Set<string>();

  constructor(private readonly services: Services) {}

  /**
   * The other series, and the day that it has in place of this one. Null: there is none, and the day was deleted. What was
   * here before the user's change (`since`) is something else, however much it is alike.
   */
  async dayOf(series: CalendarEvent, date: DateTime, since: DateTime | null): Promise<NextDay | null> {
    const { services, fetched } = this;
    const known = findNext(services, series, date, since);
    const category = services.get(calendarAccountManagerKey).findCalendarCategory(series.categoryId);
    const name = `${series.id} ${since?.toIso()}`;
    if (known || !category || fetched.has(name)) return known;
    if (await services.get(accountSyncKey).pullCategoryEvents(category)) fetched.add(name);
    return findNext(services, series, date, since);
  }
}

function findNext(
  services: Services,
  series: CalendarEvent,
  date: DateTime,
  since: DateTime | null,
): NextDay | null {
  const { events, expander } = seriesNeedsOf(services);
  const endless = { until: null, count: null };
  const whole = series.copyWith({ recurrence: series.recurrence?.copyWith(endless), exDates: null });
  const rhythmOf = ({ recurrence }: CalendarEvent) =>
    recurrence && [recurrence.frequency, recurrence.interval].join();
  const isNext = (event: CalendarEvent) =>
    since !== null &&
    event.createdAt?.isAfter(since) === true &&
    event.remoteId !== '' &&
    event.recurrenceId === '' &&
    familyOf(event.id) !== familyOf(series.id) &&
    rhythmOf(event) === rhythmOf(series) &&
    event.start !== null &&
    series.start !== null &&
    event.start.isAfter(series.start) &&
    (event.title === series.title || event.start.timeOfDay === series.start.timeOfDay);
  for (const next of events.eventsOfCategory(series.categoryId).filter(isNext)) {
    if (!next.start) continue;
    const near = daysOfSeries(
      expander,
      whole,
      next.start.addDays(-mostDaysMoved),
      next.start.addDays(mostDaysMoved),
    );
    const distanceOf = (day: DateTime) => Math.abs(day.epochDay - (next.start?.epochDay ?? 0));
    const [first] = near.toSorted((a, b) => distanceOf(a) - distanceOf(b));
    const day = first && dayThere(next, laterPart(whole, first), date);
    if (day && !expander.isSkippedOccurrenceDate(next, day)) return { series: next, date: day };
  }
  return null;
}
