import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { openCampaignLink, reportNotice } from './open_campaign_link.ts';
import type { RemoteAdSlot } from './remote_ad_slot.ts';

interface RemotePopupProps {
  readonly services: Services;
  readonly slot: RemoteAdSlot;
  /** Closes this popup alone, whatever lies over it by then. */
  readonly close: () => void;
}

export class RemotePopupState extends ViewState<RemotePopupProps> {
  /** Seconds until the popup closes by itself; 0 when it stays until the user closes it. */
  secondsLeft = this.props.slot.autoCloseSeconds;

  override start(): void {
    reportNotice(this.props.services, 'ad_impression', this.props.slot);
    if (this.secondsLeft > 0) this.countDown();
  }

  get hasCloseButton(): boolean {
    return this.props.slot.dismissible || this.props.slot.autoCloseSeconds === 0;
  }

  async openLink(): Promise<void> {
    const { services, slot, close } = this.props;
    const isOpened = await openCampaignLink(services, slot);
    if (isOpened || !this.hasCloseButton) close();
  }

  private countDown(): void {
    const { services, close } = this.props;
    const tick = () => {
      if (this.secondsLeft === 1) return close();
      this.update(() => this.secondsLeft--);
      this.countDown();
    };
    this.own(services.get(deviceKey).clock.after(1_000, tick));
  }
}
