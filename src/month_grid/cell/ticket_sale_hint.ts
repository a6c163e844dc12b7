import type { DateTime } from '../../base/time/date_time.ts';
import { festivalWindowOf } from '../../calendar_core/festivals/festival_windows.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { lunarDayName } from '../../calendar_core/lunar/lunar_texts.ts';

/** On the day when train tickets for another day go on sale. */
export interface TicketSaleHint {
  readonly saleDay: DateTime;
  readonly travelDay: DateTime;
  readonly label: string;
  /** The label names a holiday. */
  readonly isHoliday: boolean;
  /** The label is, or would without its holiday be, a lunar day. */
  readonly isLunar: boolean;
}

interface TicketSaleOptions {
  readonly onlyHolidays: boolean;
  /** Counting the day of travel. */
  readonly presaleDays: number;
  readonly holidayInfoOf?: typeof festivalWindowOf;
}

export function ticketSaleHint(
  saleDay: DateTime,
  { onlyHolidays, presaleDays, holidayInfoOf = festivalWindowOf }: TicketSaleOptions,
): TicketSaleHint | null {
  const travelDay = saleDay.addDays(Math.min(Math.max(presaleDays, 1), 60) - 1);
  const info = holidayInfoOf(travelDay);
  if (!info && onlyHolidays) return null;
  const isLunar = info?.solar === false;
  const holiday = info?.holiday ?? '';
  const day = isLunar
    ? lunarDayName(LunarDate.fromSolar(travelDay)?.day ?? 0)
    : `${travelDay.month}.${travelDay.day}`;
  return { saleDay, travelDay, label: holiday || day, isHoliday: holiday !== '', isLunar };
}
