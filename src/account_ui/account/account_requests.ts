import { type ApiResult, failed, succeeded } from '../../cloud/session/api_result.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import { hashPassword } from '../credentials/hash_password.ts';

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

/** With all that the service has, also on this device. */
export async function deleteAccount(users: UserManager, password: string): Promise<ApiResult> {
  if (users.isDemoSession) return failed('演示账号不支持删除');
  const result = await users.postJson('/user/delete', { password: hashPassword(password) }, authorised);
  if (result.ok) await users.signOut({ isDeleted: true });
  return result;
}
