import type { Services } from '../../app_state/services.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { tellNotStored } from '../../ui_common/feedback/stored_or_told.ts';
import { cycleErrorMessage } from '../rules/cycle_values.ts';

/** Lets the user do one thing after the other on a page about periods, so that a second quick press does nothing. */
export class BusyGuard {
  readonly isBusy = new ValueNotifier(false);

  constructor(private readonly services: Services) {}

  /** Resolves when the action has ended. If it failed, the user has been told. */
  async runCyclePageAction(action: () => Promise<unknown>): Promise<void> {
    if (this.isBusy.value) return;
    this.isBusy.value = true;
    try {
      await action();
    } catch (error) {
      tellNotStored(this.services, error, cycleErrorMessage(error));
    } finally {
      this.isBusy.value = false;
    }
  }
}
