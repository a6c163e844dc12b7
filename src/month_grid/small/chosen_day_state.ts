/*
 * Keeps the chosen day and the shown month of a page in one `ChosenDay`, and redraws the page when
 * either changes. Changes of the settings and of the day come in through the listeners set up in
 * `start`. `lastToday` remembers which day was today at the last look, so that a new day can be
 * told from a mere tick.
 */
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { ChosenDay } from './chosen_day.ts';

/** The state of a page with a `PagedMonth`, one day of which is chosen. */
export class ChosenDayState<Props extends { readonly services: Services }> extends ViewState<Props> {
  /**
   * Made while the object is being constructed, so a subclass that overrides `firstDay` cannot use
   * its own fields there.
   */
  private readonly chosen = new ChosenDay(this.firstDay);
  private lastToday = this.today;

  override start(): void {
    const { services } = this.props;
    this.listen(services.get(appSettingsKey).settingsChanges, () => this.update());
    const ticker = services.get(tickerKey);
    this.listen(ticker.days, () => this.followToday(ticker.isLate));
    // Catches a day that has changed between construction and start; otherwise it returns at once.
    this.followToday(true);
  }

  get today(): DateTime {
    return this.props.services.get(deviceKey).clock.today;
  }

  get weekStart(): number {
    return this.props.services.get(appSettingsKey).weekStart;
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
      // Only the month changes; the number of the day stays, so the selected day moves along into
      // the shown month.
      this.chosen.monthIndex = index;
    });
  }

  /** Chooses the new day when today was chosen, or when the user comes back on another day. */
  private followToday(hasComeBack: boolean): void {
    const { lastToday, today } = this;
    if (today.isSameDay(lastToday)) return;
    this.lastToday = today;
    // With the 14th chosen when the 15th begins, the 15th becomes chosen. With the 10th chosen it
    // stays, and the page is only redrawn to mark the new today.
    if (hasComeBack || this.selectedDay.isSameDay(lastToday)) this.selectDay(today);
    else this.update();
  }

  protected get firstDay(): DateTime {
    return this.today;
  }
}
