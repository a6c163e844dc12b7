/*
 * Models an account holder as a read-only record, built from an answer of the service, from its
 * own stored JSON or, for the demo, from fixed values. fromJson accepts several spellings of a
 * key, while toJson writes just one of them, so whatever toJson writes must stay among the keys
 * that fromJson reads. Changes go through copyWith, which gives a new profile and leaves the
 * present one untouched.
 */
import { type Changes, changedFields, type FieldsOf } from '../../base/record/record_fields.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { parseInteger, textForm } from '../../base/text/stored_values.ts';
import { readEpochSeconds } from './loose_values.ts';
import { decodeNickname } from './nickname.ts';

export type UserProfileFields = FieldsOf<UserProfile>;

/** The holder of an account, as the service knows them. */
export class UserProfile {
  readonly id: number;
  readonly nickname: string;
  readonly avatarUrl: string;
  readonly phone: string;
  readonly phoneVerified: boolean;
  readonly email: string;
  readonly emailVerified: boolean;
  /**
   * Null when the answer had no such key, empty text when it had one without a value. toJson
   * writes both as empty text, so the difference is lost once a profile has been stored.
   */
  readonly qq: string | null;
  /** Seconds since 1970, as is `lastSignInAt`. */
  readonly createdAt: number;
  readonly lastSignInAt: number;
  readonly ipAddress: string;
  readonly deviceId: string;
  readonly weixinId: string;
  readonly signInCount: number;
  readonly hasPassword: boolean;

  constructor(values: Changes<UserProfileFields> & Pick<UserProfileFields, 'id'>) {
    this.id = values.id;
    this.nickname = values.nickname ?? '';
    this.avatarUrl = values.avatarUrl ?? '';
    this.phone = values.phone ?? '';
    this.phoneVerified = values.phoneVerified ?? false;
    this.email = values.email ?? '';
    this.emailVerified = values.emailVerified ?? false;
    this.qq = values.qq ?? null;
    this.createdAt = values.createdAt ?? 0;
    this.lastSignInAt = values.lastSignInAt ?? 0;
    this.ipAddress = values.ipAddress ?? '';
    this.deviceId = values.deviceId ?? '';
    this.weixinId = values.weixinId ?? '';
    this.signInCount = values.signInCount ?? 0;
    this.hasPassword = values.hasPassword ?? false;
  }

  copyWith(changes: Changes<UserProfileFields>): UserProfile {
    return new UserProfile(changedFields<UserProfileFields>(this, changes));
  }

  /**
   * An id that cannot be read becomes 0 instead of an error. UserManager's readProfile takes only
   * ids above 0 and so turns such an answer down.
   */
  static fromJson(json: JsonObject): UserProfile {
    // The first key that is present wins, whatever its value: with both headimgurl and head_url
    // there, head_url is not looked at even if headimgurl holds nothing useful. The order of the
    // arguments is therefore the order of preference.
    const first = (...keys: readonly string[]) => json[keys.find(key => key in json) ?? ''];
    const text = (...keys: readonly string[]) => textForm(first(...keys)) ?? '';
    const nickname = text('nick_name');
    return new UserProfile({
      id: parseInteger(json.id) ?? 0,
      nickname: decodeNickname(nickname) ?? nickname,
      avatarUrl: text('headimgurl', 'head_url'),
      phone: text('phone'),
      phoneVerified: parseInteger(json.phone_verified) === 1,
      email: text('email'),
      emailVerified: parseInteger(json.email_verified) === 1,
      qq: 'qq' in json ? text('qq') : null,
      createdAt: readEpochSeconds(first('create_time', 'create_time_unix', 'create_time_ts')),
      lastSignInAt: readEpochSeconds(first('login_time', 'last_login_time', 'login_time_unix')),
      ipAddress: text('ip'),
      deviceId: text('device_id'),
      weixinId: text('union_id', 'weixin_id'),
      signInCount: parseInteger(json.login_count) ?? 0,
      hasPassword: json.has_password === true,
    });
  }

  /**
   * The forms match what fromJson insists on: the verified flags go out as 1 or 0 because it
   * compares them with 1, and has_password stays a boolean because only true counts there. Times
   * are written in seconds.
   */
  toJson(): JsonObject {
    return {
      id: this.id,
      nick_name: this.nickname,
      head_url: this.avatarUrl,
      phone: this.phone,
      phone_verified: this.phoneVerified ? 1 : 0,
      email: this.email,
      email_verified: this.emailVerified ? 1 : 0,
      create_time: this.createdAt,
      login_time: this.lastSignInAt,
      ip: this.ipAddress,
      device_id: this.deviceId,
      weixin_id: this.weixinId,
      login_count: this.signInCount,
      qq: this.qq ?? '',
      has_password: this.hasPassword,
    };
  }
}

/** Who is signed in while somebody only looks around. No account of the service has such an id. */
export function demoUserProfile(email: string, now: number): UserProfile {
  // The clock gives milliseconds, the profile keeps whole seconds: 1700000000999 becomes
  // 1700000000.
  const seconds = Math.floor(now / 1000);
  return new UserProfile({
    id: -20260318,
    nickname: '演示账号',
    email,
    emailVerified: true,
    createdAt: seconds,
    lastSignInAt: seconds,
    ipAddress: '127.0.0.1',
    deviceId: 'demo-local-device',
    signInCount: 1,
  });
}
