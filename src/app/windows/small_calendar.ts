import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { DaySelection } from '../../month_grid/grid/day_selection.ts';
import { dayInMonth } from '../../month_grid/month_geometry.ts';
import { MonthController } from '../../month_grid/months/month_controller.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

interface SmallCalendarInput {
  readonly services: Services;
}

/** State of the small calendar: its month, and the day whose cards stand below that. It begins with today. */
export class SmallCalendarState extends ViewState<SmallCalendarInput> {
  today = this.clock.today;
  readonly selection = new DaySelection(this.today);
  readonly months = new MonthController(this.today);

  override start(): void {
    const { services } = this.props;
    this.listen(services.get(tickerKey).days, () => this.followToday());
    this.listen(services.get(appSettingsKey).calendarDisplayRevision, () => this.update());
    this.listen(this.selection, () => this.update());
    this.listen(this.months.month, () => this.update());
  }

  get day(): DateTime {
    return this.selection.day ?? this.today;
  }

  /** The first day of the month. */
  get month(): DateTime {
    return this.months.month.value;
  }

  get isAtToday(): boolean {
    return this.day.isSameDay(this.today) && this.month.isSameDay(this.today.with({ day: 1 }));
  }

  showDate(date: DateTime): void {
    this.selection.day = date;
    this.months.showDate(date);
  }

  /** Shows another month, at the same day. */
  showMonth(month: DateTime): void {
    this.showDate(dayInMonth(month, this.day.day));
  }

  returnToday(): void {
    this.showDate(this.today);
  }

  createEvent(start = this.day): void {
    void this.props.services.get(itemEditorKey).showEventEditor({ tab: 'event', start });
  }

  /** The tabs of the main window to which the small one leads. */
  get tabIds(): readonly string[] {
    const { mobileNavTabs } = this.props.services.get(appSettingsKey);
    const ids: string[] = mobileNavTabs.filter(id => id !== 'overview' && id !== 'settings');
    if (!ids.includes('note')) {
      const place = ids.indexOf('record');
      ids.splice(place < 0 ? ids.length : place, 0, 'note');
    }
    return ['overview', ...ids];
  }

  openTab(id: string): void {
    this.props.services.get(pageOpenerKey).openTab?.(id);
  }

  /** Follows midnight, if the user has left the calendar on today. */
  private followToday(): void {
    const wasAtToday = this.day.isSameDay(this.today);
    this.today = this.clock.today;
    if (wasAtToday) this.returnToday();
    else this.update();
  }

  private get clock() {
    return this.props.services.get(deviceKey).clock;
  }
}
