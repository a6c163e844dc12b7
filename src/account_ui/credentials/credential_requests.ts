import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { type ApiResult, failed, succeeded } from '../../cloud/session/api_result.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import type { UserProfile } from '../../cloud/session/user_profile.ts';
import { isDemoPassword } from '../sign_in/demo_account.ts';
import { hashPassword } from './hash_password.ts';

export const demoPasswordStays = '演示账号不支持修改密码';

const deviceNames: ReadonlyMap<string, string> = new Map([
  ['iPhone', 'iPhone'],
  ['iPad', 'iPad'],
  ['Android', 'Android手机'],
  ['browser', '手机'],
  ['win32', 'Windows电脑'],
  ['darwin', 'Mac'],
  ['linux', 'Linux电脑'],
]);

/** `password` is the first one of the account, where that has none. */
export function bindEmail(
  users: UserManager,
  email: string,
  code: string,
  password?: string,
): Promise<ApiResult> {
  return bind(users, { email }, code, password);
}

export function bindPhone(
  users: UserManager,
  phone: string,
  code: string,
  password?: string,
): Promise<ApiResult> {
  return bind(users, { phone }, code, password);
}

export function unbindEmail(users: UserManager, code: string): Promise<ApiResult> {
  return changeAccount(users, '/user/unbind/email', { code }, profile =>
    profile.copyWith({ email: '', emailVerified: false }),
  );
}

export function unbindPhone(users: UserManager, code: string): Promise<ApiResult> {
  return changeAccount(users, '/user/unbind/phone', { code }, profile =>
    profile.copyWith({ phone: '', phoneVerified: false }),
  );
}

export function resetPasswordByEmail(
  users: UserManager,
  email: string,
  code: string,
  password: string,
): Promise<ApiResult<JsonObject>> {
  return resetPassword(users, { type: 'email', account: email, code, password: hashPassword(password) });
}

export function resetPasswordByPhone(
  users: UserManager,
  phone: string,
  code: string,
  password: string,
): Promise<ApiResult<JsonObject>> {
  return resetPassword(users, { type: 'phone', account: phone, code, password: hashPassword(password) });
}

/** Changes the password. With the same password twice, the answer only tells whether that is the right one. */
export async function updatePassword(
  users: UserManager,
  oldPassword: string,
  password: string,
): Promise<ApiResult<JsonObject>> {
  if (users.isDemoSession) {
    const isSame = isDemoPassword(oldPassword) && password === oldPassword;
    return isSame ? succeeded({}) : failed(demoPasswordStays);
  }
  const body = {
    type: 'password',
    old_password: hashPassword(oldPassword),
    password: hashPassword(password),
  };
  return users.changePassword(body, { isOwn: true });
}

/** The user's other devices, as people call them: "iPhone", "2台Windows电脑". Null when there is no answer. */
export async function findOtherDevices(users: UserManager): Promise<readonly string[] | null> {
  if (users.isDemoSession) return [];
  const { data } = await users.getJson('user/devices', {}, { authorised: true });
  if (!Array.isArray(data?.devices)) return null;
  const counts = new Map<string, number>();
  for (const { device_model: model, os_name: system } of data.devices.filter(isJsonObject)) {
    const name = deviceNames.get(`${model || system}`) ?? '另一台设备';
    counts.set(name, (counts.get(name) ?? 0) + 1);
  }
  return [...counts].map(([name, count]) => (count > 1 ? `${count}台${name.replace('另一台', '')}` : name));
}

async function resetPassword(users: UserManager, body: JsonObject): Promise<ApiResult<JsonObject>> {
  return users.isDemoSession ? failed(demoPasswordStays) : users.changePassword(body, { isOwn: false });
}

function bind(
  users: UserManager,
  address: { readonly email: string } | { readonly phone: string },
  code: string,
  password: string | undefined,
): Promise<ApiResult> {
  const body = { ...address, code, ...(password !== undefined && { password: hashPassword(password) }) };
  const verified = 'email' in address ? { emailVerified: true } : { phoneVerified: true };
  return changeAccount(users, `/user/bind/${'email' in address ? 'email' : 'phone'}`, body, profile =>
    profile.copyWith({ ...address, ...verified, hasPassword: profile.hasPassword || password !== undefined }),
  );
}

/** Changes the account at the service and then here, whatever becomes of the next request. */
async function changeAccount(
  users: UserManager,
  path: string,
  body: JsonObject,
  change: (profile: UserProfile) => UserProfile,
): Promise<ApiResult> {
  const result = await users.postJson(path, body, { authorised: true });
  if (result.ok) await users.updateProfile(change);
  return result;
}
