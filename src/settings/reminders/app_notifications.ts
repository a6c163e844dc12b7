import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { notificationManagerKey } from '../../reminders/plan/notification_manager.ts';
import { windowNoticesKey } from '../../reminders/ringing/window_notices.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

interface AppNotificationsProps {
  readonly services: Services;
}

/** What the user can do after a refusal. No page can open these settings itself. */
const wayOut = {
  phone: '通知曾被拒绝。请在手机的系统设置中找到Corvel日历或浏览器，允许通知，然后回到这里。',
  desktop: '通知曾被拒绝。请在浏览器的网站设置中允许通知，然后回到这里。',
};

/**
 * State of the switch for notices on this device. The account is told, for the messages that the service sends. What it
 * has not heard of, it hears as soon as it is reached. It never decides for the device.
 */
export class AppNotificationsState extends ViewState<AppNotificationsProps> {
  isSending = false;

  override start(): void {
    this.listen(this.notifications.systemNotificationsAllowed, () => this.update());
    this.listen(this.desktop.permission, () => this.update());
    void this.notifications.refreshNotificationPermission();
  }

  /** Whether notices can come. If not, the user is told so, and how that is changed. */
  get isAllowed(): boolean {
    return this.notifications.systemNotificationsAllowed.value && this.desktop.permission.value !== 'askable';
  }

  /**
   * Whether the app must first be put on the home screen: on an iPhone, a page of the browser is never allowed to
   * notify.
   */
  get needsHomeScreen(): boolean {
    return this.desktop.needHomeScreen;
  }

  async switch(isOn: boolean): Promise<void> {
    const { services } = this.props;
    if (this.isSending) return;
    const asked = isOn ? this.ask() : Promise.resolve();
    // Nothing else reaches a phone whose app is closed, so the answer is needed first. Elsewhere, the switch works
    // without one.
    if (isOn && !services.get(deviceKey).abilities.ringsWhenClosed) {
      await asked;
      if (!this.notifications.systemNotificationsAllowed.value) {
        services.get(toastCenterKey).showOverlayToast('请先开启系统通知权限');
        return;
      }
    }
    services.get(appSettingsKey).change({ enableAppNotifications: isOn });
    const users = services.find(userManagerKey);
    if (!users?.isSignedIn) return;
    this.setSending(true);
    const { ok, code, message } = await users.updateUserSettings({ appNotify: isOn });
    this.setSending(false);
    if (this.isGone) return;
    services
      .get(toastCenterKey)
      .showOverlayToast(
        ok ? '应用通知设置已保存' : `本机设置已生效，应用推送设置保存失败：${message || code}`,
      );
  }

  /** Asks for the permission, after a press on 去开启. */
  async allow(): Promise<void> {
    const { services } = this.props;
    const wasAskable = this.desktop.permission.value === 'askable';
    await this.ask();
    if (wasAskable || this.isAllowed) return;
    const { ringsWhenClosed } = services.get(deviceKey).abilities;
    await services
      .get(presenterKey)
      .showNoticeDialog('开启通知', ringsWhenClosed ? wayOut.desktop : wayOut.phone);
  }

  /** Has the browser ask the user. It does so only right after a press. */
  private async ask(): Promise<void> {
    await this.desktop.ask();
    await this.notifications.refreshNotificationPermission();
  }

  private get notifications() {
    return this.props.services.get(notificationManagerKey);
  }

  private get desktop() {
    return this.props.services.get(windowNoticesKey);
  }

  private setSending(isSending: boolean): void {
    this.update(() => {
      this.isSending = isSending;
    });
  }
}
