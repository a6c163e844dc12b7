import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { type AppSettings, appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { SettingValues } from '../../app_state/settings/settings_table.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import type { Apart } from '../../base/record/merge_named.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { mergeTexts } from '../../base/text/merge_texts.ts';
import { readDate } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { FormDates } from '../../calendar_core/typed_dates/form_dates.ts';
import { firstWeekOf } from '../../courses/data/typed_term.ts';
import { changedNames } from '../../events/cloud/merge_item.ts';
import { editedFields } from '../../events/operations/edited_fields.ts';
import type { SaveOutcome } from '../../events/operations/save_event.ts';
import { overTheirs } from '../../events/series/over_theirs.ts';
import { familyOf } from '../../events/series/series_family.ts';
import type { SeriesItem } from '../../events/series/series_item.ts';
import { DateSectionState } from '../../form_parts/date_section/date_section.ts';
import { dateSummary } from '../../form_parts/date_section/date_summary.ts';
import { moveToNow, nextHour } from '../../form_parts/date_section/move_span.ts';
import { DraftForm } from '../../form_parts/drafts/draft_form.ts';
import { sayTypedDates } from '../../form_parts/typed_dates/say_typed_dates.ts';
import { SmartDateTextController } from '../../form_parts/typed_dates/smart_date_text_controller.ts';
import { idOfMovedDay } from './moved_day.ts';

interface ItemFormInput<Item> {
  readonly kind: 'event' | 'todo';
  readonly item: Item;
  /** Whether the item is stored. False for a new one. */
  readonly isStored: boolean;
  /** Gives all stored items of this kind. */
  readonly items: () => readonly Item[];
}

/** Settings for the title of a stored item, whose words are no news. */
const plainTitle = { aiSmartDateParseEnabled: false, aiStripDateFromTitle: false };

/** The form of an item that has a title and dates: an event or a todo. */
export abstract class ItemForm<Item extends SeriesItem<Item>> extends DraftForm {
  readonly section: DateSectionState;
  readonly title: SmartDateTextController;
  location = '';
  description = '';
  areDatesShown = false;
  /** Whether the dates were drawn on the calendar: no word changes them then. */
  areDatesDrawn = false;

  protected readonly settings: AppSettings;
  /** The item as the form was opened with it. */
  protected opened: Item;
  private readonly items: () => readonly Item[];
  /** All stored items as they were when the form was opened. */
  private openedItems: readonly Item[];
  private today: DateTime;

  protected constructor(services: Services, { kind, item, isStored, items }: ItemFormInput<Item>) {
    // All days of a series have one place: the text of yesterday's is found today.
    const id = isStored ? familyOf(item.id) : undefined;
    super(services, { kind, noun: kind === 'todo' ? '待办' : '日程', id });
    this.settings = services.get(appSettingsKey);
    this.opened = item;
    this.items = items;
    this.openedItems = items();
    const { clock } = services.get(deviceKey);
    this.today = clock.today;
    this.section = new DateSectionState({
      kind,
      item: isStored ? item : undefined,
      clock,
      settings: this.settings,
      usage: services.get(usageEventsKey),
      isTimeTyped: () => this.title.spans.some(({ fields }) => fields.includes('time')),
    });
    this.title = new SmartDateTextController({
      clock,
      settings: isStored ? plainTitle : this.settings,
      dates: () => this.section.formDates,
      onRecognised: dates => this.takeTypedDates(dates),
      hasWholeDays: kind === 'todo' || this.settings.formAllDayMode !== 'false',
      hasMoments: kind === 'todo',
      firstWeek: text => firstWeekOf(services, text),
    });
  }

  override get words(): readonly string[] {
    return [this.title.text, this.location, this.description];
  }

  override get canSave(): boolean {
    return this.hasTitle;
  }

  /**
   * Whether the dates were typed or chosen, now or when the form was left: not those that every new item begins with.
   */
  get hasOwnDates(): boolean {
    const { changes, section, title } = this;
    return title.spans.length > 0 || Object.keys(section.fields).some(name => name in changes);
  }

  setName(text: string): void {
    this.title.onTextChanged(text);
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

  /** Whether the form can show a draft. What was typed for the dates of one day holds for no other one. */
  override canTake(kind: string, draft: unknown): boolean {
    const day = isJsonObject(draft) ? draft.day : null;
    return super.canTake(kind, draft) && (!day || day === this.opened.id);
  }

  /**
   * Shows the item. To be called by the constructor, once all fields are there. No word changes dates that were drawn
   * on the calendar.
   */
  protected open(text: string | undefined, { areDatesDrawn = false } = {}): void {
    this.areDatesDrawn = areDatesDrawn;
    this.showOpened();
    if (text) this.title.onTextChanged(text);
    // Changes count only from here on: who only looks has typed nothing.
    this.section.listen(() => this.changed());
    this.title.revision.listen(() => this.changed());
  }

  protected takeTypedDates(dates: FormDates): void {
    sayTypedDates(this.services, this.section.formDates, dates);
    this.section.fill(dates);
  }

  /** Shows all fields of an item but title and dates. */
  protected takeFields({ location, description }: Item): void {
    this.location = location ?? '';
    this.description = description ?? '';
  }

  /** Joins what was changed in the form with what has changed elsewhere since. */
  protected merge({ mine, theirs, previous }: Apart<Item>): Item {
    const [own = '', other = '', former = ''] = [mine, theirs, previous].map(item => item.description ?? '');
    const description = mergeTexts({ mine: own, theirs: other, previous: former });
    return overTheirs({ previous, record: mine }, theirs).copyWith({ description });
  }

  /** The item with all that is in the form. */
  protected abstract edited(title: string): Item;
  protected abstract rowOf(item: Item): JsonObject;
  protected abstract readRow(row: JsonObject): Item;
  protected abstract storeItem(item: Item): Promise<SaveOutcome>;
  /** The item as it is stored by now. */
  protected abstract find(id: string): Item | null;
  protected abstract newItem(): Item;
  /** What was chosen by hand, to be remembered for the next new item. */
  protected abstract get choices(): Partial<SettingValues>;

  /** Takes over what has changed elsewhere, for who leaves the form and comes back, or takes long. */
  catchUp(): void {
    const { opened, openedItems } = this;
    this.openedItems = this.items();
    const expander = this.services.get(recurrenceExpanderKey);
    const id = idOfMovedDay(expander, opened.id, openedItems, this.openedItems);
    const stored = this.isNew ? null : this.find(id);
    if (!stored || changedNames(opened, stored).length === 0) return;
    const { draft } = this;
    this.opened = stored;
    this.take({ [this.formKind]: draft });
  }

  /**
   * Called when another day has begun. A new item that stood on the last one, as nobody has chosen a day, is one of
   * today.
   */
  followToday(): void {
    const { isOfToday, opened, section, title, today: yesterday } = this;
    const { now } = this.services.get(deviceKey).clock;
    this.today = now.date;
    if (!isOfToday || yesterday.isSameDay(now)) return;
    section.moveToNow();
    const { reminders } = section.areRemindersOwn ? opened : section;
    if (opened.start) this.opened = opened.copyWith({ ...moveToNow(opened, now), reminders });
    title.beginAnew();
  }

  protected override async store(): Promise<SaveOutcome> {
    this.catchUp();
    // The title is asked before the dates, since it reads the last keys.
    const title = this.title.parsedInputTitle();
    const { text } = this.title;
    // Another app may have written the title in two lines: who changes something else leaves them.
    const isUntouched = !this.isNew && text === this.opened.title;
    const outcome = await this.storeItem(this.edited(isUntouched ? text : title));
    if (outcome === 'saved' && this.isNew) {
      this.section.rememberChoices();
      this.settings.change(this.choices);
    }
    return outcome;
  }

  protected override becameNew(): void {
    // Where only this day is gone, its series goes on without the form.
    if (this.find(this.opened.id)) this.section.takeRule(null);
    this.opened = this.newItem();
  }

  protected override get isWorthKeeping(): boolean {
    if (!this.isNew) return Object.keys(this.changes).length > 0;
    return this.words.some(text => text.trim() !== '');
  }

  protected override get leftText(): string {
    const { title, location, description, start } = this.changes;
    const typed = [title, location, description].find(text => text?.trim());
    if (typed || this.isNew || !start) return typed ?? super.leftText;
    return dateSummary(this.section.dates, this.services.get(deviceKey).clock.today.year);
  }

  protected override get draft(): JsonObject {
    const { changes, section, title, isNew, opened } = this;
    const { areRemindersOwn } = section;
    // Keeps 明天 the day that it was.
    const typedAt = title.typedAt.toIso();
    const left = { ...this.rowOf(this.edited(title.text)), areRemindersOwn, typedAt };
    if (isNew) return { ...left, isOfToday: this.isOfToday };
    return { ...left, before: this.rowOf(opened), day: 'start' in changes ? opened.id : null };
  }

  /** Shows what was left: all of a new item, and of a stored one what was changed. */
  protected override takeDraft(draft: JsonObject): void {
    const { opened: theirs, section } = this;
    const { before, typedAt, areRemindersOwn = 'reminders' in draft } = draft;
    const read = (left: JsonObject) => this.readRow({ ...this.rowOf(theirs), ...left });
    const previous = read(isJsonObject(before) ? before : {});
    const item = this.merge({ mine: read(draft), theirs, previous });
    const { now } = this.services.get(deviceKey).clock;
    // The words come first: what else was chosen differs from them.
    const leftAt = readDate(typedAt) ?? now;
    this.title.resume(item.title, leftAt);
    const isDayOwn = draft.isOfToday !== true;
    section.show(item, { areRemindersOwn: areRemindersOwn === true, isDayOwn });
    if (!isDayOwn && leftAt.isBefore(now.date)) section.moveToNow();
    this.takeFields(item);
  }

  protected override showOpened(): void {
    const item = this.opened;
    this.takeFields(item);
    const { isStored, areDatesDrawn } = this;
    const { now } = this.services.get(deviceKey).clock;
    // A later day was chosen on the calendar. In the last hour of today a new item begins tomorrow by itself.
    const isLaterDay = item.start?.date.isAfter(nextHour(now)) === true;
    const isDayOwn = isStored || areDatesDrawn || isLaterDay;
    this.section.show(item, { areRemindersOwn: isStored, isDayOwn });
    this.title.startAfresh();
    this.title.setText(item.title);
    if (areDatesDrawn) this.title.keepDates();
  }

  /** Whether neither hand nor words have given a new item its day. In the last hour of today it begins tomorrow. */
  private get isOfToday(): boolean {
    const { opened, section, title, today } = this;
    return section.hasDate && !section.isDayOwn && !title.hasFilled && !opened.start?.isBefore(today);
  }

  protected get changes() {
    return editedFields(this.opened, this.edited(this.title.text));
  }
}
