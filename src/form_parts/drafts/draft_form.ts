import type { Services } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import type { SaveOutcome } from '../../events/operations/save_event.ts';
import { thisItemText } from '../../events/texts/this_item_text.ts';
import type { ConfirmQuestion } from '../../ui_common/dialogs/layer.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { tellNotStored } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { formDraftsKey } from './form_drafts.ts';
import { LeftText, type Unsaved } from './left_text.ts';

export interface DraftFormInput {
  /** The kind of form, by which the next one finds what was left in this one. Without it nothing is kept. */
  readonly kind?: string | undefined;
  /** What messages call an item: 日程. */
  readonly noun: string;
  /** The id of a stored item; a new one has none. */
  readonly id?: string | number | undefined;
}

/**
 * What is typed and chosen for one item, until it is saved. Whoever opens the form creates this and keeps it: the view may
 * come and go.
 */
export abstract class DraftForm {
  /** Rises when the form has something else to show. */
  readonly revision = new RevisionCounter();
  isSaving = false;
  /** What an earlier form has left. Forms among which the user chooses have one in common. */
  left: LeftText | null;

  protected isStored: boolean;
  /** The kind of this form. Empty: nothing is kept. */
  protected readonly formKind: string;
  private readonly noun: string;
  private isDone = false;

  protected constructor(
    protected readonly services: Services,
    { kind = '', noun, id }: DraftFormInput,
  ) {
    this.formKind = kind;
    this.noun = noun;
    this.isStored = id !== undefined;
    this.left = this.findLeft(id);
  }

  /** All that was typed, the title first. */
  abstract get words(): readonly string[];

  get hasTitle(): boolean {
    return this.words[0]?.trim() !== '';
  }

  get isNew(): boolean {
    return !this.isStored;
  }

  /**
   * Whether there is something to save. If not, the button rests. Most forms always have it, and say what is missing
   * when it is pressed.
   */
  get canSave(): boolean {
    return true;
  }

  /** Whether something is lost when the form goes. */
  get hasUnsavedText(): boolean {
    return !this.isBusy && this.isWorthKeeping;
  }

  get unsaved(): Unsaved | null {
    const { formKind: kind, draft } = this;
    const isKept = !this.isDone && this.isWorthKeeping && draft !== null;
    return isKept ? { text: this.leftText, forms: { [kind]: draft } } : null;
  }

  canTake(kind: string, _draft: unknown): boolean {
    return kind === this.formKind;
  }

  take(forms: JsonObject): void {
    const draft = forms[this.formKind];
    this.isDone = false;
    this.showOpened();
    try {
      if (isJsonObject(draft)) this.takeDraft(draft);
    } catch (error) {
      console.error('[DraftForm]', error);
    }
    this.changed();
  }

  /** Shows the item as it was opened, without what was typed. */
  clear(): void {
    this.take({});
  }

  /**
   * Whether the form may close: the user is asked, so that nothing is lost by a slip. For forms that take a while to
   * fill in.
   */
  async mayClose(): Promise<boolean> {
    if (this.isSaving) return false;
    if (!this.hasUnsavedText) return true;
    const isGivenUp = await this.services.get(presenterKey).showConfirmDialog(this.givingUpQuestion);
    if (isGivenUp) this.left?.keep(null);
    return isGivenUp;
  }

  /** Saves the item. True once it is stored. Else the user knows why, and all that was typed is still there. */
  async save(): Promise<boolean> {
    return !this.isBusy && this.isSound() && this.finish('保存', () => this.store());
  }

  protected get givingUpQuestion(): ConfirmQuestion {
    return {
      ...{ title: '放弃修改？', message: `对${thisItemText(this.noun)}的修改还没有保存。` },
      ...{ confirmLabel: '放弃', cancelLabel: '继续编辑', destructive: true },
    };
  }

  /**
   * Whether saving or deleting is under way, or has been done: a further press may come while the form is already
   * closing.
   */
  protected get isBusy(): boolean {
    return this.isSaving || this.isDone;
  }

  /** The text by which the user knows again what they have left. */
  protected get leftText(): string {
    return this.words.find(text => text.trim() !== '') ?? '';
  }

  /** Whether a draft is kept. What was only chosen is quickly chosen again. */
  protected abstract get isWorthKeeping(): boolean;
  /** What a draft holds: all that was typed and chosen, all of a new item. Null where it may not lie about. */
  protected abstract get draft(): JsonObject | null;
  /** Shows what a draft holds. The item may have changed since: what was not typed stays as it is now. */
  protected abstract takeDraft(draft: JsonObject): void;
  protected abstract showOpened(): void;
  /** Stores the item. `gone`: what was edited is not stored any more. `refused`: the user knows why. */
  protected abstract store(): Promise<SaveOutcome>;

  /** Whether the item can be stored as it is. If not, the user hears why. */
  protected isSound(): boolean {
    return true;
  }

  /** Called when what was edited is gone, and the form makes a new item from now on. */
  protected becameNew(): void {}

  protected changed(): void {
    this.left?.keep();
    this.revision.increment();
  }

  protected async finish(action: '保存' | '删除', work: () => Promise<SaveOutcome>): Promise<boolean> {
    if (this.isBusy) return false;
    this.isSaving = true;
    this.revision.increment();
    let outcome: SaveOutcome = 'refused';
    try {
      outcome = await work();
    } catch (error) {
      this.tellOf(error, action);
    }
    this.isSaving = false;
    this.isDone = outcome === 'saved';
    if (this.isDone) this.left?.saved(this.formKind);
    if (outcome === 'gone') this.goOnAsNew();
    this.revision.increment();
    return this.isDone;
  }

  protected tellOf(error: unknown, action = '保存'): void {
    const reason = error instanceof Error ? error.message : error;
    tellNotStored(this.services, error, `${action}失败: ${reason}`);
  }

  /** Makes a new item of one that was deleted meanwhile, here or on another device. */
  private goOnAsNew(): void {
    const text = `${thisItemText(this.noun)}已被删除，再次保存会重新创建`;
    this.services.get(toastCenterKey).showWarningToast(text);
    this.left?.keep(null);
    this.isStored = false;
    this.left = this.findLeft();
    this.becameNew();
    this.changed();
  }

  private findLeft(id?: string | number): LeftText | null {
    const { formKind: kind } = this;
    return kind === '' ? null : new LeftText(this.services.get(formDraftsKey), this, { kind, id });
  }
}
