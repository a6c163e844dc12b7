import { ViewState } from '../../ui_common/state/view_state.ts';

interface DeleteAccountFormProps {
  readonly onConfirmed: (password: string) => void;
}

const shortestPassword = 6;

/** State of the form for what must be typed and ticked before an account is deleted. */
export class DeleteAccountFormState extends ViewState<DeleteAccountFormProps> {
  password = '';
  ticked: readonly boolean[] = [false, false];

  get isComplete(): boolean {
    return this.password.trim().length >= shortestPassword && !this.ticked.includes(false);
  }

  type(password: string): void {
    this.update(() => {
      this.password = password;
    });
  }

  tick(at: number): void {
    this.update(() => {
      this.ticked = this.ticked.with(at, !this.ticked[at]);
    });
  }

  confirm(): void {
    if (this.isComplete) this.props.onConfirmed(this.password.trim());
  }
}
