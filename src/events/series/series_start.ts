import type { DateTime } from '../../base/time/date_time.ts';
import { daysInMonth } from '../../calendar_core/days/calendar_dates.ts';
import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import { patternOf, returnsOnLunarDay } from '../../calendar_core/recurrence/rule_pattern.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';

/**
 * By how many days an occurrence may miss the day on which it is expected. Months and weekdays do not keep step: of
 * second Tuesdays that become Wednesdays some go a day ahead, others six days back.
 */
export function mostDaysBeside(rule: RecurrenceRule, isTogether: boolean): number {
  return isTogether && (rule.frequency === 'monthly' || rule.frequency === 'yearly') ? 7 : 0;
}

/**
 * The first day of a series that has the shown day too: the `expected` one if it suits the rule, else one right beside it
 * where all days have moved together, else the next. Every second week that is picked in a later week may have to begin
 * a week later.
 */
export function firstFittingStart(
  expected: DateTime,
  shownStart: DateTime,
  seriesFrom: (start: DateTime) => RepeatingItem,
  isTogether: boolean,
): DateTime {
  const { recurrence: rule, specialData } = seriesFrom(shownStart);
  if (!rule || expected.isSameDay(shownStart)) return shownStart;
  // In other lunar years the same date lies up to a leap month away.
  const isLunarYearly = rule.frequency === 'yearly' && returnsOnLunarDay(rule, specialData);
  const besides = isLunarYearly ? 30 : mostDaysBeside(rule, isTogether);
  const earliest = expected.addDays(-besides);
  // Counted from the year of birth, that year would have no day of its own.
  const pattern = patternOf(rule, shownStart, specialData?.copyWith({ originYear: 0 }) ?? null);
  const lastPeriod = pattern.periodOf(shownStart);
  const days: number[] = [];
  for (let period = pattern.periodOf(earliest); period <= lastPeriod; period++) {
    days.push(...pattern.daysOf(period));
  }
  const distanceOf = (day: number) => Math.abs(day - expected.epochDay);
  const starts = days
    .filter(day => day >= earliest.epochDay && day < shownStart.epochDay)
    .sort((a, b) => distanceOf(a) - distanceOf(b))
    .map(day => shownStart.addDays(day - shownStart.epochDay));
  return starts.find(start => namesDay(seriesFrom(start), shownStart)) ?? shownStart;
}

/** A fifth Monday in February comes every 40 years at most. */
const mostPeriodsWithoutDay = 40;

/** The first day from this one on that a series may begin with, if it is to have no other days than its rule names. */
export function nextNamedDay(
  rule: RecurrenceRule,
  from: DateTime,
  specialData: SpecialDateData | null,
): DateTime {
  // What returns every lunar year does so on the day of its start.
  if (rule.frequency === 'yearly' && returnsOnLunarDay(rule, specialData)) return from;
  const pattern = patternOf(rule.copyWith({ interval: 1 }), from, specialData);
  for (let period = 0; period <= mostPeriodsWithoutDay; period++) {
    const day = pattern.daysOf(period).find(named => named >= from.epochDay);
    if (day !== undefined) return from.addDays(day - from.epochDay);
  }
  return from;
}

/**
 * A monthly rule that has the start and a later day of a series, which have moved together. The 31st is the 28th in February:
 * when that one goes to the 27th, the others go to the last day but one, and with it back again.
 */
export function withDayOfBoth(
  rule: RecurrenceRule,
  start: DateTime,
  shownStart: DateTime,
  isCutShort: boolean,
): RecurrenceRule {
  const { frequency, monthlyType } = rule;
  const hasOneDay = !monthlyType || (monthlyType.type === 'MonthlyDay' && monthlyType.days.length === 1);
  if (frequency !== 'monthly' || !hasOneDay) return rule;
  const onDay = (day: number) => rule.copyWith({ monthlyType: { type: 'MonthlyDay', days: [day] } });
  const hasBoth = (recurrence: RecurrenceRule) =>
    [start, shownStart].every(date => namesDay({ start, recurrence, specialData: null }, date));
  const { year, month, day } = shownStart;
  const fromEnd = day - daysInMonth(year, month) - 1;
  return [rule, onDay(start.day)].find(hasBoth) ?? (isCutShort ? onDay(fromEnd) : rule);
}

/** Whether a rule names a date of its series. A series may begin on a day that it does not name. */
export function namesDay(
  { start, recurrence, specialData }: Pick<RepeatingItem, 'start' | 'recurrence' | 'specialData'>,
  date: DateTime,
): boolean {
  if (!start || !recurrence) return false;
  const pattern = patternOf(recurrence, start, specialData);
  return pattern.daysOf(pattern.periodOf(date)).includes(date.epochDay);
}
