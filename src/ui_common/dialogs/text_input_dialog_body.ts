/*
 * Holds what is typed in a dialog that asks for a text, and decides what counts as an answer.
 * Confirming hands over the trimmed text, and deleting hands over an empty string.
 */
import { ViewState } from '../state/view_state.ts';
import type { TextInputOptions } from './layer.ts';
import type { Presenter } from './presenter.ts';

export interface TextInputDialogBodyProps {
  readonly presenter: Presenter;
  readonly options: TextInputOptions;
  readonly answer: (text: string) => void;
}

export class TextInputDialogBodyState extends ViewState<TextInputDialogBodyProps> {
  text = this.props.options.initialText ?? '';
  isRefused = false;

  type(text: string): void {
    this.update(() => {
      this.text = text;
      this.isRefused = false;
    });
  }

  /**
   * ' 买菜 ' is answered as '买菜'. Three spaces give no answer but set `isRefused`, until `type`
   * clears it.
   */
  confirm(): void {
    const text = this.text.trim();
    if (text !== '') this.props.answer(text);
    else
      this.update(() => {
        this.isRefused = true;
      });
  }

  async delete(prompt: string): Promise<void> {
    if (await this.props.presenter.showDeleteConfirmDialog(prompt)) this.props.answer('');
  }
}
