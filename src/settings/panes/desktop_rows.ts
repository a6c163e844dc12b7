import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { TrayAbilities } from '../../platform/tray.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

interface DesktopRowsProps {
  readonly services: Services;
}

/** State of the rows about the desktop around the app. Examples leave that alone. */
export class DesktopRowsState extends ViewState<DesktopRowsProps> {
  abilities: TrayAbilities = { icon: false, startsAtLogIn: null };
  isBusy = false;

  override start(): void {
    if (!this.device.isDemo) void this.look();
  }

  async startAtLogIn(isWanted: boolean): Promise<void> {
    if (this.isBusy) return;
    this.update(() => {
      this.isBusy = true;
    });
    try {
      await this.device.tray.startAtLogIn(isWanted);
    } catch (error) {
      console.error('[DesktopRows]', error);
      this.props.services.get(toastCenterKey).showErrorToast('没有成功，请重试');
    }
    await this.look();
    this.update(() => {
      this.isBusy = false;
    });
  }

  private get device() {
    return this.props.services.get(deviceKey);
  }

  private async look(): Promise<void> {
    try {
      const abilities = await this.device.tray.abilities();
      this.update(() => {
        this.abilities = abilities;
      });
    } catch (error) {
      console.error('[DesktopRows]', error);
    }
  }
}
