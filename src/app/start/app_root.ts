import { dataNoticesKey } from '../../app_state/data_notices.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { type AppSettings, appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { acceptedPolicies } from '../../app_state/usage_reports.ts';
import { withTimeLimit } from '../../base/async/time_limit.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { Device } from '../../platform/device.ts';
import { type ToastCenter, toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { wouldLoseText } from '../lifecycle/would_lose_text.ts';
import { _appInit, type StartedPage } from './app_init.ts';

/**
 * How long another window may take to answer, in milliseconds. It cannot answer while the browser asks something there.
 */
const answerLimit = 3_000;

/** What the state needs of its page. */
interface AppPage extends Pick<StartedPage, 'whenIdle' | 'fetchSurely'> {
  /** Whether the user has opened this window to go on here, wherever the app was open before. */
  readonly goesOn: boolean;
  /** Loads the page anew. */
  reload(): void;
}

/**
 * State of the whole window, from its first moment to the home page. Nothing touches the user's data before the terms
 * are accepted, nor while another window works on it. The state is at work before there is a view to show it.
 */
export class AppRootState extends ChangeNotifier {
  private readonly device: Device;
  private readonly settings: AppSettings;
  private readonly toasts: ToastCenter;

  private acceptedNow = false;
  private declined = false;
  private initFuture: Promise<void> | null = null;
  private homeShown = false;
  /** Whether another window, which goes on in the place of this one, may have the data. */
  private givesWay = false;
  private isTakingOver = false;

  constructor(
    private readonly services: Services,
    private readonly page: AppPage,
  ) {
    super();
    this.device = services.get(deviceKey);
    this.settings = services.get(appSettingsKey);
    this.toasts = services.get(toastCenterKey);
    const { windows } = this.device;
    windows.roleChanges.listen(() => this.onRoleChanged());
    windows.isConnected.listen(() => this.notify());
    windows.answer(async () => {
      this.givesWay = !wouldLoseText(services);
      return this.givesWay;
    });
    this.startInit();
    if (page.goesOn && windows.role === 'guest') void this.goOnHere();
  }

  get firstPage(): 'ended' | 'elsewhere' | 'declined' | 'consent' | 'busyConsent' | 'cover' | 'home' {
    const { windows } = this.device;
    if (!windows.isConnected.value) return 'ended';
    if (windows.role === 'guest') return this.isTakingOver ? 'cover' : 'elsewhere';
    if (this.homeShown) return 'home';
    if (this.policiesAccepted) return this.acceptedNow ? 'busyConsent' : 'cover';
    return this.declined ? 'declined' : 'consent';
  }

  async acceptPolicies(): Promise<void> {
    try {
      await this.device.preferences.write(acceptedPolicies(this.device));
    } catch (error) {
      console.error('[AppRoot]', error);
      this.toasts.showErrorToast('没有保存，请重试');
      return;
    }
    this.acceptedNow = true;
    this.notify();
    this.startInit();
  }

  declinePolicies(): void {
    // A browser closes only windows that an app has opened. In any other one the user is told that all is done.
    this.declined = true;
    this.notify();
    this.device.windows.close();
  }

  async takeOver(): Promise<void> {
    try {
      await this.device.windows.takeOver();
    } catch (error) {
      console.error('[AppRoot]', error);
      this.toasts.showErrorToast('没有成功，请重试');
    }
  }

  /** Takes over from the other window, unless text would be lost there: then the user is asked. */
  private async goOnHere(): Promise<void> {
    const { windows, clock } = this.device;
    this.isTakingOver = true;
    const answer = withTimeLimit(clock, answerLimit, windows.send('owner', 'giveWay'));
    if (await answer.catch(() => false)) await this.takeOver();
    this.isTakingOver = false;
    this.notify();
  }

  private get policiesAccepted(): boolean {
    return this.device.preferences.getBool('policiesAccepted') === true;
  }

  private onRoleChanged(): void {
    this.notify();
    if (this.device.windows.role === 'owner') {
      // The other window may have changed the settings.
      this.settings.loadSettings();
      this.startInit();
    } else {
      if (this.givesWay) this.device.windows.close();
      // Nothing that has worked on the data may stay at work, so the page is loaded anew.
      if (this.initFuture) this.page.reload();
    }
  }

  private startInit(): void {
    if (this.device.windows.role === 'owner' && this.policiesAccepted) this.initFuture ??= this.init();
  }

  private async init(): Promise<void> {
    let failed: readonly string[] = ['_appInit'];
    try {
      const page = { ...this.page, showHome: () => this.showHome() };
      failed = await _appInit(this.device, this.services, page);
    } catch (error) {
      console.error(`App initialization failed: ${error}\n${error instanceof Error ? error.stack : ''}`);
    }
    this.showHome();
    if (failed.length > 0) this.services.get(dataNoticesKey).tellOfFailedStart(failed);
  }

  private showHome(): void {
    this.homeShown = true;
    this.notify();
  }
}
