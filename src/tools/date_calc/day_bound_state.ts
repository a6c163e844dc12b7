import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

/**
 * State of a calculation that begins with today. Its tab may stay open for weeks: until it is used, it follows
 * midnight.
 */
export abstract class DayBoundState<Props extends { readonly services: Services }> extends ViewState<Props> {
  protected isUsed = false;
  private begunOn = this.today;

  override start(): void {
    const follow = () => {
      const { today } = this;
      if (this.isUsed || today.isSameDay(this.begunOn)) return;
      this.begunOn = today;
      this.update(() => this.beginWith(today));
    };
    this.listen(this.props.services.get(tickerKey).days, follow);
    follow();
  }

  protected get today(): DateTime {
    return this.props.services.get(deviceKey).clock.today;
  }

  protected abstract beginWith(today: DateTime): void;
}
