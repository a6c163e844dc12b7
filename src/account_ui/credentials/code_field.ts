import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import { isJsonObject } from '../../base/text/json_object.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import type { ApiResult } from '../../cloud/session/api_result.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

const resendSeconds = 60;

interface CodeFieldOptions {
  /** Has the service send a code. The address is empty where there is only one. */
  readonly send: (address: string) => Promise<ApiResult>;
  /** The text for a failure that has none of its own. */
  readonly failureText?: (code: number) => string;
}

/** A field for a code that the service sends. It knows when another one can be asked for. */
export class CodeField extends ChangeNotifier {
  text = '';
  isSending = false;
  /** The address of the last code, and the time until which there is no other one for it. */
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

  /**
   * Seconds until another code can be asked for. They go by the clock, so that a window that slept shows the right
   * number. For another address nobody has to wait.
   */
  secondsLeft(address = ''): number {
    if (this.wait?.address !== address) return 0;
    const seconds = Math.ceil((this.wait.end - this.services.get(deviceKey).clock.instant) / 1000);
    return seconds > 0 && seconds <= resendSeconds ? seconds : 0;
  }

  /** Has a code sent. True when it is on its way. */
  async send(address = ''): Promise<boolean> {
    if (this.isSending || this.secondsLeft(address) > 0) return false;
    const { send, failureText = code => `发送失败(${code})` } = this.options;
    this.isSending = true;
    this.notify();
    const { ok, code, message, data } = await send(address);
    this.isSending = false;
    // A refusal also tells how long to wait, since another form may have sent a code.
    const seconds = ok ? resendSeconds : isJsonObject(data) && parseInteger(data.retry_after);
    if (seconds) this.wait = { address, end: this.services.get(deviceKey).clock.instant + seconds * 1000 };
    this.notify();
    this.services.get(toastCenterKey).showOverlayToast(ok ? '验证码已发送' : message || failureText(code));
    return ok;
  }

  /** Empties the field when the address is another one: the code belongs to the last one. */
  clear(): void {
    this.text = '';
    this.wait = null;
    this.notify();
  }
}
