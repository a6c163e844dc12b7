import { Weekday } from '../../../app_state/enumerations.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { isHeldByRrule } from '../../../calendar_core/ics/month_days.ts';
import type { RecurrenceExpander } from '../../../calendar_core/recurrence/recurrence_expander.ts';
import type { RecurrenceRule } from '../../../calendar_core/recurrence/recurrence_rule.ts';
import { returnsOnLunarDay } from '../../../calendar_core/recurrence/rule_pattern.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { specialDayTitle } from '../../../events/model/special_day_title.ts';
import { occurrencesOf } from '../../../events/range/occurrences.ts';
import { exDatesWith } from '../../../events/series/exclusion_dates.ts';
import { asOrdinaryDay } from '../../../events/special_days/as_ordinary_day.ts';
import type { DaySpan } from '../../../storage/day_changes.ts';

/**
 * A series is exported as a whole, so that holidays after the chosen days count as well. They are known for a year at
 * most.
 */
const holidayDays = 366;

/**
 * Events whose repeats other programs show on the same days. What they know no rule for, such as the lunar calendar, comes
 * as single events on these days; workdays and days off that a series skips are left out one by one.
 */
export function withPlainRepeats(
  events: readonly CalendarEvent[],
  days: DaySpan,
  expander: RecurrenceExpander,
): readonly CalendarEvent[] {
  return events.flatMap(event => {
    const { start, recurrence: rule, specialData } = event;
    if (!start || !rule) return event;
    if (returnsOnLunarDay(rule, specialData) || !isHeldByRrule(rule, start)) {
      return occurrencesAsEvents(event, days, expander);
    }
    const named = withPlainName(event);
    if (rule.dateFilter) return withStatutoryDays(named, rule, start, days.last + holidayDays, expander);
    return rule.skipHolidays || rule.skipAdjustedWorkdays
      ? withoutSkippedDays(named, start, days.last + holidayDays, expander)
      : named;
  });
}

/**
 * The event under a name such as 王磊的生日: elsewhere the plain title says nothing, and the age would be that of one year.
 */
function withPlainName(event: CalendarEvent): CalendarEvent {
  const data = event.specialData?.copyWith({ originYear: 0 }) ?? null;
  return event.copyWith({ title: specialDayTitle(event.title, data, null, 0) });
}

/**
 * What repeats on workdays as a series from Monday to Friday without the days off, and with a single event on each day
 * on which these are made up for. What repeats on days off likewise.
 */
function withStatutoryDays(
  event: CalendarEvent,
  rule: RecurrenceRule,
  start: DateTime,
  lastDay: number,
  expander: RecurrenceExpander,
): readonly CalendarEvent[] {
  const span = { first: start.epochDay, last: lastDay };
  const held = occurrencesOf(event, span, expander);
  const heldDays = new Set(held.map(({ start: day }) => day?.epochDay));
  // The same number of times would end on another day elsewhere.
  const until = rule.count === null ? rule.until : (held.at(-1)?.start?.date ?? null);
  const recurrence = rule.withoutDateFilter().copyWith({ until, count: null });
  const isNamed = ({ weekday }: DateTime) =>
    recurrence.byWeekdays?.some(name => Weekday.indexOf(name) + 1 === weekday) ?? true;
  const extra = held.filter(({ start: day }) => day && !isNamed(day));
  const first = held.find(({ start: day }) => day && isNamed(day));
  const single = extra.map(day => {
    // The first day has the id of its series, which leaves as well.
    const id = event.occurrenceKey(day.start ?? start);
    return event.copyWith({ ...day, id, recurrence: null, exDates: null, icsUid: '' });
  });
  if (!first?.start) return single;
  const series = event.copyWith({ start: first.start, end: first.end, recurrence });
  const skipped = occurrencesOf(series, span, expander).flatMap(({ start: day }) =>
    day && !heldDays.has(day.epochDay) ? day : [],
  );
  return [series.copyWith({ exDates: exDatesWith(series, ...skipped) }), ...single];
}

function withoutSkippedDays(
  series: CalendarEvent,
  start: DateTime,
  lastDay: number,
  expander: RecurrenceExpander,
): CalendarEvent {
  const last = DateTime.ofEpochDay(lastDay);
  const named = [start, ...expander.expandOccurrences(series, start, last, { ignoreSkipRules: true })];
  const skipped = named.filter(day => !expander.isValidOccurrenceDate(series, day));
  return series.copyWith({ exDates: exDatesWith(series, ...skipped) });
}

/** The occurrences of a series as events without one, each with the title that is shown. Some may lie just outside. */
export function occurrencesAsEvents(
  series: CalendarEvent,
  days: DaySpan,
  expander: RecurrenceExpander,
): readonly CalendarEvent[] {
  return occurrencesOf(series, days, expander).map(occurrence => {
    const day = series.copyWith({ ...occurrence, exDates: null, icsUid: '' });
    return asOrdinaryDay(day, day);
  });
}
