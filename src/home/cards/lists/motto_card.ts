import type { Services } from '../../../app_state/services.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { dailyMotto, mottoCopyText } from '../../../tools/day/daily_motto.ts';
import { copyTextWithToast } from '../../../ui_common/cards/copy_text_with_toast.ts';
import { ViewState } from '../../../ui_common/state/view_state.ts';

interface MottoCardNeeds {
  readonly services: Services;
  /** The day of the board. */
  readonly date: DateTime;
}

/** State of the card with the saying of the day. Its buttons stand in the frame that the board puts around it. */
export class MottoCardState extends ViewState<MottoCardNeeds> {
  private turned = { epochDay: 0, offset: 0 };

  /** How many sayings the user has gone on from that of the day. Each day begins with its own. */
  get offset(): number {
    return this.turned.epochDay === this.props.date.epochDay ? this.turned.offset : 0;
  }

  next(): void {
    this.turnTo(this.props.date, this.offset + 1);
  }

  /** Shows another saying of a day. A dialog that was opened before midnight no longer concerns the card. */
  turnTo({ epochDay }: DateTime, offset: number): void {
    if (epochDay !== this.props.date.epochDay) return;
    this.update(() => {
      this.turned = { epochDay, offset };
    });
  }

  copy(): Promise<void> {
    const { services, date } = this.props;
    return copyTextWithToast(services, mottoCopyText(dailyMotto(date, this.offset)), this, '格言已复制');
  }
}
