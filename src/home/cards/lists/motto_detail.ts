import type { DateTime } from '../../../base/time/date_time.ts';
import type { Clipboard } from '../../../platform/clipboard.ts';
import { dailyMotto, type MottoEntry, mottoCopyText } from '../../../tools/day/daily_motto.ts';
import { ViewState } from '../../../ui_common/state/view_state.ts';

export interface MottoDetailProps {
  readonly clipboard: Pick<Clipboard, 'write'>;
  readonly date: DateTime;
  readonly initialOffset: number;
  readonly onOffsetChanged: (offset: number) => void;
}

export class MottoDetailState extends ViewState<MottoDetailProps> {
  copyState: 'idle' | 'copied' | 'failed' = 'idle';
  private offset = this.props.initialOffset;

  get motto(): MottoEntry {
    return dailyMotto(this.props.date, this.offset);
  }

  next(): void {
    this.update(() => {
      this.offset++;
      this.copyState = 'idle';
    });
    this.props.onOffsetChanged(this.offset);
  }

  async copy(): Promise<void> {
    const { offset } = this;
    const isCopied = await this.props.clipboard.write({ text: mottoCopyText(this.motto) }).then(
      () => true,
      () => false,
    );
    // The user has gone on to another saying, which was not copied.
    if (offset !== this.offset) return;
    this.update(() => {
      this.copyState = isCopied ? 'copied' : 'failed';
    });
  }
}
