import type { Services } from '../../../app_state/services.ts';
import { mergeTexts } from '../../../base/text/merge_texts.ts';
import { FieldForm } from '../../../form_parts/drafts/field_form.ts';
import type { ConfirmQuestion } from '../../../ui_common/dialogs/layer.ts';
import { cycleErrorMessage } from '../../rules/cycle_values.ts';
import { cycleManagerKey } from '../../store/cycle_manager.ts';

/** A form about periods. What is typed there is kept nowhere but in the form: nobody finds it in a draft. */
export abstract class CycleForm<Fields extends { readonly notes: string }> extends FieldForm<Fields> {
  /** Why the form could not be saved. */
  errorText: string | null = null;
  protected readonly cycles = this.services.get(cycleManagerKey);
  private readonly accountKey = this.cycles.accountKey;

  protected constructor(services: Services, noun: string, id: string | undefined, opened: Fields) {
    super(services, { noun, id }, opened);
  }

  override get words(): readonly string[] {
    return [];
  }

  /** Whether another account is open. What was typed stays with its own account then, out of sight. */
  get isOutOfSight(): boolean {
    return this.cycles.accountKey !== this.accountKey;
  }

  override get hasUnsavedText(): boolean {
    return !this.isOutOfSight && super.hasUnsavedText;
  }

  override change(changes: Partial<Fields>): void {
    this.errorText = null;
    super.change(changes);
  }

  override async save(): Promise<boolean> {
    this.errorText = null;
    if (!this.isOutOfSight) return super.save();
    this.refuse('账号已切换，请关闭编辑器后重新打开');
    return false;
  }

  /** The changes of this form over what is stored by now. What another device has noted meanwhile stays. */
  protected changesOver(stored: { readonly notes: string } | null | undefined): Partial<Fields> {
    const { changes, opened } = this;
    const { notes: mine } = changes;
    if (mine === undefined || !stored) return changes;
    return { ...changes, notes: mergeTexts({ mine, theirs: stored.notes, previous: opened.notes }) };
  }

  protected override get givingUpQuestion(): ConfirmQuestion {
    return {
      ...super.givingUpQuestion,
      title: '放弃未保存的修改？',
      message: '这些修改尚未保存，继续编辑可保留当前内容。',
      confirmLabel: '放弃修改',
    };
  }

  protected override get isWorthKeeping(): boolean {
    return JSON.stringify(this.fields) !== JSON.stringify(this.opened);
  }

  protected override get draft(): null {
    return null;
  }

  protected override tellOf(error: unknown): void {
    this.refuse(cycleErrorMessage(error));
  }

  protected refuse(reason: string): void {
    this.errorText = reason;
    this.revision.increment();
  }
}
