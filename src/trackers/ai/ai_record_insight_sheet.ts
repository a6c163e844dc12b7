import { SkillError } from '../../ai_client/skill_error.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { CanceledException } from '../../base/async/canceled_exception.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { foundItemsReviewKey } from '../../events/operations/found_items_review.ts';
import { copyTextWithToast } from '../../ui_common/cards/copy_text_with_toast.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { nextRecordEvent } from './next_record_event.ts';

export interface RecordInsightProps {
  readonly services: Services;
  readonly itemName: string;
  readonly answer: AsyncIterable<string>;
  /** When the next record is expected; null after a single one. */
  readonly predictedDate: DateTime | null;
}

/** What the assistant says of a tracker, while it comes. */
export class AiRecordInsightSheetState extends ViewState<RecordInsightProps> {
  text = '';
  isDone = false;
  hasFailed = false;
  /** Why the answer has failed, as far as the service says so. */
  reason = '';
  private hasBegun = false;
  private isReviewing = false;

  override start(): void {
    if (!this.hasBegun) void this.read();
  }

  copy(): Promise<void> {
    return copyTextWithToast(this.props.services, this.text, this, '已复制到剪贴板');
  }

  /**
   * Opens an event that reminds of the next record: the user looks through it and chooses its calendar. A second press
   * makes no second one.
   */
  async createReminder(): Promise<void> {
    if (this.isReviewing) return;
    const { services, itemName, predictedDate } = this.props;
    const day = predictedDate ?? services.get(deviceKey).clock.today.addDays(7);
    this.isReviewing = true;
    await services
      .get(foundItemsReviewKey)
      .reviewEvents([nextRecordEvent(services, itemName, day)])
      .finally(() => {
        this.isReviewing = false;
      });
  }

  private async read(): Promise<void> {
    this.hasBegun = true;
    try {
      for await (const piece of this.props.answer) this.update(() => (this.text += piece));
      this.hasFailed = this.text.trim() === '';
    } catch (error) {
      // The sheet is being closed.
      if (error instanceof CanceledException) return;
      this.hasFailed = true;
      if (error instanceof SkillError) this.reason = error.message;
    }
    this.update(() => (this.isDone = true));
  }
}
