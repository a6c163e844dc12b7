/*
 * Words a yearly date by its calendar: the type 'lunar' joins the lunar names of month and day,
 * any other type takes the plain month and day form.
 */
import type { HolidayType } from '../../app_state/enumerations.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { lunarDayName, lunarMonthName } from '../../calendar_core/lunar/lunar_texts.ts';

interface YearlyDate {
  readonly type: HolidayType;
  readonly month: number;
  readonly day: number;
}

/** A date without its year: 10月1日, 正月初一 */
export function yearlyDateText(date: YearlyDate): string {
  return date.type === 'lunar' ? lunarMonthName(date.month) + lunarDayName(date.day) : monthDayText(date);
}
