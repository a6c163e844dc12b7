import type { Services } from '../../app_state/services.ts';
import { type ApiResult, failed, succeeded } from '../../cloud/session/api_result.ts';
import { type UserManager, userManagerKey } from '../../cloud/session/user_manager.ts';
import { hashPassword } from '../credentials/hash_password.ts';
import { tellOfDeletionLater } from './told_deletion.ts';

const authorised = { authorised: true };

export async function updateNickname(users: UserManager, nickname: string): Promise<ApiResult> {
  const result = users.isDemoSession
    ? succeeded({})
    : await users.postJson('/user/update/nickname', { nick_name: nickname }, authorised);
  if (result.ok) await users.updateProfile(profile => profile.copyWith({ nickname }));
  return result;
}

export async function unbindWeixin(users: UserManager): Promise<ApiResult> {
  const result = await users.postJson('/user/weixin/unbind', {}, authorised);
  if (result.ok) await users.updateProfile(profile => profile.copyWith({ weixinId: '' }));
  return result;
}

/** Deletes the account with all that the service has, also on this device. */
export async function deleteAccount(services: Services, password: string): Promise<ApiResult> {
  const users = services.get(userManagerKey);
  if (users.isDemoSession) return failed('演示账号不支持删除');
  const result = await users.postJson('/user/delete', { password: hashPassword(password) }, authorised);
  if (!result.ok) return result;
  await tellOfDeletionLater(services);
  await users.signOut({ isDeleted: true });
  return result;
}
