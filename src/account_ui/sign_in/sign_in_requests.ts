import type { JsonObject } from '../../base/text/json_object.ts';
import { type ApiResult, failedLike, succeeded } from '../../cloud/session/api_result.ts';
import { deviceInfoFields, reportAction } from '../../cloud/session/device_info.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import type { UserProfile } from '../../cloud/session/user_profile.ts';
import type { AddressKind } from '../credentials/address_kinds.ts';
import { hashPassword } from '../credentials/hash_password.ts';

/** What a code is for: 1 a new account, 3 another password, 4 an address that is bound or unbound. */
export type CodePurpose = 1 | 3 | 4;

/** Codes of the answers with which the service refuses a new account: the e-mail address or number has one. */
const takenCodes: readonly number[] = [-8, -9];

/** Asks whether there is an account. Only an answer of the service says so; without one the result is a failure. */
export async function checkAccountExists(
  users: UserManager,
  kind: AddressKind,
  account: string,
): Promise<ApiResult<boolean>> {
  const result = await users.getJson(`/user/check/${kind}`, { [kind]: account });
  if (takenCodes.includes(result.code)) return succeeded(true);
  return result.ok ? succeeded(false) : failedLike(result);
}

const codeRequests = {
  phone: { path: '/user/sms_code', action: 9 },
  email: { path: '/user/email_code', action: 11 },
} as const;

export async function sendCode(
  users: UserManager,
  kind: AddressKind,
  address: string,
  from: CodePurpose,
): Promise<ApiResult> {
  const { path, action } = codeRequests[kind];
  const result = await users.postJson(path, { [kind]: address, from: String(from) });
  if (result.ok) void reportAction(users, action).catch(() => {});
  return result;
}

export function signUpWithEmail(
  users: UserManager,
  code: string,
  email: string,
  password: string,
): Promise<ApiResult<UserProfile>> {
  const body = { email, password: hashPassword(password), code, nick_name: '' };
  return enter(users, '/user/signup/email', body);
}

export function signUpWithPhone(
  users: UserManager,
  code: string,
  password: string,
  phone: string,
): Promise<ApiResult<UserProfile>> {
  return enter(users, '/user/signup/phone', { phone, code, password: hashPassword(password) });
}

export function loginWithEmail(
  users: UserManager,
  email: string,
  password: string,
): Promise<ApiResult<UserProfile>> {
  return enter(users, '/user/login/email', { email, password: hashPassword(password) });
}

export function loginWithPhone(
  users: UserManager,
  phone: string,
  password: string,
): Promise<ApiResult<UserProfile>> {
  return enter(users, '/user/login/phone', { phone, password: hashPassword(password) });
}

async function enter(users: UserManager, path: string, body: JsonObject): Promise<ApiResult<UserProfile>> {
  const result = await users.postJson(path, { ...body, ...(await deviceInfoFields(users)) });
  return result.ok && result.data ? users.applySignInResponse(result.data) : failedLike(result);
}
