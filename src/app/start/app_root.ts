import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

interface AppRootProps {
  readonly services: Services;
  /** Loads the page anew. */
  readonly reload: () => void;
}

/**
 * Takes the window from its first moment to the home page. Nothing touches the user's data before the terms are
 * accepted, nor while another window works on it.
 */
export class AppRootState extends ViewState<AppRootProps> {
  private readonly device = this.props.services.get(deviceKey);
  private readonly settings = this.props.services.get(appSettingsKey);
  private readonly toasts = this.props.services.get(toastCenterKey);

  private acceptedNow = false;
  private declined = false;
  private initFuture: Promise<void> | null = null;
  private homeShown = false;

  override start(): void {
    const { windows } = this.device;
    this.listen(windows.roleChanges, () => this.onRoleChanged());
    this.listen(windows.isConnected, () => this.update());
    this.own(windows.beforeHandOver(() => this.settings.saveAllSettings()));
    this.startInit();
  }

  get firstPage(): 'ended' | 'elsewhere' | 'declined' | 'consent' | 'busyConsent' | 'cover' | 'home' {
    const { windows } = this.device;
    if (!windows.isConnected.value) return 'ended';
    if (windows.role === 'guest') return 'elsewhere';
    if (this.homeShown) return 'home';
    if (this.policiesAccepted) return this.acceptedNow ? 'busyConsent' : 'cover';
    return this.declined ? 'declined' : 'consent';
  }

  async acceptPolicies(): Promise<void> {
    try {
      await this.device.preferences.write({ policiesAccepted: true });
    } catch (error) {
      console.error('[AppRoot]', error);
      this.toasts.showErrorToast('没有保存，请重试');
      return;
    }
    this.update(() => {
      this.acceptedNow = true;
    });
    this.startInit();
  }

  declinePolicies(): void {
    // A browser closes only windows that an app has opened; in any other one the user is told that all is done.
    this.update(() => {
      this.declined = true;
    });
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

  private get policiesAccepted(): boolean {
    return this.device.preferences.getBool('policiesAccepted') === true;
  }

  private onRoleChanged(): void {
    this.update();
    if (this.device.windows.role === 'owner') {
      // As the other window has left them.
      this.settings.loadSettings();
      this.startInit();
    } else if (this.initFuture) {
      // Nothing that has worked on the data may stay at work.
      this.props.reload();
    }
  }

  private startInit(): void {
    if (this.device.windows.role === 'owner' && this.policiesAccepted) this.initFuture ??= this.init();
  }

  private async init(): Promise<void> {
    let failed: readonly string[] = ['_appInit'];
    try {
      // Fetched by itself, so that the first page need not wait for it.
      const { _appInit } = await import('./app_init.ts');
      failed = await _appInit(this.device, this.props.services);
    } catch (error) {
      console.error(`App initialization failed: ${error}\n${error instanceof Error ? error.stack : ''}`);
    }
    this.update(() => {
      this.homeShown = true;
    });
    if (failed.length > 0) this.toasts.showToast(wordAbout(failed), { type: 'warning', milliseconds: 6_000 });
  }
}

function wordAbout(failed: readonly string[]): string {
  if (failed.includes('TimeZoneHelper')) return '没有认出这台设备的时区，时间按 UTC 显示';
  const named = Object.entries({ EventManager: '日程', TodoManager: '待办' });
  const contents = named.filter(([label]) => failed.includes(label)).map(([, content]) => content);
  return `${contents.join('和') || '有些内容'}没有打开，其他功能可以照常使用`;
}
