import type { DateTime } from '../../base/time/date_time.ts';
import { festivalWindowOf } from '../../calendar_core/festivals/festival_windows.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { lunarDayName } from '../../calendar_core/lunar/lunar_texts.ts';

/** Says on a day that train tickets for another day go on sale. */
export interface TicketSaleHint {
  readonly saleDay: DateTime;
  readonly travelDay: DateTime;
  readonly label: string;
  /** Whether the label names a holiday. */
  readonly isHoliday: boolean;
  /** Whether the label is a lunar day, or would be without its holiday. */
  readonly isLunar: boolean;
}

interface TicketSaleOptions {
  readonly onlyHolidays: boolean;
  /** How many days ahead tickets are sold, counting the day of travel. */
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
