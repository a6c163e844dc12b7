import type { DateTime } from '../../base/time/date_time.ts';
import { LunarDate } from '../lunar/lunar_date.ts';
import { lunarMonthOf } from '../lunar/lunar_year.ts';
import { lunarYearOf } from '../lunar/lunar_year_of.ts';
import { type DayPattern, monthDays } from './day_patterns.ts';
import type { RecurrenceRule } from './recurrence_rule.ts';
import type { SpecialDateData } from './special_date_data.ts';
import { specialDateInYear } from './special_date_in_year.ts';

export function lunarPatternOf(rule: RecurrenceRule, data: SpecialDateData, start: DateTime): DayPattern {
  return rule.frequency === 'yearly'
    ? lunarYearlyPattern(rule, data, start)
    : lunarMonthlyPattern(rule, data, start);
}

function lunarYearlyPattern(
  { interval }: RecurrenceRule,
  data: SpecialDateData,
  start: DateTime,
): DayPattern {
  const startYear = lunarYearOf(start);
  const isOlder = data.originYear > 1 && data.originYear < startYear;
  const firstYear = isOlder ? data.originYear : startYear;
  return {
    daysOf(period) {
      // The first year has only the start itself. An older lunar table may have put it a day beside the date of this
      // one.
      if (period === 0) return [];
      const year = firstYear + period * interval;
      const date = specialDateInYear(data, start, year);
      if (!date) console.warn(`❌ LunarHelper 返回 null，跳过 ${year} 年`);
      return date ? [date.epochDay] : [];
    },
    periodOf: date => Math.floor((lunarYearOf(date) - firstYear) / interval),
  };
}

/** Repeats by lunar months. A leap month belongs to the month before it and has no days of its own. */
function lunarMonthlyPattern(
  { interval, monthlyType }: RecurrenceRule,
  data: SpecialDateData,
  start: DateTime,
): DayPattern {
  const ownDay = data.lunarDay ?? LunarDate.fromSolar(start)?.day ?? start.day;
  const days = monthlyType?.type === 'MonthlyDay' ? monthlyType.days : [ownDay];
  const firstMonth = lunarMonthIndexOf(start);
  return {
    daysOf(period) {
      const index = firstMonth + period * interval;
      const month = lunarMonthOf(Math.floor(index / 12), (index % 12) + 1);
      return month ? monthDays(month.firstDay, month.dayCount, days) : [];
    },
    periodOf: date => Math.floor((lunarMonthIndexOf(date) - firstMonth) / interval),
  };
}

/** Counts lunar months. Days outside the lunar calendar only have to come before or after all others. */
function lunarMonthIndexOf(date: DateTime): number {
  const lunar = LunarDate.fromSolar(date);
  return lunar ? lunar.year * 12 + Math.abs(lunar.month) - 1 : date.year * 12;
}
