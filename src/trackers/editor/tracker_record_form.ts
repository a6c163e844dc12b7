import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { collapseLineBreaks } from '../../base/text/line_breaks.ts';
import { mergeTexts } from '../../base/text/merge_texts.ts';
import { parseAmount } from '../../base/text/parse_amount.ts';
import { readDate } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { SaveOutcome } from '../../events/operations/save_event.ts';
import { DraftForm } from '../../form_parts/drafts/draft_form.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { normalizeItemText } from '../data/normalize_item_text.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import { recordTimeOf, TrackerRecord } from '../data/tracker_record.ts';
import { recordNumbers, writtenUnit } from '../figures/record_number.ts';
import { ItemSettings, type ItemSettingsInput } from './item_settings.ts';
import type { RecordTemplateChoice } from './tracker_templates.ts';

/** The kind of draft that the form of a new record keeps. */
export const newRecordKind = 'newRecord';
const textFields = ['name', 'type', 'desc', 'unit', 'value'] as const;

type RecordTexts = Readonly<Record<(typeof textFields)[number], string>>;

export interface TrackerRecordInput extends Partial<RecordTexts>, ItemSettingsInput {
  /** What is edited. All else is for a new one. */
  readonly record?: TrackerRecord | undefined;
  /** When it happened; now, if not told. */
  readonly time?: DateTime | undefined;
  /** For a record that is only proposed: it takes what is saved, and nothing is stored. */
  readonly keep?: ((record: TrackerRecord) => void) | undefined;
}

/** The form of one record. */
export class TrackerRecordFormState extends DraftForm {
  item: ItemSettings;
  texts: RecordTexts;
  time: DateTime;
  nameError = '';
  valueError = '';

  private readonly record: TrackerRecord | null;
  private readonly keep: TrackerRecordInput['keep'];
  private readonly itemInput: ItemSettingsInput;
  private opened: { readonly texts: RecordTexts; readonly time: DateTime };
  private readonly isOfNow: boolean;
  private readonly hasGivenItem: boolean;
  /** The unit that came with the name, and goes with it unless the user changes it. */
  private unitOfItem: string | null = null;

  constructor(services: Services, { record, time, isCheckIn, keep, ...input }: TrackerRecordInput = {}) {
    // A proposal is kept by who has made it.
    const kind = keep ? undefined : record ? 'record' : newRecordKind;
    super(services, { kind, noun: '记录', id: record?.id });
    this.record = record ?? null;
    this.keep = keep;
    this.itemInput = record
      ? { known: services.get(recordManagerKey).categoryByName(record.name), isUnlocked: true }
      : { ...input, isCheckIn: isCheckIn ?? input.unit === '' };
    this.item = new ItemSettings(services, this.itemInput);
    this.texts = textsOf(record ?? input);
    this.time = record?.time ?? time ?? services.get(deviceKey).clock.now;
    this.isOfNow = !record && !time;
    this.followName();
    this.opened = { texts: this.texts, time: this.time };
    this.hasGivenItem = record !== undefined || (this.item.isKnown && !keep);
  }

  override get words(): readonly string[] {
    const { name, value, desc } = this.texts;
    return [name, value, desc];
  }

  override get hasTitle(): boolean {
    return normalizeItemText(this.texts.name) !== '';
  }

  get isProposal(): boolean {
    return this.keep !== undefined;
  }

  /**
   * Whether the name cannot be changed. A stored item keeps its name, but one that was typed or picked here can still
   * be corrected.
   */
  get isNameFixed(): boolean {
    return !this.isNew || (this.hasGivenItem && this.item.isKnown);
  }

  /** Whether the name is that of a known item, which decides what the form would otherwise ask. */
  get isInherited(): boolean {
    return this.isNew && this.item.isKnown;
  }

  /** While an input method is composing, the name is not yet one. */
  setTexts(texts: Partial<RecordTexts>, isComposing = false): void {
    this.texts = textsOf({ ...this.texts, ...texts });
    if (texts.unit !== undefined) this.unitOfItem = null;
    this.valueError = '';
    if (!isComposing) this.followName();
    this.changed();
  }

  setTime(time: DateTime): void {
    this.time = time;
    this.changed();
  }

  /** Follows the date when another day has begun, and the form is still open. */
  followToday(): void {
    const { now: time } = this.services.get(deviceKey).clock;
    if (!this.isOfNow || this.isMoved || this.time.isSameDay(time)) return;
    this.opened = { ...this.opened, time };
    this.setTime(time);
  }

  /** Runs a choice about the item. */
  choose(change: (item: ItemSettings) => void): void {
    change(this.item);
    this.changed();
  }

  takeTemplate(choice: RecordTemplateChoice): void {
    const { name, type, unit } = choice;
    this.texts = textsOf({ ...this.texts, name, type, unit, value: '' });
    // What was chosen here has not come with the former name.
    this.unitOfItem = null;
    this.followName();
    this.item.takeTemplate(choice);
    if (this.item.isKnown) this.unitOfItem = this.texts.unit;
    this.changed();
  }

