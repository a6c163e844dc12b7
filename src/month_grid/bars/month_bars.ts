/*
 * Decides which bars are dimmed because their item is over, and tells the view when that may have
 * changed. Display settings update it at once, the passing of a minute only while dimming is on.
 */
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { Ticker } from '../../base/time/ticker.ts';
import { daysOfSpan, type ShownSpan } from '../../events/range/item_days.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

export interface MonthBarsNeeds {
  readonly settings: Pick<
    AppSettings,
    'calendarDisplayRevision' | 'calendarEventColorMode' | 'dimExpiredEvents'
  >;
  readonly ticker: Ticker;
  readonly clock: Clock;
}

export class MonthBarsState extends ViewState<MonthBarsNeeds> {
  override start(): void {
    const { settings, ticker } = this.props;
    this.listen(settings.calendarDisplayRevision, () => this.update());
    this.listen(ticker.minutes, () => {
      // Read at each tick, so switching dimming on later works without listening again.
      if (settings.dimExpiredEvents) this.update();
    });
  }

  get colorMode() {
    return this.props.settings.calendarEventColorMode;
  }

  isDimmed(item: ShownSpan): boolean {
    const { settings, clock } = this.props;
    return settings.dimExpiredEvents && isItemEnded(item, clock.now);
  }
}

/** Whether an item is over. One that lasts all day is when its last day is. */
export function isItemEnded(item: ShownSpan, now: DateTime): boolean {
  // The day must lie wholly behind: an item for 2 to 4 June is not over on the 4th.
  return item.allDay ? daysOfSpan(item).last < now.epochDay : (item.end ?? item.start).isBefore(now);
}
