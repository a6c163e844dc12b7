import type { Services } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { SaveOutcome } from '../../events/operations/save_event.ts';
import { thisItemText } from '../../events/texts/this_item_text.ts';
import type { ConfirmQuestion } from '../../ui_common/dialogs/layer.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { tellNotStored } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { draftKey, type FormDrafts, formDraftsKey } from './form_drafts.ts';

export interface DraftFormInput {
  /** Under which its drafts are found again. */
  readonly kind: string;
  /** What messages call an item: 日程. */
  readonly noun: string;
  /** Of what is stored; a new item has none. */
  readonly id?: string | number | undefined;
}

/**
 * What is typed and chosen for one item, until it is saved. It outlives the form, the window and the app. Whoever opens the
 * form creates this and keeps it: the view may come and go.
 */
export abstract class DraftForm {
  /** Rises when the form has something else to show. */
  readonly revision = new RevisionCounter();
  isSaving = false;
  /** What was typed earlier and never saved has come back. */
  isRestored = false;
  /** Of a new item, and still as it was left: the next one is not to begin with its title. */
  isAsLeft = false;

  protected isStored: boolean;
  private readonly draftKind: string;
  private readonly noun: string;
  private readonly drafts: FormDrafts;
  /** Null where two others wait to be found again. */
  private key: string | null;
  private isDone = false;

  protected constructor(
    protected readonly services: Services,
    { kind, noun, id }: DraftFormInput,
  ) {
    this.draftKind = kind;
    this.noun = noun;
    this.isStored = id !== undefined;
    this.drafts = services.get(formDraftsKey);
    this.key = id === undefined ? (this.drafts.leftKey(kind) ?? kind) : draftKey(kind, String(id));
  }

  abstract get hasTitle(): boolean;

  get isNew(): boolean {
    return !this.isStored;
  }

  /** False while there is nothing to save, and the button rests. Most forms say what is missing when it is pressed. */
  get canSave(): boolean {
    return true;
  }

  /** Whether something is lost when the form goes. */
  get hasUnsavedText(): boolean {
    return !this.isBusy && this.isWorthKeeping;
  }

  /** As it was opened, without what was typed. */
  clear(): void {
    this.isRestored = false;
    this.isDone = false;
    this.showOpened();
    this.changed();
  }

  /** Nobody has to find what it holds again: it was saved, or has gone along to another form. */
  dropDraft(): void {
    this.keepDraft(null);
  }

  /** For a form that took a while to fill in: however the user turns away, nothing is lost by a slip. */
  async mayClose(): Promise<boolean> {
    if (this.isSaving) return false;
    if (!this.hasUnsavedText) return true;
    const isGivenUp = await this.services.get(presenterKey).showConfirmDialog(this.givingUpQuestion);
    if (isGivenUp) this.dropDraft();
    return isGivenUp;
  }

  /** True once it is stored. Else the user knows why, and all that was typed is still there. */
  async save(): Promise<boolean> {
    return !this.isBusy && this.isSound() && this.finish('保存', () => this.store());
  }

  protected get givingUpQuestion(): ConfirmQuestion {
    return {
      ...{ title: '放弃修改？', message: `对${thisItemText(this.noun)}的修改还没有保存。` },
      ...{ confirmLabel: '放弃', cancelLabel: '继续编辑', destructive: true },
    };
  }

  /** Saving or deleting is under way, or has been done: a further press may come while the form is already closing. */
  protected get isBusy(): boolean {
    return this.isSaving || this.isDone;
  }

  /** What was only chosen is quickly chosen again. */
  protected abstract get isWorthKeeping(): boolean;
  /** What was typed and chosen; null where it may not lie about. */
  protected abstract get draft(): JsonObject | null;
  /** False when it says nothing. */
  protected abstract takeDraft(draft: JsonObject): boolean;
  protected abstract showOpened(): void;
  /** Gone: what was edited is not stored any more. Refused: the user knows why. */
  protected abstract store(): Promise<SaveOutcome>;

  /** Whether it can be stored as it is. If not, the user hears why. */
  protected isSound(): boolean {
    return true;
  }

  /** What was edited is gone, and the form makes a new one from now on. */
  protected becameNew(): void {}

  /** To be called last by the constructor of each form: its fields are there only then. */
  protected restore(): void {
    const draft = this.key && this.drafts.read(this.key);
    try {
      this.isRestored = draft ? this.takeDraft(draft) : false;
      this.isAsLeft = this.isRestored && this.isNew;
    } catch (error) {
      console.error('[DraftForm]', error);
    }
  }

  /** For an item that had another id when its form was left. */
  protected followDraft(isOwn: (id: string, draft: JsonObject) => boolean): void {
    const { key, drafts, draftKind } = this;
    if (key === null || drafts.read(key)) return;
    for (const id of drafts.idsOf(draftKind)) {
      const draft = drafts.read(draftKey(draftKind, id));
      if (!draft || !isOwn(id, draft)) continue;
      drafts.keep(key, draft);
      drafts.keep(draftKey(draftKind, id), null);
      return;
    }
  }

  /** In place of `restore`, where the form comes with a content of its own: what was left waits for the next one. */
  protected leaveDraft(): void {
    this.key = this.drafts.freeKey(this.draftKind);
  }

  protected changed(): void {
    // From the first change on it is what the user wants now, and nothing that 清空 should take away.
    if (this.isAsLeft) this.isRestored = false;
    this.isAsLeft = false;
    this.keepDraft(!this.isDone && this.isWorthKeeping ? this.draft : null);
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
    if (this.isDone) this.dropDraft();
    if (outcome === 'gone') this.goOnAsNew();
    this.revision.increment();
    return this.isDone;
  }

  protected tellOf(error: unknown, action = '保存'): void {
    const reason = error instanceof Error ? error.message : error;
    tellNotStored(this.services, error, `${action}失败: ${reason}`);
  }

  /** It was deleted meanwhile, here or on another device. */
  private goOnAsNew(): void {
    const text = `${thisItemText(this.noun)}已被删除，再次保存会重新创建`;
    this.services.get(toastCenterKey).showWarningToast(text);
    // Nobody opens the item that is gone, and so nobody would find a draft under its id.
    this.dropDraft();
    this.isStored = false;
    this.isRestored = false;
    this.leaveDraft();
    this.becameNew();
    this.changed();
  }

  private keepDraft(draft: JsonObject | null): void {
    if (this.key !== null) this.drafts.keep(this.key, draft);
  }
}
