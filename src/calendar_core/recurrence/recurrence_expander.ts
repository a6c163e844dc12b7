import { ServiceKey } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { StatutoryDayTable } from '../days/statutory_day_table.ts';
import { resolveTimeZone } from '../time/resolve_time_zone.ts';
import { daysWithoutTime } from './clock_gaps.ts';
import { isTiedToZone, onClockOf, untilEndOfDay } from './occurrence_times.ts';
import type { RecurrenceRule } from './recurrence_rule.ts';
import type { RepeatingItem } from './repeating_item.ts';
import { patternOf } from './rule_pattern.ts';

export const recurrenceExpanderKey = new ServiceKey<RecurrenceExpander>('recurrenceExpander');

/** More than two centuries of days. Only damaged dates get there, and they must not hold up the other items. */
const mostPeriods = 100_000;

interface ExpansionOptions {
  readonly ignoreSkipRules?: boolean;
}

/** Tells on which days items repeat. */
export class RecurrenceExpander {
  constructor(private readonly statutoryDays: StatutoryDayTable) {}

  /**
   * The starts of an item's later occurrences in order, from the day of `rangeStart` to the moment of `rangeEnd`. The
   * first occurrence is the item itself and never among them. Days in `exDates` are.
   *
   * Occurrences and bounds are wall readings of the item's start zone. A bound may be an instant too.
   */
  expandOccurrences(
    item: RepeatingItem,
    rangeStart: DateTime,
    rangeEnd: DateTime,
    options?: ExpansionOptions,
  ): DateTime[] {
    const { start } = item;
    if (!start) return [];
    return this.expandDays(item, rangeStart, rangeEnd, options).map(day =>
      start.addDays(day - start.epochDay),
    );
  }

  /** The days of `expandOccurrences` as numbers since 1970-01-01, for pages that show thousands of them. */
  expandDays(
    item: RepeatingItem,
    rangeStart: DateTime,
    rangeEnd: DateTime,
    { ignoreSkipRules = false }: ExpansionOptions = {},
  ): number[] {
    const { start, recurrence: rule } = item;
    if (!start || !rule) return [];
    const from = onClockOf(item, rangeStart);
    const to = lastMoment(item, rule, rangeEnd);
    const lastDay = to.timeOfDay < start.timeOfDay ? to.epochDay - 1 : to.epochDay;
    if (lastDay <= start.epochDay || lastDay < from.epochDay) return [];

    const pattern = patternOf(rule, start, item.specialData);
    const missingDays = daysWithoutStart(item, start.epochDay + 1, lastDay);
    let period = Math.max(pattern.periodOf(from), 0);
    let remaining = Number.POSITIVE_INFINITY;
    if (rule.count !== null) {
      // Series that leave out no day are counted up to the window without a look at them.
      const isComplete = missingDays.length === 0 && rule.dateFilter === null;
      const passed = isComplete ? pattern.countBefore?.(period) : undefined;
      if (passed === undefined) period = 0;
      remaining = rule.count - 1 - (passed ?? 0);
    }

    const occurrences: number[] = [];
    const lastPeriod = Math.min(pattern.periodOf(to), period + mostPeriods);
    for (; period <= lastPeriod && remaining > 0; period++) {
      for (const day of pattern.daysOf(period)) {
        if (day > lastDay || remaining <= 0) break;
        if (day <= start.epochDay || missingDays.includes(day) || !this.passesDateFilter(rule, day)) continue;
        // A day that the skip rules drop uses up the count. One that the clocks or the date filter rule out does not.
        remaining--;
        if (day < from.epochDay) continue;
        if (ignoreSkipRules || !this.isSkipped(rule, day)) occurrences.push(day);
      }
    }
    return occurrences;
  }

  /**
   * Whether an item can occur on a date that its rule names: its zone's clocks must show the time of the start, and the
   * statutory days must suit the rule.
   */
  isValidOccurrenceDate(item: RepeatingItem, date: DateTime): boolean {
    const { start, recurrence: rule } = item;
    const { epochDay } = date.toDeviceTime();
    if (epochDay !== start?.epochDay && daysWithoutStart(item, epochDay, epochDay).length > 0) return false;
    return !rule || (this.passesDateFilter(rule, epochDay) && !this.isSkipped(rule, epochDay));
  }

  /** Whether an item leaves out a date that its rule names, for whatever reason. */
  isSkippedOccurrenceDate(item: RepeatingItem, date: DateTime): boolean {
    const isExcluded = item.exDates?.some(exDate => exDate.isSameDay(date)) ?? false;
    return isExcluded || !this.isValidOccurrenceDate(item, date);
  }

  private passesDateFilter({ dateFilter }: RecurrenceRule, epochDay: number): boolean {
    if (dateFilter === null) return true;
    return (
      this.statutoryDays.isLegalWorkday(DateTime.ofEpochDay(epochDay)) === (dateFilter === 'legalWorkday')
    );
  }

  private isSkipped(rule: RecurrenceRule, epochDay: number): boolean {
    const { dateFilter, skipHolidays, skipAdjustedWorkdays } = rule;
    if (dateFilter !== null || !(skipHolidays || skipAdjustedWorkdays)) return false;
    const date = DateTime.ofEpochDay(epochDay);
    const isWorkday = this.statutoryDays.isLegalWorkday(date);
    // Both skip rules together drop only the days that were swapped.
    if (skipHolidays && skipAdjustedWorkdays) return isWorkday !== date.weekday < 6;
    return isWorkday === skipAdjustedWorkdays;
  }
}

function lastMoment(item: RepeatingItem, { until }: RecurrenceRule, rangeEnd: DateTime): DateTime {
  const end = onClockOf(item, rangeEnd);
  // Dates in two zones are at most two days apart: most rules end so much later that there is nothing to convert.
  if (!until || until.epochDay > end.epochDay + 2) return end;
  const last = onClockOf(item, untilEndOfDay(until));
  return last.isBefore(end) ? last : end;
}

/** The days between these two on which the clocks of the item's zone go forward over the time of its start. */
function daysWithoutStart(item: RepeatingItem, firstDay: number, lastDay: number): readonly number[] {
  if (!item.start || !isTiedToZone(item)) return [];
  const { year } = DateTime.ofEpochDay(lastDay);
  const zone = resolveTimeZone(item.startTimezone, year, item.startTimezoneDefinition);
  return zone ? daysWithoutTime(zone, item.start.timeOfDay, firstDay, lastDay) : [];
}
