import type { HolidayType } from '../../app_state/enumerations.ts';
import { lunarDayName, lunarMonthName } from '../../calendar_core/lunar/lunar_texts.ts';

interface YearlyDate {
  readonly type: HolidayType;
  readonly month: number;
  readonly day: number;
}

/** 10月1日, 正月初一 */
export function yearlyDateText({ type, month, day }: YearlyDate): string {
  return type === 'lunar' ? lunarMonthName(month) + lunarDayName(day) : `${month}月${day}日`;
}
