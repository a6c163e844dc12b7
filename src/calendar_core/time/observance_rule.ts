import { FormatError } from '../../base/text/format_error.ts';
import { type DateTime, epochDayOf } from '../../base/time/date_time.ts';
import type { Duration } from '../../base/time/duration.ts';
import { firstCalendarYear } from '../days/calendar_dates.ts';
import { daysOfRrule } from '../ics/rrule_days.ts';
import { readRruleParts, rruleValues } from '../ics/rrule_parts.ts';
import { parseIcsDateTime } from '../ics/values.ts';

const numbers = String.raw`[+-]?\d+(?:,[+-]?\d+)*`;
const weekdays = String.raw`[+-]?\d*(?:MO|TU|WE|TH|FR|SA|SU)`;
const readablePart = new RegExp(
  `^(?:FREQ=(?:DAILY|WEEKLY|MONTHLY|YEARLY)|(?:INTERVAL|COUNT)=0*[1-9]\\d*|UNTIL=.*|WKST=${weekdays}|` +
    `BYDAY=${weekdays}(?:,${weekdays})*|BY(?:MONTH|MONTHDAY|YEARDAY|WEEKNO|SETPOS|HOUR|MINUTE|SECOND)=${numbers})$`,
);

/**
 * The days on which the clocks of a VTIMEZONE change, from `start` on and before `horizon`, as the clock before the
 * change shows them.
 */
export function observanceOnsets(
  text: string,
  start: DateTime,
  offsetFrom: Duration,
  horizon: DateTime,
): readonly DateTime[] {
  const values = rruleValues(text);
  const isYearly = values.get('FREQ') === 'YEARLY';
  if ((values.get('WKST') ?? 'MO') !== 'MO' && (!isYearly || values.has('BYWEEKNO'))) {
    throw new FormatError('Unsupported observance week start', text);
  }
  const refuse = (name: string): never => {
    throw new FormatError(`Unsupported VTIMEZONE rule: ${name}`, text);
  };
  // Some programs repeat the time of day of the start in the rule.
  const ownTimes = new Map([
    ['BYHOUR', start.hour],
    ['BYMINUTE', start.minute],
    ['BYSECOND', start.second],
  ]);
  for (const [name, value] of values) {
    const ownTime = ownTimes.get(name);
    const isOther = ownTime !== undefined && Number(value) !== ownTime;
    if (isOther || !readablePart.test(`${name}=${value}`)) refuse(name);
  }
  const parts = readRruleParts(text) ?? refuse('FREQ');
  const until = parts.until === '' ? null : parseIcsDateTime(parts.until).add(offsetFrom);
  const last = until?.isBefore(horizon) ? until : horizon.add(-1);
  // Leaves out what is long past: some definitions begin in 1601, and are read for each year that the calendar shows.
  return daysOfRrule(parts, start, last.epochDay, epochDayOf(firstCalendarYear, 1, 1))
    .map(day => start.addDays(day - start.epochDay))
    .filter(onset => !onset.isAfter(last));
}
