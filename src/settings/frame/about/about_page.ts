import type { Services } from '../../../app_state/services.ts';
import { updateCheckKey } from '../../../app_state/update_check.ts';
import { ViewState } from '../../../ui_common/state/view_state.ts';

export class AboutPageState extends ViewState<{ readonly services: Services }> {
  isChecking = false;
  private readonly updates = this.props.services.find(updateCheckKey);

  get canCheck(): boolean {
    return this.updates !== null;
  }

  async checkForUpgrade(): Promise<void> {
    if (this.isChecking) return;
    this.update(() => {
      this.isChecking = true;
    });
    await this.updates?.checkForUpgradeManually(this);
    this.update(() => {
      this.isChecking = false;
    });
  }
}
