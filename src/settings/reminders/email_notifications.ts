/*
 * Switches mails on or off in the account. A press passes through signing in, then, just for
 * switching on, through binding an address, and last the request; the first step that fails says
 * why and ends it. The busy flag spans all of these, so a second press meanwhile is ignored.
 */
import { accountEntryKey } from '../../app_state/account_entry.ts';
import type { Services } from '../../app_state/services.ts';
import { type UserManager, userManagerKey } from '../../cloud/session/user_manager.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

interface EmailNotificationsProps {
  readonly services: Services;
}

/** State of the switch for reminders by mail. */
export class EmailNotificationsState extends ViewState<EmailNotificationsProps> {
  isSending = false;

  async switch(isOn: boolean): Promise<void> {
    const users = this.props.services.find(userManagerKey);
    if (this.isSending || !users) return;
    this.setSending(true);
    // The order matters: binding comes after signing in, and isGone is read last, since the user
    // may have left during either step.
    if ((await this.isSignedIn(users, isOn)) && (!isOn || (await this.hasAddress(users))) && !this.isGone) {
      const { ok, code, message } = await users.updateUserSettings({ emailNotify: isOn });
      this.say(ok ? '邮件通知设置已保存' : `保存邮件通知设置失败：${message || code}`);
    }
    this.setSending(false);
  }

  private async isSignedIn(users: UserManager, isOn: boolean): Promise<boolean> {
    const isSignedIn = users.isSignedIn || (await this.props.services.get(accountEntryKey).ensureSignedIn());
    if (!isSignedIn) this.say(`登录后才能${isOn ? '开启' : '关闭'}邮件通知`);
    return isSignedIn;
  }

  private async hasAddress(users: UserManager): Promise<boolean> {
    // A function, because the answer can change with each await. A known emailBound wins even when
    // false; the profile's address counts where it is missing.
    const isBound = () => users.notificationTargets?.emailBound ?? Boolean(users.currentUser?.email);
    if (isBound()) return true;
    this.say('请先绑定邮箱');
    // The user data is fetched again if binding succeeded but does not show here yet.
    if ((await this.props.services.get(accountEntryKey).bindEmail()) && !isBound()) {
      await users.refreshUserInfo();
    }
    if (!isBound()) this.say('绑定邮箱后才能开启邮件通知');
    return isBound();
  }

  private say(text: string): void {
    if (!this.isGone) this.props.services.get(toastCenterKey).showOverlayToast(text);
  }

  private setSending(isSending: boolean): void {
    this.update(() => {
      this.isSending = isSending;
    });
  }
}
