import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { dateText, monthDayText } from '../../calendar_core/days/date_texts.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { lunarDayName } from '../../calendar_core/lunar/lunar_texts.ts';
import { ticketSaleHint } from '../../month_grid/cell/ticket_sale_hint.ts';
import { ChosenDayState } from '../../month_grid/small/chosen_day_state.ts';

/** What a day says of the tickets that go on sale on it. */
export interface TicketSale {
  readonly travelDay: DateTime;
  /** Name of the holiday that begins on the day of travel, or empty. */
  readonly holiday: string;
  /** The day of travel: 10月2日, near the Spring Festival 初五 or 腊月廿八. */
  readonly travelLabel: string;
  /** The lunar day of travel with its month. Empty where people travel by the solar calendar. */
  readonly lunarDay: string;
}

/** State of the month in which each day tells what goes on sale. */
export class TicketCalendarState extends ChosenDayState<{ readonly services: Services }> {
  saleOn(day: DateTime): TicketSale | null {
    const presaleDays = this.props.services.get(appSettingsKey).trainTicketPresaleDays;
    const hint = ticketSaleHint(day, { onlyHolidays: false, presaleDays });
    if (!hint) return null;
    const { travelDay, label, isHoliday, isLunar } = hint;
    const lunar = isLunar ? LunarDate.fromSolar(travelDay) : null;
    return {
      travelDay,
      holiday: !isHoliday ? '' : label === '元旦' ? '元旦节' : label,
      travelLabel: !lunar
        ? monthDayText(travelDay)
        : lunar.month === 1
          ? lunarDayName(lunar.day)
          : lunar.monthDayText,
      lunarDay: lunar?.monthDayText ?? '',
    };
  }

  nameOf(day: DateTime): string {
    const sale = this.saleOn(day);
    if (!sale) return dateText(day);
    const { travelDay, holiday, lunarDay } = sale;
    return [
      `${dateText(day)}开售`,
      `${dateText(travelDay)}出发`,
      holiday,
      lunarDay && `农历${lunarDay}`,
      day.isSameDay(this.today) && '今天',
    ]
      .filter(Boolean)
      .join('，');
  }
}
