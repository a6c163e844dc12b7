/*
 * Holds what the password dialog shows and runs its two ways to a proof: the typed password and
 * the device. Either one ends in `onProved`. Both wait for an answer from outside, so each has its
 * own busy flag against a second request and checks `isGone` before it touches the state again.
 */
import type { DeviceAuthenticator } from '../../platform/device_authenticator.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { ViewState } from '../state/view_state.ts';
import { authenticateWithDevice } from './identity_check.ts';
import type { AccountPassword } from './identity_proof.ts';

export interface PasswordDialogProps {
  readonly account: AccountPassword;
  /** The device's own check. Null where there is none. */
  readonly device: DeviceAuthenticator | null;
  readonly onProved: () => void;
}

const shortestPassword = 6;

export class PasswordDialogState extends ViewState<PasswordDialogProps> {
  password = '';
  /** Shown under the field, when the password is not even worth asking for. */
  fieldError = '';
  errorText = '';
  /** Whether the password is being verified. */
  busy = false;
  /** Whether the device is asking. */
  biometricBusy = false;
  /**
   * Keeps a repeated start from prompting the device again. The dialog's button can still do so
   * through `askDevice`.
   */
  private hasBegun = false;

  override start(): void {
    if (!this.hasBegun) void this.askDevice();
    this.hasBegun = true;
  }

  type(password: string): void {
    this.update(() => {
      this.password = password;
      this.fieldError = '';
    });
  }

  async submit(): Promise<void> {
    if (this.busy) return;
    const { password } = this;
    const fieldError = fieldErrorOf(password);
    // The old error goes in the same update that sets `busy`. '12345' gives a field error and
    // leaves `busy` false, while '123456' sets it and goes on to be verified.
    this.update(() => Object.assign(this, { fieldError, errorText: '', busy: fieldError === '' }));
    if (fieldError !== '') return;
    const answer = await this.verify(password);
    if (this.isGone) return;
    // A right password leaves `busy` set, so it cannot be submitted again while the dialog closes.
    if (answer === 'right') this.props.onProved();
    else if (answer === 'wrong') this.finish('密码错误,请重试', '');
    else this.finish(answer.reason, password);
  }

  async askDevice(): Promise<void> {
    const { device, onProved } = this.props;
    if (!device || this.biometricBusy) return;
    this.update(() => {
      this.biometricBusy = true;
    });
    // A failing device also answers false here, so the flag is cleared below and the user can try
    // again or type the password.
    const isProved = await authenticateWithDevice(device, '请验证身份');
    if (this.isGone) return;
    if (isProved) onProved();
    this.update(() => {
      this.biometricBusy = false;
    });
  }

  private finish(errorText: string, password: string): void {
    this.update(() => Object.assign(this, { errorText, password, busy: false }));
  }

  /**
   * Turns a failure into an answer, so that `submit` can clear `busy` in that case too. A refusal
   * brings its own message; any other error is shown as a network problem.
   */
  private async verify(password: string): Promise<'right' | 'wrong' | { readonly reason: string }> {
    try {
      return (await this.props.account.verifyAccountPassword(password)) ? 'right' : 'wrong';
    } catch (error) {
      console.error(`密码验证失败: ${error}`);
      const isRefused = error instanceof RefusedChangeError;
      return { reason: isRefused ? error.message : '网络异常，请检查连接后重试' };
    }
  }
}

/**
 * Nothing is trimmed: spaces count towards the six characters. An empty result means the password
 * is worth asking for.
 */
function fieldErrorOf(password: string): string {
  if (password === '') return '请输入密码';
  return password.length < shortestPassword ? '密码至少6位' : '';
}
