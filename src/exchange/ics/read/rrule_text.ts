import { parseInteger } from '../../../base/text/stored_values.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { readMonthDays } from '../../../calendar_core/ics/month_days.ts';
import { type RruleParts, readRruleParts, rruleValues } from '../../../calendar_core/ics/rrule_parts.ts';
import { parseIcsUntil } from '../../../calendar_core/ics/values.ts';
import { type MonthlyRule, RecurrenceRule } from '../../../calendar_core/recurrence/recurrence_rule.ts';

/**
 * The rule of an RRULE text, with or without its name in front, for what begins on this day. Null when there is none, or
 * none that the app holds.
 */
export function parseRruleText(text: string, start: DateTime): RecurrenceRule | null {
  const parts = readRruleParts(text);
  return parts && heldRule(parts, start);
}

const secondsOfDay = 86_400;
const secondsOf = new Map([
  ['HOURLY', 3600],
  ['MINUTELY', 60],
  ['SECONDLY', 1],
]);
/** What happens more often in a day is no appointment. */
const mostHours = 4;

/**
 * Makes a rule for whole days of one for hours: what happens every hour or so is on the calendar once on each of these
 * days.
 */
export function inWholeDays(text: string, start: DateTime): string {
  const values = new Map(rruleValues(text));
  const hours = values.get('BYHOUR')?.split(',').length ?? 0;
  const unit = secondsOf.get(values.get('FREQ') ?? '');
  const later = (parseInteger(values.get('COUNT')) ?? 0) - 1;
  const endAfter = (days: number) => later >= 0 && values.set('COUNT', String(Math.floor(days) + 1));
  if (unit) values.set('FREQ', 'DAILY');
  if (unit && hours === 0) {
    const step = (unit * (parseInteger(values.get('INTERVAL')) ?? 1)) / secondsOfDay;
    const days = Math.max(step, 1);
    if (!Number.isInteger(days)) return '';
    values.set('INTERVAL', String(days));
    endAfter((start.timeOfDay / 1000 / secondsOfDay + later * step) / days);
  }
  if (hours > mostHours) {
    values.delete('BYHOUR');
    endAfter(later / hours);
  }
  return [...values].map(part => part.join('=')).join(';');
}

/** A rule of the app for the same days. Null when it has none that tells them. */
export function heldRule(parts: RruleParts, start: DateTime): RecurrenceRule | null {
  const { interval, count, until, weekStart, hours, minutes } = parts;
  const isOfStart =
    hours.every(hour => hour === start.hour) && minutes.every(minute => minute === start.minute);
  const days = isOfStart ? heldDays(parts, start) : null;
  return days && new RecurrenceRule({ interval, count, until: parseIcsUntil(until), weekStart, ...days });
}

type HeldDays = Pick<RecurrenceRule, 'frequency'> &
  Partial<Pick<RecurrenceRule, 'byWeekdays' | 'byMonths' | 'monthlyType'>>;

function heldDays(parts: RruleParts, start: DateTime): HeldDays | null {
  const { frequency, interval, weekdays, monthDays, months, positions, yearDays, weekNumbers, skip } = parts;
  const isPlain = weekdays.length + monthDays.length + positions.length === 0;
  if (weekNumbers.length > 0) return null;
  const isLeapDay = start.month === 2 && start.day === 29;
  if (yearDays.length > 0) {
    // The app's own 29 February, which is 1 March in common years.
    const isOwn = isPlain && !months && frequency === 'yearly' && yearDays.join() === '60';
    return isOwn && isLeapDay ? { frequency, byMonths: ['feb'] } : null;
  }

  // Without a gap between its periods, how long they are makes no difference: each Monday of a year is each Monday.
  const isEveryPeriod = interval === 1;
  const isInEveryMonth = (of: RruleParts['months']) =>
    readMonthDays({ monthDays: [start.day], positions: [] }, of) !== null;
  if (months) {
    if (frequency !== 'yearly' && !(frequency === 'monthly' && isEveryPeriod)) return null;
    const monthlyType = isPlain ? null : placeInMonth(parts);
    const isHeld = isPlain ? isInEveryMonth(months) : monthlyType !== null;
    return isHeld ? { frequency: 'yearly', byMonths: months, monthlyType } : null;
  }
  if (isPlain) {
    const isHeld =
      frequency === 'monthly'
        ? skip === 'BACKWARD' || isInEveryMonth(null)
        : frequency !== 'yearly' || !isLeapDay || skip === 'FORWARD';
    return isHeld ? { frequency } : null;
  }
  if (monthDays.length + positions.length === 0 && weekdays.every(({ ordinal }) => ordinal === 0)) {
    const byWeekdays = weekdays.map(({ weekday }) => weekday);
    return frequency === 'weekly' || isEveryPeriod ? { frequency: 'weekly', byWeekdays } : null;
  }
  const monthlyType = placeInMonth(parts);
  if (!monthlyType) return null;
  if (frequency === 'monthly') return { frequency, monthlyType };
  // A day without its month is one of each month.
  return monthlyType.type === 'MonthlyDay' && isEveryPeriod ? { frequency: 'monthly', monthlyType } : null;
}

/** The one place in a month that the rule names. Null where a month has no such place. */
function placeInMonth({ frequency, weekdays, monthDays, months, positions }: RruleParts): MonthlyRule | null {
  // Positions are counted through the whole period.
  const isOfMonth = frequency === 'monthly' || months?.length === 1;
  if (positions.length > 0 && !isOfMonth) return null;
  const isAnyWeekday = new Set(weekdays.map(({ weekday }) => weekday)).size === 7;
  const [first] = weekdays;
  const isEachWeek = weekdays.every(({ ordinal }) => ordinal === 0);
  if (monthDays.length > 0 || (isAnyWeekday && isEachWeek)) {
    if (first && !isAnyWeekday) return null;
    const named = monthDays.length > 0 ? monthDays : Array.from({ length: 31 }, (_, index) => index + 1);
    const days = readMonthDays({ monthDays: named, positions }, months);
    return days && { type: 'MonthlyDay', days };
  }
  if (!first || weekdays.length > 1 || positions.length > 1) return null;
  const { weekday, ordinal } = first;
  const [position = ordinal] = positions;
  const isOne = position !== 0 && (ordinal === 0 || positions.length === 0);
  return isOne ? { type: 'MonthlyWeekday', weekNumber: position, weekday } : null;
}
