import type { Changes } from '../../base/record/record_fields.ts';
import type { Color } from '../look/color.ts';
import { ViewState } from '../state/view_state.ts';

/** What the user sees of a tag, a list or a group. */
export interface Label {
  readonly name: string;
  readonly color: Color;
}

export interface LabelEditorProps {
  /** What the label is called: 标签, 清单. */
  readonly noun: string;
  /** The label as it is now; none for a new one. */
  readonly label?: Label | undefined;
  /** A text under the name. */
  readonly hint?: string | undefined;
  /** What is said of an empty name. */
  readonly emptyNameText?: string | undefined;
  /** Whether only the colour can be changed. */
  readonly isNameFixed?: boolean | undefined;
  /**
   * Stores the label and closes the form. Of a label that was there already, only `changes` are stored: the rest may
   * have changed elsewhere meanwhile. Gives a text for the user where that was refused.
   */
  readonly onSave: (label: Label, changes: Changes<Label>) => Promise<string | undefined>;
  /** Asks the user, then deletes the label and closes the form. */
  readonly onDelete?: (() => Promise<void>) | undefined;
}

const firstColor = 0xfff44336;

export class LabelEditorState extends ViewState<LabelEditorProps> {
  private readonly opened = this.props.label;
  name = this.opened?.name ?? '';
  color = this.opened?.color ?? firstColor;
  /** What is being done now: 保存 or 删除. */
  action: string | null = null;
  nameError = '';
  error = '';

  setName(name: string): void {
    this.update(() => {
      this.name = name;
      this.nameError = '';
    });
  }

  setColor(color: Color): void {
    this.update(() => {
      this.color = color;
    });
  }

  async save(): Promise<void> {
    const { opened, color } = this;
    const name = this.name.trim();
    const { emptyNameText = '名称不能为空' } = this.props;
    const changes = {
      ...(name !== opened?.name && { name }),
      ...(color !== opened?.color && { color }),
    };
    await this.run('保存', async () => {
      return name === '' ? emptyNameText : this.props.onSave({ name, color }, changes);
    });
  }

  async delete(): Promise<void> {
    await this.run('删除', async () => {
      await this.props.onDelete?.();
      return undefined;
    });
  }

  /** Does one thing at a time: a second press does nothing. */
  private async run(action: string, work: () => Promise<string | undefined>): Promise<void> {
    if (this.action) return;
    this.update(() => {
      this.action = action;
      this.nameError = '';
      this.error = '';
    });
    let [nameError, error] = ['', ''];
    try {
      nameError = (await work()) ?? '';
    } catch (failure) {
      console.error('[LabelEditor]', failure);
      error = `${action}${this.props.noun}失败，请重试`;
    }
    this.update(() => {
      this.action = null;
      this.nameError = nameError;
      this.error = error;
    });
  }
}
