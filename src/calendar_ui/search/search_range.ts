import type { DateTime } from '../../base/time/date_time.ts';
import { dottedDateText } from '../../calendar_core/days/date_texts.ts';
import type { DateRange } from '../../month_grid/pickers/date_range_picker.ts';

/** The ranges to search: all lie around today, except the days that the user has picked. */
export type SearchRangePreset =
  'recent6Months' | 'thisWeek' | 'thisMonth' | 'recent3Months' | 'thisYear' | 'custom';

interface PresetForm {
  readonly id: Exclude<SearchRangePreset, 'custom'>;
  readonly label: string;
  /** The name where it stands alone. */
  readonly fullLabel?: string;
  readonly rangeAround: (today: DateTime) => DateRange;
}

export const searchRangePresets: readonly PresetForm[] = [
  {
    id: 'recent6Months',
    label: '近6个月',
    rangeAround: today => ({ start: monthsAfter(today, -3), end: monthsAfter(today, 3) }),
  },
  {
    id: 'thisWeek',
    label: '本周',
    rangeAround: today => ({
      start: today.addDays(1 - today.weekday),
      end: today.addDays(7 - today.weekday),
    }),
  },
  {
    id: 'thisMonth',
    label: '本月',
    rangeAround: today => ({
      start: today.with({ day: 1 }),
      end: today.with({ month: today.month + 1, day: 0 }),
    }),
  },
  {
    id: 'recent3Months',
    label: '3个月',
    fullLabel: '近3个月',
    rangeAround: today => ({ start: monthsAfter(today, -3), end: today }),
  },
  {
    id: 'thisYear',
    label: '今年',
    rangeAround: today => ({
      start: today.with({ month: 1, day: 1 }),
      end: today.with({ month: 12, day: 31 }),
    }),
  },
];

/** A range in words: 2024.3.5 - 2024.6.30 */
export function searchRangeText({ start, end }: DateRange): string {
  return `${dottedDateText(start)} - ${dottedDateText(end)}`;
}

/** The same day of another month. Where that is too short, its days go on in the next one. */
function monthsAfter(day: DateTime, count: number): DateTime {
  return day.with({ month: day.month + count });
}

/** A range with another start. The day that was chosen last stays, and moves the other one along. */
export function withStart({ end }: DateRange, start: DateTime): DateRange {
  return { start, end: end.isBefore(start) ? start : end };
}

export function withEnd({ start }: DateRange, end: DateTime): DateRange {
  return { start: end.isBefore(start) ? end : start, end };
}
