import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

interface AppNotificationsProps {
  readonly services: Services;
}

/**
 * Whether this device notifies. The account is told, for the messages that the service sends; what it has not heard of, it
 * hears as soon as it is reached, and it never decides for the device.
 */
export class AppNotificationsState extends ViewState<AppNotificationsProps> {
  isSending = false;

  async switch(isOn: boolean): Promise<void> {
    const { services } = this.props;
    if (this.isSending) return;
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

  private setSending(isSending: boolean): void {
    this.update(() => {
      this.isSending = isSending;
    });
  }
}
