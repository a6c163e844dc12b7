import { syncErrorMessage } from '../../cloud/result_codes.ts';
import { sendCode } from '../sign_in/sign_in_requests.ts';
import { AccountForm, type AccountFormProps, shortestPassword } from './account_form.ts';
import { type AddressKind, validateAddress } from './address_kinds.ts';
import { CodeField } from './code_field.ts';
import { bindEmail, bindPhone } from './credential_requests.ts';

interface BindFormProps extends AccountFormProps {
  readonly kind: AddressKind;
  readonly close: (isBound: boolean) => void;
}

/** The code of the service's answer when it wants a password before it binds anything. */
const passwordMissing = -29;

/** State of the form that gives an account another way to sign in, and its first password where there is none. */
export class BindForm extends AccountForm<BindFormProps> {
  kind = this.props.kind;
  address = '';
  password = '';
  needsPassword = this.users.currentUser?.hasPassword === false;
  readonly code = new CodeField(this.props.services, {
    send: address => sendCode(this.users, this.kind, address, 4),
    failureText: code => (this.kind === 'email' ? syncErrorMessage(code) : `发送失败(${code})`),
  });
  private readonly userId = this.users.currentUser?.id;

  type(typed: { readonly address?: string; readonly password?: string }): void {
    this.update(() => Object.assign(this, typed));
  }

  switchKind(kind: AddressKind): void {
    if (kind === this.kind) return;
    this.update(() => Object.assign(this, { kind, address: '' }));
    this.code.clear();
  }

  async sendCode(): Promise<boolean> {
    const address = this.address.trim();
    return !this.busy && this.isSound(validateAddress[this.kind](address)) && this.code.send(address);
  }

  async submit(): Promise<void> {
    const address = this.address.trim();
    const code = this.code.text.trim();
    const password = this.needsPassword ? this.password.trim() : undefined;
    const isSound = this.isSound(
      validateAddress[this.kind](address),
      code === '' && '请输入验证码',
      password !== undefined && password.length < shortestPassword && '请设置至少6位密码',
    );
    if (!isSound) return;
    await this.ask(async () => {
      const bind = this.kind === 'email' ? bindEmail : bindPhone;
      const result = await bind(this.users, address, code, password);
      this.say(result.ok ? '绑定成功' : result.message || syncErrorMessage(result.code));
      if (result.ok) this.props.close(true);
      else if (result.code === passwordMissing) this.needsPassword = true;
    });
  }

  protected override sessionChanged(): void {
    if (this.users.currentUser?.id !== this.userId) this.props.close(false);
  }
}
