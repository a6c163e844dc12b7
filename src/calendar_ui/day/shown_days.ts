import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { Cancel } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { dayChangesKey } from '../../storage/day_changes.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

interface ShownDays {
  readonly first: DateTime;
  readonly last: DateTime;
}

/**
 * State of a view that shows some days. The view is drawn again when anything on them changes, and when another day
 * begins.
 */
export abstract class ShownDaysState<Props extends { readonly services: Services }> extends ViewState<Props> {
  private unfollow: Cancel = () => {};

  get today(): DateTime {
    return this.props.services.get(deviceKey).clock.today;
  }

  protected abstract get shownDays(): ShownDays;

  override start(): void {
    this.listen(this.props.services.get(tickerKey).days, () => this.refresh());
    this.follow();
  }

  override stop(): void {
    this.unfollow();
  }

  override propsChanged(): void {
    this.refresh();
  }

  /** Draws again, and follows the days that are shown now: they may have changed. */
  protected refresh(): void {
    this.follow();
    this.update();
  }

  private follow(): void {
    this.unfollow();
    const { first, last } = this.shownDays;
    const changes = this.props.services.get(dayChangesKey).ofDays(first, last);
    this.unfollow = changes.listen(() => this.refresh());
  }
}
