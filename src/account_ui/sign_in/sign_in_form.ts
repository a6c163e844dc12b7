import { syncErrorMessage } from '../../cloud/result_codes.ts';
import type { ApiResult } from '../../cloud/session/api_result.ts';
import { AccountForm, type AccountFormProps, shortestPassword } from '../credentials/account_form.ts';
import {
  type AddressKind,
  isPhoneNumber,
  validateEmailText,
  validatePhoneText,
} from '../credentials/address_kinds.ts';
import { CodeField } from '../credentials/code_field.ts';
import { openPasswordPage } from '../credentials/open_password_page.ts';
import { demoSignInKey, isDemoAccountEmail } from './demo_account.ts';
import {
  checkAccountExists,
  loginWithEmail,
  loginWithPhone,
  sendCode,
  signUpWithEmail,
  signUpWithPhone,
} from './sign_in_requests.ts';

interface SignInFormProps extends AccountFormProps {
  readonly close: () => void;
}

/** The steps of the form: first whose account it is, then its password or a new account. */
export type SignInStep = 'input' | 'login' | 'register';

const consentMissing = '请先阅读并勾选“隐私政策”和“用户协议”';

export class SignInForm extends AccountForm<SignInFormProps> {
  step: SignInStep = 'input';
  /** The typed account. A user whose session has ended need not type it again. */
  account = this.users.currentUser?.phone || this.users.currentUser?.email || '';
  /** The password of the account, or of the new one. */
  password = '';
  consentGiven = false;
  /** Whether the page that resets the password lies over this one. */
  isCovered = false;
  readonly code = new CodeField(this.props.services, {
    send: account => sendCode(this.users, this.accountKind, account, 1),
  });

  get accountKind(): AddressKind {
    return isPhoneNumber(this.account.trim()) ? 'phone' : 'email';
  }

  type(typed: Partial<Pick<SignInForm, 'account' | 'password' | 'consentGiven'>>): void {
    this.update(() => Object.assign(this, typed));
  }

  async continueWithAccount(): Promise<void> {
    const account = this.account.trim();
    if (!this.isSound(validateAccountText(account))) return;
    if (isDemoAccountEmail(account)) return this.show('login');
    await this.ask(async () => {
      const { ok, code, message, data } = await checkAccountExists(this.users, this.accountKind, account);
      if (ok) this.show(data ? 'login' : 'register');
      else this.say(message || syncErrorMessage(code));
    });
  }

  /** Goes back to the first step. What was typed for a new account is still there when the user returns. */
  chooseAnotherAccount(): void {
    if (this.busy) return;
    if (this.step === 'login') this.password = '';
    this.show('input');
  }

  async sendRegistrationCode(): Promise<boolean> {
    return !this.busy && this.code.send(this.account.trim());
  }

  async submitRegistration(): Promise<void> {
    const { account, code, password } = this.trimmed();
    const isSound = this.isSound(
      !this.consentGiven && consentMissing,
      code === '' && '请输入验证码',
      password.length < shortestPassword && '请设置至少6位密码',
    );
    if (!isSound) return;
    await this.enter('注册', () =>
      this.accountKind === 'phone'
        ? signUpWithPhone(this.users, code, password, account)
        : signUpWithEmail(this.users, code, account, password),
    );
  }

  async submitPasswordLogin(): Promise<void> {
    const { services } = this.props;
    const { account, password } = this.trimmed();
    if (!this.isSound(!this.consentGiven && consentMissing, password === '' && '请输入密码')) return;
    await this.enter('登录', () => {
      if (isDemoAccountEmail(account)) return services.get(demoSignInKey).signInDemo(account, password);
      return this.accountKind === 'phone'
        ? loginWithPhone(this.users, account, password)
        : loginWithEmail(this.users, account, password);
    });
  }

  async openPasswordReset(): Promise<void> {
    if (this.busy || this.isCovered) return;
    const { services } = this.props;
    this.update(() => {
      this.isCovered = true;
    });
    const account = this.account.trim();
    const isReset = await openPasswordPage(services, { title: '找回密码', mode: 'phoneReset', account });
    this.update(() => {
      this.isCovered = false;
      // The typed password was wrong or forgotten.
      if (isReset) this.password = '';
    });
  }

  /** A reset password also signs the user in. */
  protected override sessionChanged(): void {
    if (this.users.isSignedIn) this.props.close();
  }

  private async enter(name: string, request: () => Promise<ApiResult>): Promise<void> {
    await this.ask(async () => {
      const { ok, code, message } = await request();
      this.say(ok ? `${name}成功` : message || `${name}失败(${code})`);
      if (ok) this.props.close();
    });
  }

  private show(step: SignInStep): void {
    this.update(() => {
      this.step = step;
    });
  }

  private trimmed() {
    return { account: this.account.trim(), code: this.code.text.trim(), password: this.password.trim() };
  }
}

/** Why a text is no account, which is a phone number or an e-mail address; null for one that may be. */
function validateAccountText(account: string): string | null {
  if (account === '') return '请输入手机号或邮箱';
  if (isDemoAccountEmail(account)) return null;
  return account.includes('@') ? validateEmailText(account) : validatePhoneText(account);
}
