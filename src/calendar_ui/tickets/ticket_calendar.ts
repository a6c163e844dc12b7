import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { lunarDayName } from '../../calendar_core/lunar/lunar_texts.ts';
import { formatCalendarDateLabel, toPickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { ticketSaleHint } from '../../month_grid/cell/ticket_sale_hint.ts';
import { ChosenDay } from '../../month_grid/small/chosen_day.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

/** For which day tickets go on sale on another one, and what to say of it. */
export interface TicketSale {
  readonly travelDay: DateTime;
  /** Empty when no holiday begins there. */
  readonly holiday: string;
  /** 10月2日, near the Spring Festival 初五 or 腊月廿八. */
  readonly travelLabel: string;
  /** With its month; empty where people travel by the solar calendar. */
  readonly lunarDay: string;
}

/** A month of days on which tickets go on sale. */
export class TicketCalendarState extends ViewState<{ readonly services: Services }> {
  private readonly chosen = new ChosenDay(this.today);

  override start(): void {
    this.listen(this.settings.settingsChanges, () => this.update());
    this.listen(this.props.services.get(tickerKey).days, () => this.update());
  }

  get today(): DateTime {
    return this.props.services.get(deviceKey).clock.today;
  }

  get weekStart(): number {
    return this.settings.weekStart;
  }

  get selectedDay(): DateTime {
    return this.chosen.day;
  }

  get monthIndex(): number {
    return this.chosen.monthIndex;
  }

  selectDay(day: DateTime): void {
    this.update(() => {
      this.chosen.day = day;
    });
  }

  showMonth(index: number): void {
    this.update(() => {
      this.chosen.monthIndex = index;
    });
  }

  saleOn(day: DateTime): TicketSale | null {
    const presaleDays = this.settings.trainTicketPresaleDays;
    const hint = ticketSaleHint(day, { onlyHolidays: false, presaleDays });
    if (!hint) return null;
    const { travelDay, label, isHoliday, isLunar } = hint;
    const lunar = isLunar ? LunarDate.fromSolar(travelDay) : null;
    return {
      travelDay,
      holiday: !isHoliday ? '' : label === '元旦' ? '元旦节' : label,
      travelLabel: !lunar
        ? `${travelDay.month}月${travelDay.day}日`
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

  private get settings() {
    return this.props.services.get(appSettingsKey);
  }
}

export function dateText(day: DateTime): string {
  return formatCalendarDateLabel(toPickedDate(day), { prefix: false });
}
