import { deviceKey } from '../../app_state/device_services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { type ApiResult, failed } from '../../cloud/session/api_result.ts';
import type { UserManager } from '../../cloud/session/user_manager.ts';
import type { UserProfile } from '../../cloud/session/user_profile.ts';
import { openSignInPage } from '../sign_in/open_sign_in_page.ts';
import { sendCode } from '../sign_in/sign_in_requests.ts';
import { AccountForm, type AccountFormProps, shortestPassword } from './account_form.ts';
import { type AddressKind, validateAddress } from './address_kinds.ts';
import { CodeField } from './code_field.ts';
import {
  demoPasswordStays,
  findOtherDevices,
  resetPasswordByEmail,
  resetPasswordByPhone,
  updatePassword,
} from './credential_requests.ts';
import { openBindEmailPage, openBindPhonePage } from './open_bind_page.ts';
import type { PasswordMode } from './open_password_page.ts';

interface PasswordFormProps extends AccountFormProps {
  readonly mode: PasswordMode;
  readonly account: string | undefined;
  readonly close: (isChanged: boolean) => void;
}

type TypedFields = Pick<PasswordForm, 'address' | 'oldPassword' | 'password'>;

/** How long the sign-in page waits until the page that closes is out of the way, in milliseconds. */
const signInDelay = 120;

/** State of the form that sets, changes or resets the password of an account. */
export class PasswordForm extends AccountForm<PasswordFormProps> {
  /**
   * The account. Null for a user who cannot sign in; whoever is signed in can reset the password of this account only.
   */
  profile = signedInProfile(this.users);
  modes = modesOf(this.profile);
  mode = this.offered(this.props.mode);
  address = this.knownAddress();
  oldPassword = '';
  password = '';
  /** The devices that the new password signs out. Null while nobody knows them. */
  otherDevices: readonly string[] | null = null;
  readonly code = new CodeField(this.props.services, {
    send: async address =>
      this.users.isDemoSession
        ? failed(demoPasswordStays)
        : sendCode(this.users, this.addressKind, address, 3),
  });

  get addressKind(): AddressKind {
    return this.mode === 'emailReset' ? 'email' : 'phone';
  }

  get statusText(): string {
    if (!this.profile) return '通过手机号或邮箱重置登录密码';
    return this.profile.hasPassword ? '修改或重置登录密码' : '设置登录密码，方便后续登录';
  }

  /**
   * Says what the new password does to other devices. Closed phones rely on their session, and whoever has lost a phone
   * wants to end it. Empty where there is no other device.
   */
  get consequence(): string {
    if (this.users.isDemoSession || this.otherDevices?.length === 0) return '';
    const devices = this.otherDevices?.join('、') ?? '其他设备';
    return `确认后，${devices}会退出登录，手机重新登录后才有提醒。那里已有的内容不会删除，打开仍能看到。`;
  }

  override start(): void {
    super.start();
    if (this.profile) void this.findDevices();
  }

  type(typed: Partial<TypedFields>): void {
    this.update(() => Object.assign(this, typed));
  }

  choose(mode: PasswordMode): void {
    if (mode === this.mode) return;
    this.update(() => {
      this.mode = mode;
      this.address = this.knownAddress();
    });
    this.code.clear();
  }

  /** Gives the account an address, without which it has no way to reset its password. */
  async bind(kind: AddressKind): Promise<void> {
    const open = kind === 'phone' ? openBindPhonePage : openBindEmailPage;
    if (!(await open(this.props.services)) || this.isGone) return;
    this.update(() => {
      this.profile = signedInProfile(this.users);
      this.modes = modesOf(this.profile);
      this.mode = this.offered(this.mode);
      this.address = this.knownAddress();
    });
  }

  async sendCode(): Promise<boolean> {
    const address = this.address.trim();
    return !this.busy && this.isSound(validateAddress[this.addressKind](address)) && this.code.send(address);
  }

  async submit(): Promise<void> {
    const password = this.password.trim();
    const oldPassword = this.oldPassword.trim();
    const address = this.address.trim();
    const code = this.code.text.trim();
    const faults =
      this.mode === 'loggedIn'
        ? [oldPassword === '' && '请输入原密码']
        : [validateAddress[this.addressKind](address), code === '' && '请输入验证码'];
    if (!this.isSound(password.length < shortestPassword && '请设置至少6位新密码', ...faults)) return;
    const requests: Record<PasswordMode, () => Promise<ApiResult<JsonObject>>> = {
      loggedIn: () => updatePassword(this.users, oldPassword, password),
      phoneReset: () => resetPasswordByPhone(this.users, address, code, password),
      emailReset: () => resetPasswordByEmail(this.users, address, code, password),
    };
    await this.ask(async () => {
      const result = await requests[this.mode]();
      if (result.ok) await this.goOnWith(textForm(result.data?.token));
      else this.say(result.message || `修改失败(${result.code})`);
    });
  }

  protected override sessionChanged(): void {
    if (signedInProfile(this.users)?.id !== this.profile?.id) this.props.close(false);
  }

  /** Goes on after the password was changed, whatever becomes of the session. */
  private async goOnWith(token: string | null): Promise<void> {
    const { services, close } = this.props;
    const isAdopted = token ? (await this.users.adoptToken(token)).ok : false;
    if (isAdopted) {
      this.say('修改成功，已更新登录状态');
      close(true);
      return;
    }
    // The user came from the page to sign in, which now asks for the new password.
    if (!this.users.isSignedIn) {
      this.say('修改成功，请重新登录');
      close(true);
      return;
    }
    const isSignedOut = await this.users.signOut();
    if (!isSignedOut) {
      this.users.markSessionExpired();
      // The user is told here, and need not hear of the ended session once more.
      this.users.takeSessionExpiredMessage();
    }
    this.say(isSignedOut ? '修改成功，已退出，请重新登录' : '修改成功，请重新登录；未上传的本地修改已保留');
    close(true);
    services.get(deviceKey).clock.after(signInDelay, () => void openSignInPage(services));
  }

  /** Asks which devices the new password signs out. Earlier versions of the service do not say it. */
  private async findDevices(): Promise<void> {
    const devices = await findOtherDevices(this.users);
    this.update(() => {
      this.otherDevices = devices;
    });
  }

  private offered(mode: PasswordMode): PasswordMode {
    return this.modes.includes(mode) ? mode : (this.modes[0] ?? 'phoneReset');
  }

  private knownAddress(): string {
    if (this.mode === 'loggedIn') return '';
    const kind = this.addressKind;
    const typed = this.props.account ?? '';
    return this.profile ? this.profile[kind] : validateAddress[kind](typed) === null ? typed : '';
  }
}

function signedInProfile(users: UserManager): UserProfile | null {
  return users.isSignedIn ? users.currentUser : null;
}

function modesOf(profile: UserProfile | null): readonly PasswordMode[] {
  if (!profile) return ['phoneReset', 'emailReset'];
  return [
    ...(profile.hasPassword ? (['loggedIn'] as const) : []),
    ...(profile.phone === '' ? [] : (['phoneReset'] as const)),
    ...(profile.email === '' ? [] : (['emailReset'] as const)),
  ];
}
