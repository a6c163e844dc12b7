import type { Services } from '../../app_state/services.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { CodeField } from './code_field.ts';

export interface AccountFormProps {
  readonly services: Services;
}

export const shortestPassword = 6;

/** State that the forms around an account share. They send one request at a time, and say shortly what came of it. */
export abstract class AccountForm<Props extends AccountFormProps> extends ViewState<Props> {
  abstract readonly code: CodeField;
  protected readonly users = this.props.services.get(userManagerKey);
  private isAsking = false;

  get busy(): boolean {
    return this.isAsking || this.code.isSending;
  }

  override start(): void {
    this.listen(this.code, () => this.update());
    this.listen(this.users.sessionChangeCount, () => {
      if (!this.isAsking) this.sessionChanged();
    });
  }

  /** Called when somebody signs in or out, but not through this form. */
  protected abstract sessionChanged(): void;

  protected say(text: string): void {
    this.props.services.get(toastCenterKey).showOverlayToast(text);
  }

  /** Whether there is no fault. If there is one, the user is told the first. */
  protected isSound(...faults: readonly (string | false | null)[]): boolean {
    const fault = faults.find(text => text);
    if (fault) this.say(fault);
    return !fault;
  }

  protected async ask(work: () => Promise<void>): Promise<void> {
    if (this.busy) return;
    this.update(() => {
      this.isAsking = true;
    });
    try {
      await work();
    } catch (error) {
      this.say(`网络异常: ${error}`);
    } finally {
      this.update(() => {
        this.isAsking = false;
      });
    }
  }
}