  /** Deletes the record after a question. True when it is gone. */
  async delete(): Promise<boolean> {
    const { record } = this;
    if (!record || this.isBusy) return false;
    const isSure = await this.services
      .get(presenterKey)
      .showDeleteConfirmDialog('确认删除此条记录？此操作不可撤销。', '删除记录');
    if (!isSure) return false;
    return this.finish('删除', async () => {
      await this.services.get(recordManagerKey).deleteRecord(record.id);
      return 'saved';
    });
  }

  protected override isSound(): boolean {
    this.followName();
    if (!this.hasTitle) this.nameError = '请输入名称';
    // A word that is stored already may stay.
    const { value } = this.changedTexts;
    const isCounted =
      !value?.trim() ||
      recordNumbers({ value, unit: this.texts.unit }).length > 0 ||
      // 23:30 and 7小时30分 say how much, too. 65。2 is a slip, and would be missing in all sums.
      (parseAmount(value) === null &&
        /[\p{Nd}一二三四五六七八九十两半]/u.test(value) &&
        !/^[\p{Nd}\s.,。．，、]*$/u.test(value));
    if (!isCounted) this.valueError = '请输入有效数值';
    this.revision.increment();
    return this.hasTitle && isCounted;
  }

  protected override async store(): Promise<SaveOutcome> {
    const { record, item, time } = this;
    const texts = { ...trimmed(this.texts), name: item.name };
    // 1200元 in a new item tells its unit. One that has none goes on without.
    if (!item.isKnown) texts.unit ||= writtenUnit(texts.value);
    if (this.keep) {
      this.keep(new TrackerRecord({ ...texts, ...recordTimeOf(time) }));
      return 'saved';
    }
    // The user may not see the unit of the item, but means it all the same.
    if (item.isSecret && texts.value !== '') texts.unit ||= item.unit;
    const changes = { ...trimmed(this.changedTexts), ...(this.isMoved && recordTimeOf(time)) };
    const writeItem = await item.prepare();
    await this.services.get(recordManagerKey).change(edit => {
      writeItem(edit);
      // A record that was deleted meanwhile is written anew.
      const isStored =
        record && edit.updateRecord(record.id, stored => stored.copyWith(this.mergedWith(stored, changes)));
      if (!isStored) edit.createRecord(new TrackerRecord({ ...texts, ...recordTimeOf(time) }));
    });
    return 'saved';
  }

  /** The changes, with a description that also has what was written in it elsewhere meanwhile. */
  private mergedWith(
    { desc: theirs }: TrackerRecord,
    { desc: mine, ...changes }: Partial<TrackerRecord>,
  ): Partial<TrackerRecord> {
    if (mine === undefined) return changes;
    return { ...changes, desc: mergeTexts({ mine, theirs, previous: this.opened.texts.desc }) };
  }

  protected override showOpened(): void {
    this.texts = this.opened.texts;
    this.time = this.opened.time;
    this.item = new ItemSettings(this.services, { ...this.itemInput, known: this.item.known });
    this.followName();
  }

  protected override get isWorthKeeping(): boolean {
    return Object.keys(this.changedTexts).length > 0 || (!this.isNew && this.isMoved);
  }

  /** Nothing of a locked item is kept where it can be read without a key. */
  protected override get draft(): JsonObject | null {
    if (this.item.isLocked) return null;
    const time = (this.isNew || this.isMoved) && { time: this.time.toIso() };
    const { changedTexts, opened, texts, unitOfItem } = this;
    if (this.isNew) return { ...texts, unit: texts.unit === unitOfItem ? '' : texts.unit, ...time };
    const before = 'desc' in changedTexts && { descBefore: opened.texts.desc };
    return { ...changedTexts, ...before, ...time };
  }

  protected override takeDraft(draft: JsonObject): void {
    const known = textFields.filter(field => typeof draft[field] === 'string');
    const texts = Object.fromEntries(known.map(field => [field, draft[field]]));
    const { desc: mine } = texts;
    const { descBefore: previous } = draft;
    // What was written there elsewhere meanwhile stays.
    if (typeof mine === 'string' && typeof previous === 'string') {
      texts.desc = mergeTexts({ mine, theirs: this.texts.desc, previous });
    }
    this.texts = textsOf({ ...this.texts, ...texts });
    this.time = readDate(draft.time) ?? this.time;
    this.followName();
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
}

/** Only the description may have several lines. */
function textsOf({ name, type, desc = '', unit, value }: Partial<RecordTexts>): RecordTexts {
  const line = (text = '') => collapseLineBreaks(text);
  return { name: line(name), type: line(type), desc, unit: line(unit), value: line(value) };
}

function trimmed<Texts extends Partial<RecordTexts>>(texts: Texts): Texts {
  return Object.fromEntries(Object.entries(texts).map(([field, text]) => [field, text.trim()])) as Texts;
}
