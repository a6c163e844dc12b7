/*
 * Turns a preset and a day into the range of days to check, and tells whether a range may be
 * checked. Both ends belong to a range, and the sums below rest on that.
 */
import type { DateTime } from '../../base/time/date_time.ts';
import { firstDayOfWeek } from '../../calendar_core/days/weeks.ts';
import type { DateRange } from '../../month_grid/pickers/date_range_picker.ts';

export type AuditRangePreset =
  'thisWeek' | 'nextWeek' | 'thisMonth' | 'nextMonth' | 'future30Days' | 'custom';

export const auditRangePresets: readonly {
  /**
   * A custom range has no fixed days, so it gets no label here.
   */
  readonly id: Exclude<AuditRangePreset, 'custom'>;
  readonly label: string;
}[] = [
  { id: 'thisWeek', label: '本周' },
  { id: 'nextWeek', label: '下周' },
  { id: 'thisMonth', label: '本月' },
  { id: 'nextMonth', label: '下月' },
  { id: 'future30Days', label: '未来30天' },
];

const monday = 1;
export const mostAuditDays = 366;

/** The days of a range. Weeks run from Monday to Sunday here, whatever the calendar begins them with. */
export function computeAuditRange(preset: AuditRangePreset, today: DateTime): DateRange {
  switch (preset) {
    case 'thisWeek':
      return weekFrom(firstDayOfWeek(today, monday));
    case 'nextWeek':
      return weekFrom(firstDayOfWeek(today, monday).addDays(7));
    case 'thisMonth':
      return monthOf(today);
    case 'nextMonth':
      // Day 1 is set together with the month: 31 January moved on by a month alone would name a
      // day that February lacks.
      return monthOf(today.with({ month: today.month + 1, day: 1 }));
    case 'future30Days':
      // Today counts too, so 29 days later makes 30.
      return { start: today, end: today.addDays(29) };
    case 'custom':
      return { start: today, end: today };
  }
}

export function isAuditRangeAllowed({ start, end }: DateRange): boolean {
  // Monday to Sunday are 6 days apart but 7 days long. An end on the day before the start gives 0
  // and is refused.
  const days = end.daysSince(start) + 1;
  return days > 0 && days <= mostAuditDays;
}

function weekFrom(start: DateTime): DateRange {
  return { start, end: start.addDays(6) };
}

function monthOf(day: DateTime): DateRange {
  // Day 0 of the next month stands for the last day of this one, so with has to carry over:
  // December asks for month 13, day 0, and means 31 December.
  return { start: day.with({ day: 1 }), end: day.with({ month: day.month + 1, day: 0 }) };
}
