import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { type AppSettings, appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { FormDates } from '../../calendar_core/typed_dates/form_dates.ts';
import type { CalendarItem } from '../../events/model/calendar_item.ts';
import { editedFields } from '../../events/operations/edited_fields.ts';
import type { SaveOutcome } from '../../events/operations/save_event.ts';
import { DateSectionState } from '../../form_parts/date_section/date_section.ts';
import { datesOf } from '../../form_parts/date_section/item_dates.ts';
import {
  draftKey,
  type FormDrafts,
  formDraftsKey,
  newDraftKeys,
} from '../../form_parts/drafts/form_drafts.ts';
import { SmartDateTextController } from '../../form_parts/typed_dates/smart_date_text_controller.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

interface ItemFormInput<Item> {
  readonly kind: 'event' | 'todo';
  readonly item: Item;
  /** False for a new one. */
  readonly isStored: boolean;
}

/** The words of a title that is stored already are no news. */
const plainTitle = { aiSmartDateParseEnabled: false, aiStripDateFromTitle: false };

/**
 * What is typed and chosen for one item. Whoever opens the form creates this and keeps it: the view may come and go.
 */
export abstract class ItemForm<Item extends CalendarItem> {
  /** Rises when the form has something else to show. */
  readonly revision = new RevisionCounter();
  readonly section: DateSectionState;
  readonly title: SmartDateTextController;
  location = '';
  description = '';
  areDatesShown = false;
  isSaving = false;
  /** What was typed earlier and never saved has come back. */
  isRestored = false;

  protected readonly settings: AppSettings;
  /** The item as the form was opened with it. */
  protected opened: Item;
  protected isStored: boolean;
  private readonly drafts: FormDrafts;
  private key: string;
  private areDatesDrawn = false;

  protected constructor(
    protected readonly services: Services,
    { kind, item, isStored }: ItemFormInput<Item>,
  ) {
    this.settings = services.get(appSettingsKey);
    this.drafts = services.get(formDraftsKey);
    this.opened = item;
    this.isStored = isStored;
    this.key = isStored ? draftKey(kind, item.id) : kind;
    const { clock } = services.get(deviceKey);
    this.section = new DateSectionState({
      kind,
      item: isStored ? item : undefined,
      clock,
      settings: this.settings,
      usage: services.get(usageEventsKey),
    });
    this.title = new SmartDateTextController({
      clock,
      settings: isStored ? plainTitle : this.settings,
      dates: () => this.section.dates,
      onRecognised: dates => this.takeTypedDates(dates),
      hasWholeDays: kind === 'todo',
      hasMoments: kind === 'todo',
    });
  }

  get isNew(): boolean {
    return !this.isStored;
  }

  get canSave(): boolean {
    return !this.isSaving && this.hasTitle;
  }

  get hasTitle(): boolean {
    return this.title.text.trim() !== '';
  }

  /** Whether something is lost when the form goes. What was only chosen is quickly chosen again. */
  get hasUnsavedText(): boolean {
    if (!this.isNew) return Object.keys(this.changes).length > 0;
    return this.texts.some(text => text.trim() !== '');
  }

  setTexts(texts: { readonly location?: string; readonly description?: string }): void {
    Object.assign(this, texts);
    this.changed();
  }

  toggleDates(): void {
    this.areDatesShown = !this.areDatesShown;
    this.revision.increment();
  }

  toggleSmartDates(): void {
    this.settings.change({ aiSmartDateParseEnabled: !this.settings.aiSmartDateParseEnabled });
    this.title.resetRecognition();
  }

  /** As it was opened, without what was typed. */
  clear(): void {
    this.isRestored = false;
    this.show(this.opened);
    this.dropDraft();
    this.revision.increment();
  }

  /** Nobody has to find what it holds again: it was saved, or has gone along to another form. */
  dropDraft(): void {
    this.drafts.keep(this.key, null);
  }

  /** True once it is stored. Else the user knows why, and all that was typed is still there. */
  async save(): Promise<boolean> {
    if (this.isSaving) return false;
    this.isSaving = true;
    this.revision.increment();
    let outcome: SaveOutcome = 'refused';
    try {
      // Before the dates: it reads the last keys.
      const title = this.title.parsedInputTitle();
      outcome = await this.store(this.edited(title));
    } catch (error) {
      this.tellOf(error);
    }
    if (outcome === 'saved') {
      this.dropDraft();
      this.rememberChoices();
    }
    if (outcome === 'gone') this.becomeNew();
    this.isSaving = false;
    this.revision.increment();
    return outcome === 'saved';
  }

  /**
   * To be called by the constructor, once all fields are there. A text for the title comes in place of the draft. Dates
   * that were drawn on the calendar are changed neither by words nor by what was typed for another day.
   */
  protected open(text: string | undefined, { areDatesDrawn = false } = {}): void {
    this.areDatesDrawn = areDatesDrawn;
    this.show(this.opened);
    if (this.isNew) this.key = text ? this.freeKey : (this.leftKey ?? this.key);
    if (text) this.title.onTextChanged(text);
    else this.restore(this.drafts.read(this.key));
    if (areDatesDrawn) this.section.change(datesOf(this.opened));
    // From here on: who only looks changes nothing in what was left.
    this.section.listen(() => this.changed());
    this.title.revision.listen(() => this.changed());
  }

  protected changed(): void {
    this.drafts.keep(this.key, this.hasUnsavedText ? this.draft : null);
    this.revision.increment();
  }

  protected takeTypedDates(dates: FormDates): void {
    this.section.fill(dates);
  }

  /** What a new item would lose. */
  protected get texts(): readonly string[] {
    return [this.title.text, this.location, this.description];
  }

  /** All but title and dates. */
  protected takeFields({ location, description }: Item): void {
    this.location = location ?? '';
    this.description = description ?? '';
  }

  /** The item with all that is in the form. */
  protected abstract edited(title: string): Item;
  protected abstract rowOf(item: Item): JsonObject;
  protected abstract readRow(row: JsonObject): Item;
  protected abstract store(item: Item): Promise<SaveOutcome>;
  protected abstract isStoredNow(id: string): boolean;
  protected abstract newItem(): Item;

  /** For the next new one. */
  protected rememberChoices(): void {
    this.section.rememberChoices();
  }

  protected tellOf(error: unknown): void {
    // The store has told the user why it could not write.
    if (error instanceof SqlError) return;
    console.error('[ItemForm]', error);
    this.services.get(toastCenterKey).showErrorToast('没有保存，请重试');
  }

  /** It was deleted meanwhile, here or on another device. */
  private becomeNew(): void {
    if (!this.isStored) return;
    const noun = this.section.isTodo ? '待办' : '日程';
    this.services.get(toastCenterKey).showWarningToast(`这个${noun}已被删除，再次保存会新建一个`);
    // Where only this day is gone, its series goes on without the form.
    if (this.isStoredNow(this.opened.id)) this.section.takeRule(null);
    this.isStored = false;
    this.opened = this.newItem();
    // Nobody opens the item that is gone, and so nobody would find a draft under its id.
    this.dropDraft();
    this.key = this.freeKey;
    this.changed();
  }

  private get newKeys(): readonly string[] {
    return newDraftKeys(this.section.isTodo ? 'todo' : 'event');
  }

  /** Of what was last typed for a new item and never saved. */
  private get leftKey(): string | undefined {
    return this.newKeys.findLast(key => this.drafts.read(key) !== null);
  }

  /** Where nothing waits to be found again. */
  private get freeKey(): string {
    return this.newKeys.find(key => this.drafts.read(key) === null) ?? draftKey('new', this.opened.id);
  }

  private get changes() {
    return editedFields(this.opened, this.edited(this.title.text));
  }

  /** Only what was changed: all else is read anew with the item. */
  private get draft(): JsonObject {
    const row = Object.entries(this.rowOf(this.edited(this.title.text)));
    const { changes, section, title } = this;
    // 明天 stays the day that it was, also where the form stood on that day already.
    const kept = { ...changes, ...(title.spans.length > 0 && section.dates) };
    // The usual reminders would pass for chosen ones, and become those of the next items.
    const isOwn = (name: string) => name !== 'reminders' || section.areRemindersOwn;
    return Object.fromEntries(row.filter(([name]) => name in kept && isOwn(name)));
  }

  private restore(draft: JsonObject | null): void {
    if (!draft) return;
    let item: Item;
    try {
      item = this.readRow({ ...this.rowOf(this.opened), ...draft });
    } catch (error) {
      console.error('[ItemForm]', error);
      return;
    }
    // The words first: they may mean another day by now.
    if ('title' in draft) this.title.onTextChanged(item.title);
    if ('start' in draft) this.section.change(datesOf(item));
    if ('reminders' in draft) {
      this.section.reminders = item.reminders ?? [];
      this.section.areRemindersOwn = true;
    }
    this.takeFields(item);
    this.isRestored = true;
  }

  private show(item: Item): void {
    this.takeFields(item);
    // As they came: who changes them has their lunar date worked out anew.
    this.section.dates = datesOf(item);
    this.section.reminders = item.reminders ?? [];
    this.section.areRemindersOwn = this.isStored;
    this.section.length = 'usual';
    this.section.notify();
    this.title.startAfresh();
    this.title.setText(item.title);
    if (this.areDatesDrawn) this.title.keepDates();
  }
}
