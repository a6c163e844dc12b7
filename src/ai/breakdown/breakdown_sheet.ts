import { ViewState } from '../../ui_common/state/view_state.ts';
import type { BreakdownPlace, TaskBreakdownContent } from './breakdown_card.ts';

/** The card of a task's steps in a sheet of its own, outside the conversation. */
export class BreakdownSheetState extends ViewState<TaskBreakdownContent> implements BreakdownPlace {
  content = this.props;
  isWorking = false;

  change(changes: Partial<TaskBreakdownContent>): void {
    this.update(() => {
      this.content = { ...this.content, ...changes };
    });
  }

  async run(work: () => Promise<void>): Promise<void> {
    if (this.isWorking) return;
    this.update(() => {
      this.isWorking = true;
    });
    try {
      await work();
    } finally {
      this.update(() => {
        this.isWorking = false;
      });
    }
  }
}
