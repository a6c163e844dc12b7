/*
 * Turns a repeat described by loose JSON fields into a RecurrenceRule. The fields are first read
 * into range-checked lists and numbers, then freq decides which of them enter the rule. Days,
 * weekdays and months that a rule needs but the phrase lacks are taken from the first day, so a
 * bare weekly phrase repeats on that day's weekday.
 */
import { Month, Weekday } from '../../app_state/enumerations.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { parseInteger, readDate } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../recurrence/recurrence_rule.ts';

/**
 * The rule of a repeat that was named in words. What the words leave open follows from the first day. Null for a
 * frequency that nobody knows.
 */
export function ruleFromRepeatPhrase(phrase: JsonObject, firstDay: DateTime): RecurrenceRule | null {
  const interval = parseInteger(phrase.interval) ?? 1;
  const weekdays = numbersOf(phrase.byWeekdays, 1, 7).map(number => Weekday.at(number - 1));
  const days = numbersOf(phrase.byMonthDays, -1, 31);
  const weekNumber = parseInteger(phrase.weekOfMonth);
  const [weekday] = weekdays;
  // Only the first weekday counts here, and a weekOfMonth of 0 or none leads to days of the month.
  // Daily and weekly rules ignore the result.
  const monthlyType =
    weekNumber && weekday
      ? ({ type: 'MonthlyWeekday', weekNumber, weekday } as const)
      : ({ type: 'MonthlyDay', days: days.length > 0 ? days : [firstDay.day] } as const);

  const last = readDate(phrase.until);
  // Somebody who moves the first day behind the last one wants no empty series.
  const until = last?.isBefore(firstDay.date) ? null : last;
  switch (phrase.freq) {
    case 'daily':
      return new RecurrenceRule({
        frequency: 'daily',
        interval,
        dateFilter: phrase.dateFilter === 'legalWorkday' ? 'legalWorkday' : null,
        until,
      });
    case 'weekly': {
      const byWeekdays = weekdays.length > 0 ? weekdays : [Weekday.at(firstDay.weekday - 1)];
      return new RecurrenceRule({ frequency: 'weekly', interval, byWeekdays, until });
    }
    case 'monthly':
      return new RecurrenceRule({ frequency: 'monthly', interval, monthlyType, until });
    case 'yearly': {
      const months = numbersOf(phrase.byMonths, 1, 12);
      // Without a usable month, a first day of 17 March gives 3 and so Month.at(2), since the
      // index starts at 0.
      const byMonths = (months.length > 0 ? months : [firstDay.month]).map(number => Month.at(number - 1));
      return new RecurrenceRule({ frequency: 'yearly', interval, byMonths, monthlyType, until });
    }
    default:
      return null;
  }
}

function numbersOf(value: unknown, least: number, most: number): readonly number[] {
  // An unreadable entry becomes 0 and is dropped along with real zeros, which the range of -1 to
  // 31 would let through: [0, 15, 40] leaves [15].
  const numbers = Array.isArray(value) ? value.map(each => parseInteger(each) ?? 0) : [];
  return numbers.filter(number => number !== 0 && number >= least && number <= most);
}
