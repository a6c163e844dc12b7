import type { DateTime } from '../../base/time/date_time.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';

/** What a form knows of its lunar dates. */
export interface LunarChoice {
  readonly hasDate: boolean;
  readonly isLunar: boolean;
  /** The lunar start where the user chose one; else that of the start's date. */
  readonly lunarYear: number | null;
  readonly lunarMonth: number | null;
  readonly lunarDay: number | null;
  readonly isLeapMonth: boolean;
  readonly endLeapMonth: boolean;
  readonly repeatEndLeapMonth: boolean;
}

/** The lunar settings that a form gives its item; null for an item that goes by the solar calendar. */
export function lunarRepeatSpec(choice: LunarChoice, start: DateTime | null): SpecialDateData | null {
  const lunar = choice.hasDate && choice.isLunar && start ? LunarDate.fromSolar(start) : null;
  if (!lunar) return null;
  const { isLeapMonth, endLeapMonth, repeatEndLeapMonth } = choice;
  return new SpecialDateData({
    isLunar: true,
    isLeapMonth,
    endLeapMonth,
    repeatEndLeapMonth,
    originYear: choice.lunarYear ?? lunar.year,
    lunarMonth: choice.lunarMonth ?? Math.abs(lunar.month),
    lunarDay: choice.lunarDay ?? lunar.day,
  });
}
