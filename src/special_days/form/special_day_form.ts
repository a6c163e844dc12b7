import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { collapseLineBreaks } from '../../base/text/line_breaks.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { type PickedDate, toPickedDate, toSolarDate } from '../../calendar_core/lunar/picked_date.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { milestonesError } from '../../events/special_days/milestone_input.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { draftKey, formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { chooseRepeat, followDate, type SpecialRepeatChoice } from './countdown_repeat.ts';
import { AnniversaryMilestoneSection } from './milestone_section.ts';
import { saveSpecialDay } from './save_special_day.ts';
import { pickedDateLabel } from './special_date_captions.ts';
import { changeSpecialDay, emptySpecialDay, firstDateOf } from './special_day_event.ts';
import { type SpecialDayFields, specialDayFieldsOf } from './special_day_fields.ts';
import { type SpecialDayKind, specialDayKindLabel } from './special_day_kind.ts';

export interface SpecialDayFormInput {
  readonly kind: SpecialDayKind;
  /** Of a stored one, or of one of its days. Its own kind holds then. */
  readonly id?: string | undefined;
  /** Of a new one. */
  readonly day?: DateTime | undefined;
}

/** What is typed and chosen for one birthday, anniversary or countdown. Whoever opens the form keeps this. */
export class SpecialDayFormState {
  /** Rises when the form has something else to show. */
  readonly revision = new RevisionCounter();
  readonly kind: SpecialDayKind;
  readonly milestoneSection = new AnniversaryMilestoneSection({
    settings: () => this.shown.milestones,
    onChanged: milestones => this.change(milestones ? { milestones } : {}),
  });
  isSaving = false;
  /** What was typed earlier and never saved has come back. */
  isRestored = false;
  /** Of a birthday: only month and day count. The year stays, in case the user changes their mind. */
  isYearUnknown = false;

  private shown: SpecialDayFields;
  private opened: CalendarEvent;
  private openedFields: SpecialDayFields;
  private isStored: boolean;
  private isDone = false;

  constructor(
    private readonly services: Services,
    { kind, id, day }: SpecialDayFormInput,
  ) {
    const stored = id ? storedSpecialDay(services, id) : null;
    const type = stored?.specialData?.type ?? 'none';
    this.kind = type === 'none' ? kind : type;
    this.isStored = stored !== null;
    this.opened = stored ?? emptySpecialDay(kind);
    this.openedFields = specialDayFieldsOf(this.opened, this.today.year);
    if (!stored && day) this.openedFields = { ...this.openedFields, date: this.dateFor(day) };
    this.shown = this.openedFields;
    this.isYearUnknown = this.isYearUnknownAtFirst;
    this.restore(services.get(formDraftsKey).read(this.key));
  }

  get isNew(): boolean {
    return !this.isStored;
  }

  get hasTitle(): boolean {
    return this.shown.name.trim() !== '';
  }

  /** Whether something is lost when the form goes. What was only chosen is quickly chosen again. */
  get hasUnsavedText(): boolean {
    if (this.isDone) return false;
    if (this.isNew) return this.hasTitle;
    return Object.keys(this.changes).length > 0 || this.milestoneSection.hasUnsavedText;
  }

  get fields(): SpecialDayFields {
    const { date } = this.shown;
    return this.isYearUnknown && date ? { ...this.shown, date: { ...date, year: 0 } } : this.shown;
  }

  /** A year of birth is missing that the user has not said to be unknown. */
  get needsYear(): boolean {
    return this.kind === 'birthday' && !this.isYearUnknown && this.shown.date?.year === 0;
  }

  /** As it would be saved now; null without a date. */
  get event(): CalendarEvent | null {
    const { date } = this.fields;
    return date && changeSpecialDay(this.opened, this.changes, this.today);
  }

  /** Where the date picker begins. */
  get pickerDate(): PickedDate {
    const { date } = this.shown;
    if (!date) return toPickedDate(this.today);
    return date.year > 0 ? date : { ...date, year: this.openedFields.date?.year || this.today.year };
  }

  change(changes: Partial<SpecialDayFields>): void {
    this.shown = { ...this.shown, ...changes };
    const drafts = this.services.get(formDraftsKey);
    drafts.keep(this.key, this.hasUnsavedText ? this.draft : null);
    this.revision.increment();
  }

  setName(text: string): void {
    this.change({ name: collapseLineBreaks(text) });
  }

  /** Without a year where only month and day were asked for. */
  pickDate(date: PickedDate): void {
    const isKnown = this.kind === 'birthday' && !this.isYearUnknown;
    if (isKnown && toSolarDate(date)?.isAfter(this.today)) {
      this.tell('生日不能晚于今天');
      return;
    }
    const { date: former, repeat } = this.shown;
    this.change({ date, repeat: this.kind === 'countdown' ? followDate(repeat, former, date) : repeat });
  }

  setYearUnknown(isYearUnknown: boolean): void {
    this.isYearUnknown = isYearUnknown;
    this.change({});
  }

  chooseRepeat(choice: SpecialRepeatChoice): void {
    this.change({ repeat: chooseRepeat(this.shown.repeat, choice, this.shown.date) });
  }

  changeRepeat(changes: Partial<SpecialDayFields['repeat']>): void {
    this.change({ repeat: { ...this.shown.repeat, ...changes } });
  }

  /** As it was opened, without what was typed. */
  clear(): void {
    this.isRestored = false;
    this.milestoneSection.closeNodeForm();
    this.isYearUnknown = this.isYearUnknownAtFirst;
    this.change(this.openedFields);
  }

