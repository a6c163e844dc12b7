import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { type AppSettings, appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import type { Apart } from '../../base/record/merge_named.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readDate } from '../../base/text/stored_values.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { FormDates } from '../../calendar_core/typed_dates/form_dates.ts';
import { courseManagerKey } from '../../courses/data/course_manager.ts';
import { changedNames } from '../../events/cloud/merge_item.ts';
import { editedFields } from '../../events/operations/edited_fields.ts';
import type { SaveOutcome } from '../../events/operations/save_event.ts';
import { familyOf } from '../../events/series/series_family.ts';
import type { SeriesItem } from '../../events/series/series_item.ts';
import { DateSectionState } from '../../form_parts/date_section/date_section.ts';
import { datesOf } from '../../form_parts/date_section/item_dates.ts';
import { DraftForm } from '../../form_parts/drafts/draft_form.ts';
import { sayTypedDates } from '../../form_parts/typed_dates/say_typed_dates.ts';
import { SmartDateTextController } from '../../form_parts/typed_dates/smart_date_text_controller.ts';
import { mergeEdits } from './merge_edits.ts';
import { idOfMovedDay } from './moved_day.ts';

interface ItemFormInput<Item> {
  readonly kind: 'event' | 'todo';
  readonly item: Item;
  /** False for a new one. */
  readonly isStored: boolean;
}

/** The words of a title that is stored already are no news. */
const plainTitle = { aiSmartDateParseEnabled: false, aiStripDateFromTitle: false };

/** The form of what has a title and dates: an event or a todo. */
export abstract class ItemForm<Item extends SeriesItem<Item>> extends DraftForm {
  readonly section: DateSectionState;
  readonly title: SmartDateTextController;
  location = '';
  description = '';
  areDatesShown = false;
  /** On the calendar: no word changes them. */
  areDatesDrawn = false;

  protected readonly settings: AppSettings;
  /** Of an item that is one of its days. */
  private openedSeries: Item | null = null;
  /** The item as the form was opened with it. */
  protected opened: Item;

  protected constructor(services: Services, { kind, item, isStored }: ItemFormInput<Item>) {
    super(services, { kind, noun: kind === 'todo' ? '待办' : '日程', id: isStored ? item.id : undefined });
    this.settings = services.get(appSettingsKey);
    this.opened = item;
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
      hasWholeDays: kind === 'todo' || this.settings.formAllDayMode !== 'false',
      hasMoments: kind === 'todo',
      firstWeek: () => services.find(courseManagerKey)?.timetableByDate?.firstWeekStart ?? null,
    });
  }

  override get hasTitle(): boolean {
    return this.title.text.trim() !== '';
  }

  override get canSave(): boolean {
    return this.hasTitle;
  }

  /** Typed or chosen, now or when the form was left: not those that every new item begins with. */
  get hasOwnDates(): boolean {
    const { changes, section, title } = this;
    return title.spans.length > 0 || Object.keys(section.fields).some(name => name in changes);
  }

  /** Nothing else is lost when that goes along to another form. */
  get hasOnlyTitle(): boolean {
    return this.texts.filter(text => text.trim() !== '').length <= 1 && this.hasTitle;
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

  /**
   * To be called by the constructor, once all fields are there. A text for the title comes in place of the draft. Dates
   * that were drawn on the calendar are changed neither by words nor by what was typed for another day.
   */
  protected open(text: string | undefined, { areDatesDrawn = false } = {}): void {
    this.areDatesDrawn = areDatesDrawn;
    this.showOpened();
    if (text && this.isNew) this.leaveDraft();
    if (!this.isNew) this.followDays();
    if (text) this.title.onTextChanged(text);
    else this.restore();
    if (areDatesDrawn) this.section.change(datesOf(this.opened));
    // From here on: who only looks changes nothing in what was left.
    this.section.listen(() => this.changed());
    this.title.revision.listen(() => this.changed());
  }

  protected takeTypedDates(dates: FormDates): void {
    sayTypedDates(this.services, this.section.dates, dates);
    this.section.fill(dates);
  }

  /** Whether what was typed for one day of a series is stored for all of them. */
  protected isForAllDays(_draft: JsonObject): boolean {
    return false;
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

  /** What was changed in the form, on top of what has changed elsewhere since. */
  protected merge(versions: Apart<Item>): Item {
    return mergeEdits(versions);
  }

  /** The item with all that is in the form. */
  protected abstract edited(title: string): Item;
  protected abstract rowOf(item: Item): JsonObject;
  protected abstract readRow(row: JsonObject): Item;
  protected abstract storeItem(item: Item): Promise<SaveOutcome>;
  /** All that are stored. */
  protected abstract get items(): readonly Item[];
  /** As it is stored by now. */
  protected abstract find(id: string): Item | null;
  protected abstract newItem(): Item;

  /** For the next new one. */
  protected rememberChoices(): void {
    this.section.rememberChoices();
  }

  /** Who leaves the form and comes back, or takes long, finds what has changed elsewhere meanwhile. */
  catchUp(): void {
    const { id } = this.opened;
    const stored = this.isNew ? null : this.find(this.idOfMovedDay(id, this.openedSeries) ?? id);
    if (!stored || changedNames(this.opened, stored).length === 0) return;
    const { draft } = this;
    this.opened = stored;
    this.showOpened();
    this.takeDraft(draft);
    this.changed();
  }

  protected override async store(): Promise<SaveOutcome> {
    this.catchUp();
    // Before the dates: it reads the last keys.
    const title = this.title.parsedInputTitle();
    const { text } = this.title;
    // Another app may have written it in two lines: who changes something else leaves them.
    const isUntouched = !this.isNew && text === this.opened.title;
    const outcome = await this.storeItem(this.edited(isUntouched ? text : title));
    if (outcome === 'saved') this.rememberChoices();
    return outcome;
  }

  protected override becameNew(): void {
    // Where only this day is gone, its series goes on without the form.
    if (this.find(this.opened.id)) this.section.takeRule(null);
    this.opened = this.newItem();
  }

  protected override get isWorthKeeping(): boolean {
    if (!this.isNew) return Object.keys(this.changes).length > 0;
    return this.texts.some(text => text.trim() !== '');
  }

  /** Only what was changed: all else is read anew with the item. */
  protected override get draft(): JsonObject {
    const row = Object.entries(this.rowOf(this.edited(this.title.text)));
    const { changes, section, title } = this;
    const hasWords = title.spans.length > 0;
    // 明天 stays the day that it was, also where the form stood on that day already; so does what was drawn.
    const kept = { ...changes, ...((hasWords || this.areDatesDrawn) && section.dates) };
    // The usual reminders would pass for chosen ones, and become those of the next items.
    const isOwn = (name: string) => name !== 'reminders' || section.areRemindersOwn;
    const fields = Object.fromEntries(row.filter(([name]) => name in kept && isOwn(name)));
    const before = Object.entries(this.rowOf(this.opened)).filter(([name]) => name in fields);
    return {
      ...fields,
      ...(!this.isNew && { before: Object.fromEntries(before) }),
      ...(this.openedSeries && { series: this.rowOf(this.openedSeries) }),
      ...(hasWords && { typedAt: title.typedAt.toIso() }),
    };
  }

  protected override takeDraft(draft: JsonObject): boolean {
    const row = this.rowOf(this.opened);
    const left = this.readRow({ ...row, ...draft });
    const { before } = draft;
    const item = isJsonObject(before)
      ? this.merge({ mine: left, theirs: this.opened, previous: this.readRow({ ...row, ...before }) })
      : left;
    // The words first: what else was chosen differs from them.
    const typedAt = readDate(draft.typedAt) ?? this.services.get(deviceKey).clock.now;
    if ('title' in draft) this.title.resume(item.title, typedAt);
    if ('start' in draft) this.section.change(datesOf(item));
    if ('reminders' in draft) {
      this.section.reminders = item.reminders ?? [];
      this.section.areRemindersOwn = true;
    }
    this.takeFields(item);
    return true;
  }

  protected override showOpened(): void {
    const item = this.opened;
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

  /** What was typed for a day is found where that has gone meanwhile. */
  private followDays(): void {
    const { id } = this.opened;
    const [seriesId = id] = id.split('__');
    this.followDraft((formerId, draft) => {
      if (formerId.split('__')[0] === seriesId && this.isForAllDays(draft)) return true;
      const { series } = draft;
      const isRelated = isJsonObject(series) && familyOf(formerId) === familyOf(id);
      return isRelated && this.idOfMovedDay(formerId, this.readRow(series)) === id;
    });
    const series = this.items.find(item => item.recurrence && item.id === seriesId) ?? null;
    // The id of a series is that of its first day, too, which may have left it long ago.
    this.openedSeries = this.idOfMovedDay(id, series) === null ? series : null;
  }

  private idOfMovedDay(id: string, series: Item | null): string | null {
    return series && idOfMovedDay(this.services.get(recurrenceExpanderKey), { id, series }, this.items);
  }

  private get changes() {
    return editedFields(this.opened, this.edited(this.title.text));
  }
}
