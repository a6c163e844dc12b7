import { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { lastCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { endTimezoneOf, pickEndTimezoneDefinition } from '../../calendar_core/recurrence/repeating_item.ts';
import { resolveTimeZone } from '../../calendar_core/time/resolve_time_zone.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { daysAfterStart } from '../../events/range/occurrences.ts';
import { changeOccurrence, seriesBefore } from '../../events/series/change_occurrence.ts';
import type { SeriesContext } from '../../events/series/series_item.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import { leaveZones } from '../../ui_common/pickers/time_zones/change_zones.ts';
import { occurrencesAsEvents } from '../ics/write/plain_repeats.ts';
import { describeRecurrenceForCsv, parseRecurrenceText } from './recurrence_text.ts';

/** After so many days all dates fall on the same weekdays again: rules that agree for so long agree for good. */
const comparedDays = 28 * 365.25;

/**
 * An event as rows of a table can say it: in the device's time, a series in parts without cancelled days. Where the words
 * of the table would make other days or times of it, its occurrences on these days stand alone.
 */
export function eventsForCsv(
  event: CalendarEvent,
  days: DaySpan,
  context: SeriesContext,
): readonly CalendarEvent[] {
  // Without the uid of its series, a day that was changed alone stands for itself.
  const moved = inDeviceTime(event.copyWith({ icsUid: '' }), context);
  if (!event.recurrence || !event.start || !moved.start) return [moved];
  const { expander } = context;
  const daysMoved = moved.start.epochDay - event.start.epochDay;
  const ownDates = [event.start, ...(event.exDates ?? [])];
  const lastDay = Math.max(...ownDates.map(({ epochDay }) => epochDay)) + comparedDays;
  const own = daysOf(event, lastDay, expander, daysMoved);
  const parts = partsBetweenCancelledDays(moved, own, context);
  const read = parts.flatMap(part => daysOf(asRead(part), lastDay, expander));
  const isHeld =
    !followsStatutoryDays(event.recurrence) &&
    keepsDeviceTime(event, own.at(-1) ?? 0) &&
    read.length === own.length &&
    read.every((day, index) => day === own[index]);
  return isHeld ? parts : occurrencesAsEvents(event, days, expander).map(day => inDeviceTime(day, context));
}

/**
 * Whether a rule depends on statutory days. Those of later years are not known yet, so that nothing may differ so far.
 */
function followsStatutoryDays({ dateFilter, skipHolidays, skipAdjustedWorkdays }: RecurrenceRule): boolean {
  return dateFilter !== null || skipHolidays || skipAdjustedWorkdays;
}

/** The event as it is read back from its row, which says nothing of lunar dates. */
function asRead(event: CalendarEvent): CalendarEvent {
  const { recurrence } = event;
  return event.copyWith({
    recurrence: recurrence && parseRecurrenceText(describeRecurrenceForCsv(recurrence)),
    specialData: null,
  });
}

/** The days until `lastDay` on which an event begins, as `epochDay` numbers, when it has moved by so many days. */
function daysOf(
  event: CalendarEvent,
  lastDay: number,
  expander: RecurrenceExpander,
  daysMoved = 0,
): readonly number[] {
  const first = event.start?.epochDay ?? 0;
  return daysAfterStart(event, { first, last: lastDay }, expander)
    .map(count => first + count + daysMoved)
    .filter(day => day <= lastDay);
}

/** Whether all occurrences begin and end at the same time of the device's clock, however clocks change here and there. */
function keepsDeviceTime(event: CalendarEvent, lastStart: number): boolean {
  const { start, allDay, startTimezone, startTimezoneDefinition } = event;
  if (!start || allDay) return true;
  const device = deviceTimeZone();
  const first = start.addDays(-1).instant;
  const last = DateTime.ofEpochDay(lastStart + 1).instant;
  return [
    resolveTimeZone(startTimezone, lastCalendarYear, startTimezoneDefinition),
    resolveTimeZone(endTimezoneOf(event), lastCalendarYear, pickEndTimezoneDefinition(event)),
  ].every(zone => {
    if (!zone) return true;
    const distanceAt = (instant: number) => zone.offsetAt(instant) - device.offsetAt(instant);
    return [...zone.transitions, ...device.transitions].every(
      instant => instant < first || instant > last || distanceAt(instant) === distanceAt(first),
    );
  });
}

function inDeviceTime(event: CalendarEvent, context: SeriesContext): CalendarEvent {
  const { start, allDay, startTimezone, endTimezone } = event;
  if (!start || allDay || !(startTimezone || endTimezone)) return event;
  // The days of a rule go along when it is another day here.
  return changeOccurrence(context, {
    series: event,
    date: start,
    scope: 'all',
    edit: occurrence => occurrence.copyWith(leaveZones(occurrence)),
  }).series;
}

/** Cuts a series into parts without cancelled days. `days` are those that are left, as `epochDay` numbers. */
function partsBetweenCancelledDays(
  series: CalendarEvent,
  days: readonly number[],
  context: SeriesContext,
): readonly CalendarEvent[] {
  const [cancelled] = [...(series.exDates ?? [])].sort((a, b) => a.compareTo(b));
  if (!series.start || !cancelled) return [series];
  const before = cancelled.daysSince(series.start) > 0 ? [seriesBefore(series, cancelled)] : [];
  const next = days.find(day => day > cancelled.epochDay);
  if (next === undefined) return before;
  const date = DateTime.ofEpochDay(next);
  const { added } = changeOccurrence(context, { series, date, scope: 'future', edit: same => same });
  return added ? [...before, ...partsBetweenCancelledDays(added, days, context)] : before;
}
