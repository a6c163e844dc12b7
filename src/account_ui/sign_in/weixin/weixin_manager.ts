/*
 * Turns an answer of WeChat into a session or a binding and tells the user in toasts how it went.
 * An error or a missing code ends at once; otherwise `state` picks the path. Both paths pass their
 * request to `askOnce`, which runs one at a time, takes each code once and reports failures, so
 * that its callers only deal with success.
 */
import { deviceKey } from '../../../app_state/device_services.ts';
import { pageOpenerKey } from '../../../app_state/page_opener.ts';
import type { Services } from '../../../app_state/services.ts';
import { isJsonObject } from '../../../base/text/json_object.ts';
import { type ApiResult, failed, failedLike, succeeded } from '../../../cloud/session/api_result.ts';
import { deviceInfoFields } from '../../../cloud/session/device_info.ts';
import { type UserManager, userManagerKey } from '../../../cloud/session/user_manager.ts';
import { UserProfile } from '../../../cloud/session/user_profile.ts';
import { loadingOverlayKey } from '../../../ui_common/feedback/loading_overlay.ts';
import { type ToastCenter, toastCenterKey } from '../../../ui_common/feedback/toast_center.ts';
import { completeProfilePageKey } from './complete_profile.ts';
import type { WeChatAuthResponse } from './we_chat.ts';

const refusals: Readonly<Record<number, string>> = { [-2]: '已取消', [-4]: '已拒绝授权' };
/** How long the welcome waits, in milliseconds: the user sees first that they are signed in. */
const welcomeDelay = 800;

/**
 * True when the service says that this sign-in has created the account: it picks the toast and
 * decides whether the welcome follows.
 */
type IsNew = boolean;

/** Makes a session or a binding of WeChat's answer. */
export class WeixinManager {
  /** Codes of earlier answers, since the same one may come twice. */
  private readonly handledCodes = new Set<string>();
  private isAsking = false;

  private readonly users: UserManager;
  private readonly toasts: ToastCenter;

  constructor(private readonly services: Services) {
    this.users = services.get(userManagerKey);
    this.toasts = services.get(toastCenterKey);
  }

  async onResponse({ errCode, code, state }: WeChatAuthResponse): Promise<void> {
    // A code outside the table is shown with its number: -3 gives 授权失败(-3).
    if (errCode !== 0) return this.say(refusals[errCode] ?? `授权失败(${errCode})`);
    if (!code) return this.say('授权码为空');
    if (state === 'login') await this.login(code);
    else if (state === 'bind') await this.bind(code);
    else console.info(`未处理的 state: ${state}`);
  }

  private async login(code: string): Promise<void> {
    const result = await this.askOnce(code, '微信登录', () => this.loginWithCode(code));
    if (!result?.ok) return;
    this.toasts.showSuccessToast(result.data ? '注册成功' : '登录成功');
    if (result.data) this.services.get(deviceKey).clock.after(welcomeDelay, () => this.welcome());
  }

  private async bind(code: string): Promise<void> {
    // Checked before `askOnce`, so that the code is not used up: the same answer can still bind
    // once the user has signed in.
    if (!this.users.isSignedIn) return this.say('请先登录账号');
    const result = await this.askOnce(code, '微信绑定', () => this.bindWithCode(code));
    if (result?.ok) this.toasts.showSuccessToast('绑定成功');
  }

  private async loginWithCode(code: string): Promise<ApiResult<IsNew>> {
    const body = { code, ...(await deviceInfoFields(this.users)) };
    const result = await this.users.postJson('/user/weixin/app/login', body);
    if (!result.ok || !result.data) return failedLike(result);
    const applied = await this.users.applySignInResponse(result.data);
    return applied.ok ? succeeded(result.data.created === true) : failedLike(applied);
  }

  private async bindWithCode(code: string): Promise<ApiResult> {
    const { users } = this;
    const body = { code, device_id: await users.api.getDeviceId() };
    const result = await users.postJson('/user/weixin/app/bind', body, { authorised: true });
    if (!result.ok || !result.data) return result;
    // With a profile in the answer, the user is updated from it before the success is told.
    // Without one, the refresh runs in the background and the binding does not wait for it.
    const { user_info: profile } = result.data;
    if (isJsonObject(profile)) await users.updateProfile(() => UserProfile.fromJson(profile));
    else void users.refreshUserInfo();
    return result;
  }

  /** Sends the request for an answer of WeChat, and tells the user when it fails. Null when it was not sent. */
  private async askOnce<T>(
    code: string,
    name: string,
    request: () => Promise<ApiResult<T>>,
  ): Promise<ApiResult<T> | null> {
    // Nothing is awaited between this check and the setting of the flag, so two answers cannot
    // both pass. As it comes before the check of codes, a repeat during the request gets a toast,
    // and a later one is dropped silently.
    if (this.isAsking) {
      this.say(`${name}处理中...`);
      return null;
    }
    if (this.handledCodes.has(code)) return null;
    // Noted before the request and kept when it fails: another attempt needs a new code.
    this.handledCodes.add(code);
    this.isAsking = true;
    try {
      const result = await this.services.get(loadingOverlayKey).showWhile(`${name}中...`, request);
      if (!result.ok) this.say(result.message || `${name}失败(${result.code})`);
      return result;
    } catch (error) {
      console.error('[WeixinManager]', error);
      this.say(`${name}失败，请稍后重试`);
      return failed('');
    } finally {
      // Also after a failure, or each later answer would only be told that one is in progress.
      this.isAsking = false;
    }
  }

  /**
   * Runs after a delay in which the user may have signed out, hence the second look at the
   * session.
   */
  private welcome(): void {
    if (this.users.isSignedIn) this.services.get(pageOpenerKey).open(completeProfilePageKey);
  }

  private say(text: string): void {
    this.toasts.showOverlayToast(text);
  }
}
