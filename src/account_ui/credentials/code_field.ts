import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { ApiResult } from '../../cloud/session/api_result.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

const resendSeconds = 60;

interface CodeFieldOptions {
  /** An address is handed in unless there is only one. */
  readonly send: (address: string) => Promise<ApiResult>;
  /** For a failure without a text of its own. */
  readonly failureText?: (code: number) => string;
}

/** A code that the service sends, and the time until it can be asked for another one. */
export class CodeField extends ChangeNotifier {
  text = '';
  isSending = false;
  private sent: { readonly address: string; readonly at: number } | null = null;

  constructor(
    private readonly services: Services,
    private readonly options: CodeFieldOptions,
  ) {
    super();
  }

  type(text: string): void {
    this.text = text;
    this.notify();
  }

  /** By the clock: a window that slept shows the right number. Who has mistyped the address need not wait. */
  secondsLeft(address = ''): number {
    if (this.sent?.address !== address) return 0;
    const passed = (this.services.get(deviceKey).clock.instant - this.sent.at) / 1000;
    return passed >= 0 && passed < resendSeconds ? Math.ceil(resendSeconds - passed) : 0;
  }

  /** True when a code is on its way. */
  async send(address = ''): Promise<boolean> {
    if (this.isSending || this.secondsLeft(address) > 0) return false;
    const { send, failureText = code => `发送失败(${code})` } = this.options;
    this.isSending = true;
    this.notify();
    const { ok, code, message } = await send(address);
    this.isSending = false;
    if (ok) this.sent = { address, at: this.services.get(deviceKey).clock.instant };
    this.notify();
    this.services.get(toastCenterKey).showOverlayToast(ok ? '验证码已发送' : message || failureText(code));
    return ok;
  }

  /** For another address: the code belongs to the last one. */
  clear(): void {
    this.text = '';
    this.sent = null;
    this.notify();
  }
}
