import { appMomentsKey } from '../../app_state/app_moments.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { type ApiResult, failed, succeeded } from '../../cloud/session/api_result.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import { demoUserProfile, type UserProfile } from '../../cloud/session/user_profile.ts';
import type { Device } from '../../platform/device.ts';
import { failureReason } from '../../ui_common/feedback/stored_or_told.ts';
import { type DemoSignIn, demoEmail, isDemoCredentials } from '../sign_in/demo_account.ts';

/** A preference of the examples: whether they were opened by signing in. */
const signedInKey = 'demo_signed_in';

/**
 * The demo account. It shows examples to whoever only wants to look. The user's own calendar waits untouched until they
 * sign out.
 */
export class DemoAccount implements DemoSignIn {
  private readonly device: Device;

  constructor(
    private readonly services: Services,
    private readonly users: UserManager,
  ) {
    this.device = services.get(deviceKey);
    const isShown = this.device.isDemo && this.device.preferences.getBool(signedInKey) === true;
    if (isShown) services.get(appMomentsKey).join('DemoAccount', { started: () => this.start() });
  }

  async signInDemo(email: string, password: string): Promise<ApiResult<UserProfile>> {
    if (!isDemoCredentials(email, password)) return failed('演示账号或密码错误');
    if (this.users.signingOut.value) return failed('正在退出账号，请稍后重新登录');
    // The examples look and sound like the user's own calendar, and the terms are accepted. What is changed there stays
    // there.
    const settings = this.services
      .get(appSettingsKey)
      .preferencesOf([
        'themeMode',
        'colorPresetKey',
        'imageThemeKey',
        'reminderSound',
        'enableAppNotifications',
      ]);
    try {
      await this.device.demoSession.open({ ...settings, policiesAccepted: true, [signedInKey]: true });
    } catch (error) {
      return failed(`演示数据初始化失败: ${failureReason(error)}`);
    }
    return succeeded(demoUserProfile(demoEmail(), this.device.clock.instant));
  }

  /** Begins the session, in the window with the examples. */
  private async start(): Promise<void> {
    const { users, device } = this;
    users.sessionChangeCount.listen(() => {
      if (users.isSignedIn) return;
      device.demoSession.close().catch(error => console.error('[DemoAccount]', error));
    });
    if (!users.isDemoSession) await users.startDemoSession(demoEmail());
  }
}