  /** True once it is stored. Else the user knows why, and all that was typed is still there. */
  async save(): Promise<boolean> {
    // A second press may come while the form is already closing.
    if (this.isSaving || this.isDone || !this.isSound()) return false;
    this.isSaving = true;
    this.revision.increment();
    const { services, opened, changes, isNew, key } = this;
    try {
      this.isDone = await saveSpecialDay(services, { opened, changes, isNew });
      if (this.isDone) services.get(formDraftsKey).keep(key, null);
      else this.becomeNew();
    } catch (error) {
      // The store has told the user why it could not write.
      if (!(error instanceof SqlError)) {
        console.error('[SpecialDayForm]', error);
        services.get(toastCenterKey).showErrorToast('没有保存，请重试');
      }
    }
    this.isSaving = false;
    this.revision.increment();
    return this.isDone;
  }

  private get today(): DateTime {
    return this.services.get(deviceKey).clock.today;
  }

  private get key(): string {
    return this.isStored ? draftKey(this.kind, this.opened.id) : this.kind;
  }

  /** What the user wants to be otherwise than it was. All of a new one. */
  private get changes(): Partial<SpecialDayFields> {
    const { fields } = this;
    const before = new Map(Object.entries(this.openedFields));
    const isChanged = ([name, value]: [string, unknown]) =>
      this.isNew || JSON.stringify(value) !== JSON.stringify(before.get(name));
    return Object.fromEntries(Object.entries({ ...fields, name: fields.name.trim() }).filter(isChanged));
  }

  /** Whether it can be stored as it is. If not, the user hears why. */
  private isSound(): boolean {
    const reason = this.reasonAgainstDate();
    if (reason === null && this.kind === 'anniversary' && this.shown.milestones.enabled) {
      // What is still being typed there belongs to it, or says itself what is wrong.
      if (!this.milestoneSection.commitPendingNode()) return false;
    }
    const { date, milestones } = this.fields;
    const isMarked = this.kind === 'anniversary' && date !== null;
    const text = reason ?? (isMarked ? milestonesError(milestones, date) : null);
    if (text !== null) this.tell(text);
    return text === null;
  }

  private reasonAgainstDate(): string | null {
    const { date } = this.fields;
    if (!this.hasTitle) return '请输入名称';
    if (!date) return '请选择日期';
    if (this.needsYear) return '请选择出生年份';
    if (!firstDateOf(this.kind, date, this.today)) return '日期无效，请重新选择';
    // What is stored already stays, whoever has written it.
    if (date.year === 0 || !('date' in this.changes)) return null;
    const day = toSolarDate(date);
    if (!day) return '日期无效，请重新选择';
    return this.kind === 'birthday' && day.isAfter(this.today) ? '生日不能晚于今天' : null;
  }

  /** Who makes a birthday on a day of the calendar knows month and day. The year of birth is hardly this one. */
  private dateFor(day: DateTime): PickedDate {
    const date = toPickedDate(day);
    return this.kind === 'birthday' ? { ...date, year: 0 } : date;
  }

  private tell(text: string): void {
    this.services.get(toastCenterKey).showOverlayToast(text);
  }

  /** It was deleted meanwhile, here or on another device. */
  private becomeNew(): void {
    const label = specialDayKindLabel(this.kind);
    this.services.get(toastCenterKey).showWarningToast(`这个${label}已被删除，再次保存会新建一个`);
    this.services.get(formDraftsKey).keep(this.key, null);
    this.isStored = false;
    this.opened = emptySpecialDay(this.kind);
    this.change({});
  }

  private get isYearUnknownAtFirst(): boolean {
    return this.isStored && this.openedFields.date?.year === 0;
  }

  /** As the row of an event, with the names of what was changed: all else is read anew. */
  private get draft(): JsonObject {
    const { date, repeat, ...others } = this.changes;
    const event = this.event ?? changeSpecialDay(this.opened, others, this.today);
    const { isYearUnknown, milestoneSection } = this;
    return {
      changed: Object.keys(this.changes),
      isYearUnknown,
      event: event && { ...event.toDbMap() },
      milestone: milestoneSection.hasUnsavedText ? milestoneSection.form : null,
    };
  }

  private restore(draft: JsonObject | null): void {
    if (!draft || !isJsonObject(draft.event) || !Array.isArray(draft.changed)) return;
    const names: readonly unknown[] = draft.changed;
    try {
      const event = CalendarEvent.fromJson(draft.event);
      const fields = Object.entries(specialDayFieldsOf(event, this.today.year));
      const changes = fields.filter(([name, value]) => names.includes(name) && value !== null);
      const shown: SpecialDayFields = { ...this.openedFields, ...Object.fromEntries(changes) };
      const { date } = this.openedFields;
      // Where the year was only said to be unknown, it is still there when the user changes their mind.
      const isOwnDate = date && shown.date?.year === 0 && isSameDayOfYear(date, shown.date);
      this.shown = isOwnDate ? { ...shown, date } : shown;
      this.isYearUnknown = draft.isYearUnknown === true;
      if (isJsonObject(draft.milestone)) this.milestoneSection.restore(draft.milestone);
      this.isRestored = true;
    } catch (error) {
      console.error('[SpecialDayForm]', error);
    }
  }
}

function isSameDayOfYear(a: PickedDate, b: PickedDate): boolean {
  return pickedDateLabel(a, true) === pickedDateLabel(b, true);
}

/** A day or a milestone of a series stands for the series. */
function storedSpecialDay(services: Services, id: string): CalendarEvent | null {
  const events = services.get(eventManagerKey);
  return events.getEvent(id.split('__')[0] ?? '');
}
