import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { UpdateCheck } from '../../app_state/update_check.ts';
import { isJsonObject } from '../../base/text/json_object.ts';
import { syncErrorMessage } from '../../cloud/result_codes.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { whenUndisturbed } from '../../ui_common/dialogs/when_undisturbed.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { openOutside } from '../../ui_common/links/open_outside.ts';
import { askDaysOff } from './ask_days_off.ts';
import { upgradeDialogKey } from './upgrade_dialog_key.ts';
import { UpgradeInfo } from './upgrade_info.ts';
import type { WorkStateCache } from './work_state_cache.ts';

const minute = 60_000;
const pause = 240 * minute;
const pauseAfterFailure = 10 * minute;

/** The number by which the service knows the app on computers. That on phones is 4. */
const computer = '9';

interface Answer {
  readonly offer: UpgradeInfo | null;
  /** The days off. Undefined where there is no service, or none that knows them. */
  readonly workstate?: unknown;
}

/** Asks for new days off and, if there is a service, for new versions of the app. */
export class WorkState implements UpdateCheck {
  private nextCheckAt = Number.NEGATIVE_INFINITY;
  /** The version of which the user has heard. They hear of each once in a run of the app, unless they ask. */
  private lastOffer: UpgradeInfo | null = null;

  constructor(
    private readonly services: Services,
    private readonly daysOff: WorkStateCache,
  ) {}

  /** Asks when the app has started, and when somebody looks at it again. Failures are not told. */
  async checkOnForeground(): Promise<void> {
    const { clock } = this.services.get(deviceKey);
    if (clock.instant < this.nextCheckAt) return;
    this.nextCheckAt = clock.instant + pauseAfterFailure;
    try {
      const { offer, workstate } = await this.requestUpdateCheck();
      if (offer) void this.tellWhenUndisturbed(offer);
      await this.takeDaysOff(workstate);
      this.nextCheckAt = clock.instant + pause;
    } catch (error) {
      console.info(`WorkState: foreground check failed: ${error}`);
    }
  }

  async checkForUpgradeManually(page: { readonly isGone: boolean }): Promise<void> {
    const toasts = this.services.get(toastCenterKey);
    try {
      const { offer, workstate } = await this.requestUpdateCheck();
      // The user does not wait for the public list of days off.
      this.takeDaysOff(workstate).catch(error => console.info(`WorkState: optional update failed: ${error}`));
      if (page.isGone) return;
      if (offer) this.tell(offer);
      else toasts.showOverlayToast('当前已是最新版本');
    } catch (error) {
      const reason = error instanceof Error ? error.message : error;
      if (!page.isGone) toasts.showOverlayToast(`检查失败: ${reason}`);
    }
  }

  private async requestUpdateCheck(): Promise<Answer> {
    const users = this.services.find(userManagerKey);
    if (!users) return { offer: null };
    const { appVersion: version } = await import('../../app_state/app_version.ts');
    const query = { version, platform: computer, wsver: this.daysOff.current.version };
    const { ok, message, data } = await users.getJson('update/check', query);
    const answer = data?.data;
    if (!ok || !isJsonObject(answer)) throw new Error(message ?? syncErrorMessage(-10));
    const offer = UpgradeInfo.fromJson(answer);
    return { offer: offer.type === 0 ? null : offer, workstate: answer.workstate };
  }

  private async takeDaysOff(workstate: unknown): Promise<void> {
    if (workstate === undefined) await this.daysOff.offerDays(await askDaysOff(this.services.get(deviceKey)));
    else await this.daysOff.offerRemoteSnapshot(workstate);
  }

  private async tellWhenUndisturbed(offer: UpgradeInfo): Promise<void> {
    if (offer.isReview || offer.version === this.lastOffer?.version) return;
    this.lastOffer = offer;
    await whenUndisturbed(this.services);
    // Meanwhile the user may have asked, or there is a newer version.
    if (offer === this.lastOffer) this.tell(offer);
  }

  private tell(offer: UpgradeInfo): void {
    this.lastOffer = offer;
    const { services } = this;
    const { version, type, address, isReview } = offer;
    if (isReview) return;
    console.info(`Upgrade info: v=${version} type=${type}`);
    if (type === 1 || type === 2) services.get(upgradeDialogKey)(offer);
    if (type !== 3) return;
    // The user opens the page themselves: a browser that opens by itself would come out of nowhere.
    const action = address !== null && { label: '前往下载', run: () => void openOutside(services, address) };
    services.get(toastCenterKey).showToast(`发现新版本 v${version}`, action ? { action } : {});
  }
}
