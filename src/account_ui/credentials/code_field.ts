import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import { isJsonObject } from '../../base/text/json_object.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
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
  /** Until there can be another one for the same address. */
  private wait: { readonly address: string; readonly end: number } | null = null;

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
    if (this.wait?.address !== address) return 0;
    const seconds = Math.ceil((this.wait.end - this.services.get(deviceKey).clock.instant) / 1000);
    return seconds > 0 && seconds <= resendSeconds ? seconds : 0;
  }

  /** True when a code is on its way. */
  async send(address = ''): Promise<boolean> {
    if (this.isSending || this.secondsLeft(address) > 0) return false;
    const { send, failureText = code => `发送失败(${code})` } = this.options;
    this.isSending = true;
    this.notify();
    const { ok, code, message, data } = await send(address);
    this.isSending = false;
    // One may have been sent by another form.
    const seconds = ok ? resendSeconds : isJsonObject(data) && parseInteger(data.retry_after);
    if (seconds) this.wait = { address, end: this.services.get(deviceKey).clock.instant + seconds * 1000 };
    this.notify();
    this.services.get(toastCenterKey).showOverlayToast(ok ? '验证码已发送' : message || failureText(code));
    return ok;
  }

  /** For another address: the code belongs to the last one. */
  clear(): void {
    this.text = '';
    this.wait = null;
    this.notify();
  }
}
