import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { collapseLineBreaks } from '../../base/text/line_breaks.ts';
import { readDate } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { draftKey, type FormDrafts, formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { GroupError } from '../../groups/store/entity_group_store.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { normalizeItemText } from '../data/normalize_item_text.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import { recordTimeOf, TrackerRecord } from '../data/tracker_record.ts';
import { ItemSettings, type ItemSettingsInput } from './item_settings.ts';
import type { RecordTemplateChoice } from './tracker_templates.ts';

const textFields = ['name', 'type', 'desc', 'unit', 'value'] as const;

type RecordTexts = Readonly<Record<(typeof textFields)[number], string>>;

export interface TrackerRecordInput extends Partial<RecordTexts>, ItemSettingsInput {
  /** What is edited. All else is for a new one. */
  readonly record?: TrackerRecord | undefined;
  /** When it happened; now, if not told. */
  readonly time?: DateTime | undefined;
}

/**
 * What is typed and chosen for one record. Whoever opens the form creates this and keeps it: the view may come and go.
 */
export class TrackerRecordFormState {
  /** Rises when the form has something else to show. */
  readonly revision = new RevisionCounter();
  item: ItemSettings;
  texts: RecordTexts;
  time: DateTime;
  nameError = '';
  isSaving = false;
  isRestored = false;

  private readonly record: TrackerRecord | null;
  private readonly itemInput: ItemSettingsInput;
  private readonly opened: { readonly texts: RecordTexts; readonly time: DateTime };
  private readonly hasGivenItem: boolean;
  private readonly drafts: FormDrafts;
  private readonly draft: string;
  /** The unit that came with the name, and goes with it unless the user changes it. */
  private unitOfItem: string | null = null;
  /** Enter may be pressed once more while the form goes. */
  private isDone = false;

  constructor(
    private readonly services: Services,
    { record, time, isCheckIn, ...input }: TrackerRecordInput = {},
  ) {
    this.drafts = services.get(formDraftsKey);
    this.record = record ?? null;
    this.itemInput = record
      ? { known: services.get(recordManagerKey).categoryByName(record.name), isUnlocked: true }
      : { ...input, isCheckIn: isCheckIn ?? input.unit === '' };
    this.item = new ItemSettings(services, this.itemInput);
    this.texts = textsOf(record ?? input);
    this.time = record?.time ?? time ?? services.get(deviceKey).clock.now;
    this.followName();
    this.opened = { texts: this.texts, time: this.time };
    this.hasGivenItem = record !== undefined || this.item.isKnown;
    if (record) this.draft = draftKey('record', record.id);
    // What a template proposes is kept apart, too: it must not take the place of what was typed without one.
    else this.draft = this.item.name === '' ? 'newRecord' : draftKey('newRecord', this.item.name);
    this.restore(this.drafts.read(this.draft));
  }

  get isNew(): boolean {
    return this.record === null;
  }

  get hasTitle(): boolean {
    return normalizeItemText(this.texts.name) !== '';
  }

  /** An item cannot be given another name. One that was typed or picked here can still be corrected. */
  get isNameFixed(): boolean {
    return !this.isNew || (this.hasGivenItem && this.item.isKnown);
  }

  /** The name is that of a known item, which decides what the form would else ask. */
  get isInherited(): boolean {
    return this.isNew && this.item.isKnown;
  }

  /** Whether something is lost when the form goes. What was only chosen is quickly chosen again. */
  get hasUnsavedText(): boolean {
    return Object.keys(this.changedTexts).length > 0 || (!this.isNew && this.isMoved);
  }

  /** While an input method is composing, the name is not yet one. */
  setTexts(texts: Partial<RecordTexts>, isComposing = false): void {
    this.texts = textsOf({ ...this.texts, ...texts });
    if (texts.unit !== undefined) this.unitOfItem = null;
    if (!isComposing) this.followName();
    this.changed();
  }

  setTime(time: DateTime): void {
    this.time = time;
    this.changed();
  }

  /** Runs a choice about the item. */
  choose(change: (item: ItemSettings) => void): void {
    change(this.item);
    this.changed();
  }

  takeTemplate(choice: RecordTemplateChoice): void {
    const { name, type, unit } = choice;
    this.texts = textsOf({ ...this.texts, name, type, unit, value: '' });
    this.followName();
    this.item.takeTemplate(choice);
    if (this.item.isKnown) this.unitOfItem = this.texts.unit;
    this.changed();
  }

  /** As it was opened, without what was typed. */
  clear(): void {
    this.texts = this.opened.texts;
    this.time = this.opened.time;
    this.isRestored = false;
    this.isDone = false;
    this.item = new ItemSettings(this.services, { ...this.itemInput, known: this.item.known });
    this.followName();
    this.changed();
  }

  /** True once it is stored. Else the user knows why, and all that was typed is still there. */
  async save(): Promise<boolean> {
    if (this.isSaving || this.isDone) return false;
    this.followName();
    if (!this.hasTitle) {
      this.nameError = '请输入名称';
      this.revision.increment();
      return false;
    }
    return this.finish(() => this.store());
  }

  /** True when it is gone. */
  async delete(): Promise<boolean> {
    const { record } = this;
    if (!record || this.isSaving || this.isDone) return false;
    const isSure = await this.services
      .get(presenterKey)
      .showDeleteConfirmDialog('确认删除此条记录？此操作不可撤销。', '删除记录');
    return isSure && this.finish(() => this.services.get(recordManagerKey).deleteRecord(record.id));
  }

  private async finish(work: () => Promise<void>): Promise<boolean> {
    this.isSaving = true;
    this.revision.increment();
    try {
      await work();
      this.isDone = true;
      this.drafts.keep(this.draft, null);
    } catch (error) {
      this.tellOf(error);
    }
    this.isSaving = false;
    this.revision.increment();
    return this.isDone;
  }

  private async store(): Promise<void> {
    const { record, item, time } = this;
    const texts = { ...trimmed(this.texts), name: item.name };
    // Whoever may not see the unit of the item means it all the same.
    if (item.isSecret && texts.value !== '') texts.unit ||= item.unit;
    const changes = { ...trimmed(this.changedTexts), ...(this.isMoved && recordTimeOf(time)) };
    const writeItem = await item.prepare();
    await this.services.get(recordManagerKey).change(edit => {
      writeItem(edit);
      // One that was deleted meanwhile is written anew.
      const isStored = record && edit.updateRecord(record.id, stored => stored.copyWith(changes));
      if (!isStored) edit.createRecord(new TrackerRecord({ ...texts, ...recordTimeOf(time) }));
    });
  }

  private tellOf(error: unknown): void {
    // The store has told the user why it could not write.
    if (error instanceof SqlError) return;
    console.error('[TrackerRecordForm]', error);
    const reason = error instanceof GroupError ? error.message : '请重试';
    this.services.get(toastCenterKey).showErrorToast(`保存失败: ${reason}`);
  }

  /** A known name brings the unit of its item along. */
  private followName(): void {
    const { item, texts } = this;
    const name = normalizeItemText(texts.name);
    if (name === item.name) return;
    item.name = name;
    this.nameError = '';
    if (!this.isNew) return;
    const ownUnit = texts.unit === this.unitOfItem ? '' : texts.unit;
    this.unitOfItem = ownUnit.trim() === '' && !item.isSecret ? item.unit : null;
    this.texts = { ...this.texts, unit: this.unitOfItem ?? ownUnit };
  }

  private get isMoved(): boolean {
    return !this.time.equals(this.opened.time);
  }

  /** What the user has typed, without the unit that came by itself. */
  private get changedTexts(): Partial<RecordTexts> {
    const { texts, opened, unitOfItem } = this;
    const changed = textFields.filter(field => {
      const isTyped = field !== 'unit' || texts.unit !== unitOfItem;
      return isTyped && texts[field].trim() !== opened.texts[field].trim();
    });
    return Object.fromEntries(changed.map(field => [field, texts[field]]));
  }

  private changed(): void {
    // Nothing of a locked item is kept where it can be read without a key.
    const isKept = this.hasUnsavedText && !this.item.isLocked;
    const time = this.isMoved ? { time: this.time.toIso() } : {};
    this.drafts.keep(this.draft, isKept ? { ...this.changedTexts, ...time } : null);
    this.revision.increment();
  }

  private restore(draft: JsonObject | null): void {
    if (!draft) return;
    const texts = textFields.filter(field => typeof draft[field] === 'string');
    this.texts = textsOf({
      ...this.texts,
      ...Object.fromEntries(texts.map(field => [field, draft[field]])),
    });
    this.time = readDate(draft.time) ?? this.time;
    this.followName();
    this.isRestored = true;
  }
}

/** Only the description may have several lines. */
function textsOf({ name, type, desc = '', unit, value }: Partial<RecordTexts>): RecordTexts {
  const line = (text = '') => collapseLineBreaks(text);
  return { name: line(name), type: line(type), desc, unit: line(unit), value: line(value) };
}

function trimmed<Texts extends Partial<RecordTexts>>(texts: Texts): Texts {
  return Object.fromEntries(Object.entries(texts).map(([field, text]) => [field, text.trim()])) as Texts;
}
