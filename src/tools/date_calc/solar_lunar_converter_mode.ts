/*
 * Holds the single date that is shown in both calendars, and accepts a new one only if it has a
 * lunar date.
 */
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { lunarOfCalcDate } from './calc_dates.ts';
import { DayBoundState } from './day_bound_state.ts';

interface SolarLunarConverterProps {
  readonly services: Services;
}

/** State of 公农历换算: one day in both calendars. */
export class SolarLunarConverterMode extends DayBoundState<SolarLunarConverterProps> {
  date = this.today;
  /** Whether the field shows and takes the lunar date. */
  lunarInput = false;

  setLunarInput(lunarInput: boolean): void {
    this.update(() => {
      this.lunarInput = lunarInput;
    });
  }

  setDate(date: DateTime): void {
    if (!lunarOfCalcDate(date)) {
      const toasts = this.props.services.get(toastCenterKey);
      toasts.showToast('公农历换算支持 1900年1月31日—2100年12月31日', { owner: this });
      return;
    }
    // Reached only by an accepted date, so a refused one or a mere change of calendar leaves the
    // state following midnight.
    this.isUsed = true;
    this.update(() => {
      this.date = date;
    });
  }

  /**
   * The base class calls this within its own update.
   */
  protected override beginWith(today: DateTime): void {
    this.date = today;
  }
}
