import type { Services } from '../../app_state/services.ts';
import { type PickedDate, toSolarDate } from '../../calendar_core/lunar/picked_date.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { lifeSettingsKey } from './life_settings.ts';

/**
 * Stores the birthday on this device and in the account. Null forgets it. False when it could not be stored, which the
 * user is told.
 */
export async function saveUserBirthday(services: Services, birthday: PickedDate | null): Promise<boolean> {
  if (!(await storedOrTold(services, () => services.get(lifeSettingsKey).saveUserBirthday(birthday)))) {
    return false;
  }
  // At the bottom, since a question about the birthday may stand in the middle.
  services.get(toastCenterKey).showOverlayToast(birthday ? '生日已保存' : '生日已清除', 'bottom');
  void sendUserBirthday(services, birthday);
  return true;
}

/** Sends the birthday to the account. What the account does not take now, it gets as soon as the service is reached. */
export async function sendUserBirthday(services: Services, birthday: PickedDate | null): Promise<void> {
  const users = services.find(userManagerKey);
  if (!users?.isSignedIn) return;
  const { ok, code, message } = await users.updateUserSettings({
    birthday: (birthday && toSolarDate(birthday)?.formatDateKey()) ?? '',
    birthdayIsLunar: birthday?.isLunar ?? false,
  });
  if (ok) return;
  services
    .get(toastCenterKey)
    .showToast(`生日已在本机更新，同步到账号失败：${message ?? code}`, { type: 'warning' });
}
