/*
 * Takes one EmailNotificationsState through a missing address, a bound address and a lost session,
 * and checks after each press both the last toast and the stored setting.
 */
import { expect, test } from 'vitest';
import { type AccountEntry, accountEntryKey } from '../../app_state/account_entry.ts';
import { Services } from '../../app_state/services.ts';
import { SystemClock } from '../../base/time/clock.ts';
import { signedInUsers } from '../../cloud/session/fixtures/signed_in_users.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { ToastCenter, toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { EmailNotificationsState } from './email_notifications.ts';

test('mails need an account with an address, and whoever has lost the session signs in again to end them', async () => {
  const users = signedInUsers({
    profile: { email: '' },
    // Echoes the sent value, as a service that accepts the change would.
    answer: (_, { email_notify }) => ({ settings: { email_notify } }),
  });
  const toasts = new ToastCenter(new SystemClock(), () => null);
  let isWilling = false;
  const account = {
    // Signing in again is always refused here, which matters once the session has expired.
    ensureSignedIn: async () => false,
    async bindEmail() {
      // Binding puts the address into the profile, so the state finds it at once when it looks
      // again.
      if (isWilling) await users.updateProfile(profile => profile.copyWith({ email: 'anna@example.com' }));
      return isWilling;
    },
  } as AccountEntry;
  const services = new Services()
    .provide(userManagerKey, users)
    .provide(toastCenterKey, toasts)
    .provide(accountEntryKey, account);
  const notifications = new EmailNotificationsState({ services });
  const toldAfter = async (isOn: boolean) => {
    await notifications.switch(isOn);
    return [toasts.overlayToast.value?.text, users.userSettings?.emailNotify];
  };
  expect(await toldAfter(true)).toEqual(['绑定邮箱后才能开启邮件通知', false]);
  isWilling = true;
  expect(await toldAfter(true)).toEqual(['邮件通知设置已保存', true]);
  // Switching off needs no address but does need a session, so the refusal leaves the setting at
  // true.
  users.markSessionExpired();
  expect(await toldAfter(false)).toEqual(['登录后才能关闭邮件通知', true]);
});
