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

/** No page can open these settings. */
const wayOut = {
  phone: '通知曾被拒绝。请在手机的系统设置中找到Corvel日历或浏览器，允许通知，然后回到这里。',
  desktop: '通知曾被拒绝。请在浏览器的网站设置中允许通知，然后回到这里。',
};

/**
 * Whether this device notifies. The account is told, for the messages that the service sends; what it has not heard of, it
 * hears as soon as it is reached, and it never decides for the device.
 */
export class AppNotificationsState extends ViewState<AppNotificationsProps> {
  isSending = false;

  override start(): void {
    this.listen(this.notifications.systemNotificationsAllowed, () => this.update());
    this.listen(this.desktop.permission, () => this.update());
    void this.notifications.refreshNotificationPermission();
  }

  /** Else the user is told so, and how that is changed. */
  get isAllowed(): boolean {
    return this.notifications.systemNotificationsAllowed.value && this.desktop.permission.value !== 'askable';
  }

  /** On an iPhone, a page of the browser is never allowed any. */
  get needsHomeScreen(): boolean {
    return this.desktop.needHomeScreen;
  }

  async switch(isOn: boolean): Promise<void> {
    const { services } = this.props;
    if (this.isSending) return;
    const asked = isOn ? this.ask() : Promise.resolve();
    // A phone whose app is closed is reached by nothing else. Elsewhere, nobody has to answer the browser first.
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

  /** 去开启 */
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

  /** Browsers let themselves be asked only right after a press. */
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
