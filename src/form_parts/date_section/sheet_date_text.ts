import type { DateTime } from '../../base/time/date_time.ts';
import { dayText } from '../../calendar_core/days/date_texts.ts';
import { formatCalendarDateLabel, toPickedDate } from '../../calendar_core/lunar/picked_date.ts';

interface SheetDateOptions {
  readonly currentYear: number;
  readonly isLunar: boolean;
}

/** A date in words: "3月5日 周四", with the year where that is another one; "农历2026年腊月廿九". */
export function sheetDateText(date: DateTime, { currentYear, isLunar }: SheetDateOptions): string {
  const picked = toPickedDate(date, isLunar);
  if (picked.isLunar) return `农历${formatCalendarDateLabel(picked, { prefix: false })}`;
  return (date.year === currentYear ? '' : `${date.year}年`) + dayText(date);
}
