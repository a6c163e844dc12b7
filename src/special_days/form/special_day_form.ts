import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { collapseLineBreaks } from '../../base/text/line_breaks.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { type PickedDate, toPickedDate, toSolarDate } from '../../calendar_core/lunar/picked_date.ts';
import { stripRecognisedTokens } from '../../calendar_core/typed_dates/strip_recognised_tokens.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { SaveOutcome } from '../../events/operations/save_event.ts';
import { milestonesError } from '../../events/special_days/milestone_input.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { FieldForm } from '../../form_parts/drafts/field_form.ts';
import { sayTypedDates } from '../../form_parts/typed_dates/say_typed_dates.ts';
import { SmartDateTextController } from '../../form_parts/typed_dates/smart_date_text_controller.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { chooseRepeat, followDate, isEndMissing, type SpecialRepeatChoice } from './countdown_repeat.ts';
import { mergeMilestones } from './merge_milestones.ts';
import { AnniversaryMilestoneSection } from './milestone_section.ts';
import { saveSpecialDay } from './save_special_day.ts';
import { pickedDateLabel } from './special_date_captions.ts';
import { changeSpecialDay, emptySpecialDay, firstDateOf } from './special_day_event.ts';
import { type SpecialDayFields, specialDayFieldsOf } from './special_day_fields.ts';
import { type SpecialDayKind, specialDayKindLabel } from './special_day_kind.ts';
import { formDatesOf, pickedDateIn, recogniseSpecialDate } from './typed_special_date.ts';

export interface SpecialDayFormInput {
  readonly kind: SpecialDayKind;
  /** Id of a stored special day, or of one of its days. The form then has its kind. */
  readonly id?: string | undefined;
  /** The day of a new one. */
  readonly day?: DateTime | undefined;
}

/** The form of one birthday, anniversary or countdown. */
export class SpecialDayFormState extends FieldForm<SpecialDayFields> {
  readonly kind: SpecialDayKind;
  readonly milestoneSection = new AnniversaryMilestoneSection({
    settings: () => this.fields.milestones,
    onChanged: milestones => this.change(milestones ? { milestones } : {}),
  });
  /** The field for the name of a new special day, which also takes the date from what is typed. */
  readonly title: SmartDateTextController | null;
  /** Whether only month and day of a birthday count. */
  isYearUnknown = false;
  /** The year that was known before the user said that it is not, in case they change their mind. */
  private knownYear = 0;
  private item: CalendarEvent;

  constructor(services: Services, { kind, id, day }: SpecialDayFormInput) {
    const stored = id ? storedSpecialDay(services, id) : null;
    const type = stored?.specialData?.type ?? 'none';
    const ownKind = type === 'none' ? kind : type;
    const item = stored ?? emptySpecialDay(kind);
    const fields = specialDayFieldsOf(item, services.get(deviceKey).clock.today.year);
    const opened = !stored && day ? { ...fields, date: dateFor(kind, day) } : fields;
    super(services, { kind: ownKind, noun: specialDayKindLabel(ownKind), id: stored?.id }, opened);
    this.kind = ownKind;
    this.item = item;
    this.isYearUnknown = this.isYearUnknownAtFirst;
    this.title = stored ? null : this.createTitle();
    this.title?.revision.listen(() => this.change({ name: this.title?.text ?? '' }));
  }

  override get words(): readonly string[] {
    return [this.fields.name];
  }

  /** Whether the year of birth is missing, and the user has not said that it is unknown. */
  get needsYear(): boolean {
    return this.kind === 'birthday' && !this.isYearUnknown && this.fields.date?.year === 0;
  }

  /** The event as it would be saved now; null without a date. */
  get event(): CalendarEvent | null {
    return this.fields.date && changeSpecialDay(this.item, this.changes, this.today);
  }

  /** The date at which the date picker begins. */
  get pickerDate(): PickedDate {
    const { date } = this.fields;
    if (!date) return toPickedDate(this.today);
    return { ...date, year: date.year || this.knownYear || this.opened.date?.year || this.today.year };
  }

  /**
   * Whether the user has picked the date, so that the name belongs to that day. A date that was typed in the name does
   * not count.
   */
  get hasOwnDate(): boolean {
    const isChanged = JSON.stringify(this.fields.date) !== JSON.stringify(this.opened.date);
    return isChanged && !this.isDateTyped;
  }

  get isDateTyped(): boolean {
    return this.title !== null && this.title.spans.length > 0;
  }

  setName(text: string): void {
    if (this.title) this.title.onTextChanged(text);
    else this.change({ name: collapseLineBreaks(text) });
  }

  /** Takes a picked date. It has no year where only month and day were asked for. */
  pickDate(date: PickedDate): void {
    const isKnown = this.kind === 'birthday' && !this.isYearUnknown;
    if (isKnown && toSolarDate(date)?.isAfter(this.today)) {
      this.tell('生日不能晚于今天');
      return;
    }
    this.knownYear = date.year;
    const { date: former, repeat } = this.fields;
    this.change({ date, repeat: this.kind === 'countdown' ? followDate(repeat, former, date) : repeat });
  }

  /** Takes the day that was chosen while this was still the form of another item. */
  takeDay(day: DateTime, isLunar: boolean): void {
    if (!this.hasOwnDate && !this.isDateTyped) this.change({ date: dateFor(this.kind, day, isLunar) });
  }

  /**
   * Takes the date that was typed in the name, such as 妈妈3月8日 without a year. Null when the words are gone, and there
   * was no date before them.
   */
  private takeTypedDate(date: PickedDate | null): void {
    if (this.kind === 'birthday') this.isYearUnknown = date?.year === 0;
    if (date && this.kind === 'countdown') this.pickDate(date);
    else this.change({ date });
  }

  setYearUnknown(isYearUnknown: boolean): void {
    const { date } = this.fields;
    if (isYearUnknown) this.knownYear = date?.year ?? 0;
    this.isYearUnknown = isYearUnknown;
    this.change({ date: date && { ...date, year: isYearUnknown ? 0 : this.knownYear } });
  }

  chooseRepeat(choice: SpecialRepeatChoice): void {
    this.change({ repeat: chooseRepeat(this.fields.repeat, choice, this.fields.date) });
  }

  changeRepeat(changes: Partial<SpecialDayFields['repeat']>): void {
    this.change({ repeat: { ...this.fields.repeat, ...changes } });
  }

  protected override showOpened(): void {
    super.showOpened();
    this.title?.startAfresh();
    this.milestoneSection.closeNodeForm();
    this.isYearUnknown = this.isYearUnknownAtFirst;
  }

  protected override get isWorthKeeping(): boolean {
    return super.isWorthKeeping || (!this.isNew && this.milestoneSection.hasUnsavedText);
  }

  protected override isSound(): boolean {
    const reason = this.reasonAgainstDate();
    if (reason === null && this.kind === 'anniversary' && this.fields.milestones.enabled) {
      // A milestone that is still being typed belongs to the anniversary, or says itself what is wrong.
      if (!this.milestoneSection.commitPendingNode()) return false;
    }
    const { date, milestones } = this.fields;
    const isMarked = this.kind === 'anniversary' && date !== null;
    const text = reason ?? (isMarked ? milestonesError(milestones, date) : null);
    if (text !== null) this.tell(text);
    return text === null;
  }

  protected override store(): Promise<SaveOutcome> {
    const { services, item: opened, isNew } = this;
    const name = this.title && this.nameIn(this.title.parsedInputTitle());
    return saveSpecialDay(services, { opened, changes: { ...this.changes, ...(name && { name }) }, isNew });
  }

  /**
   * The name in a title like 妈妈的生日是3月8日 or 妈妈3月8日生日. The date is left out also where another one was picked since: it
   * would contradict that every year.
   */
  private nameIn(title: string): string {
    const { aiSmartDateParseEnabled, aiStripDateFromTitle } = this.services.get(appSettingsKey);
    if (this.kind === 'countdown' || !aiSmartDateParseEnabled || !aiStripDateFromTitle) return title;
    const { spans } = recogniseSpecialDate(this.kind, title, this.today);
    const name = stripRecognisedTokens(title, spans).replace(/(?<=生日|纪念日)[是为]$/, '');
    const [date = ''] = spans.map(({ start, end }) => title.slice(start, end));
    return name === date ? name : name.replace(date, '').replace(/\s+/g, ' ');
  }

  protected override becameNew(): void {
    this.item = emptySpecialDay(this.kind);
  }

  private createTitle(): SmartDateTextController {
    const { services, kind } = this;
    const dates = () => formDatesOf(kind, this.fields.date, this.today);
    return new SmartDateTextController({
      clock: services.get(deviceKey).clock,
      settings: services.get(appSettingsKey),
      dates,
      onRecognised: typed => {
        const date = pickedDateIn(typed);
        const wholeDay = { ...typed, recurrence: null, allDay: true };
        if (date) sayTypedDates(services, dates(), wholeDay, pickedDateLabel(date));
        this.takeTypedDate(date);
      },
      hasWholeDays: true,
      ...(kind !== 'countdown' && { read: (text, now) => recogniseSpecialDate(kind, text, now) }),
    });
  }

  private get today(): DateTime {
    return this.services.get(deviceKey).clock.today;
  }

  private reasonAgainstDate(): string | null {
    const { date } = this.fields;
    if (!this.hasTitle) return '请输入名称';
    if (!date) return '请选择日期';
    if (this.needsYear) return '请选择出生年份';
    if (!firstDateOf(this.kind, date, this.today)) return '日期无效，请重新选择';
    if (isEndMissing(this.fields.repeat)) return '请选择截止日';
    // A stored date stays, even if this form would not take it.
    if (date.year === 0 || !('date' in this.changes)) return null;
    const day = toSolarDate(date);
    if (!day) return '日期无效，请重新选择';
    return this.kind === 'birthday' && day.isAfter(this.today) ? '生日不能晚于今天' : null;
  }

  private tell(text: string): void {
    this.services.get(toastCenterKey).showOverlayToast(text);
  }

  private get isYearUnknownAtFirst(): boolean {
    return this.isStored && this.opened.date?.year === 0;
  }

  /** The draft: the event as a row, with the names of what was changed. All else is read anew. */
  protected override get draft(): JsonObject {
    const { date, repeat, ...others } = this.changes;
    const event = this.event ?? changeSpecialDay(this.item, others, this.today);
    const { isYearUnknown, milestoneSection } = this;
    return {
      changed: Object.keys(this.changes),
      isYearUnknown,
      event: event && { ...event.toDbMap() },
      before: this.isNew ? null : { ...this.item.toDbMap() },
      milestone: milestoneSection.hasUnsavedText ? milestoneSection.form : null,
    };
  }

  protected override takeDraft({ event, before, changed, isYearUnknown, milestone }: JsonObject): void {
    if (!isJsonObject(event) || !Array.isArray(changed)) return;
    const names: readonly unknown[] = changed;
    const fieldsIn = (row: JsonObject) => specialDayFieldsOf(CalendarEvent.fromJson(row), this.today.year);
    const left = fieldsIn(event);
    const { milestones: theirs } = this.opened;
    const milestones = isJsonObject(before)
      ? mergeMilestones({ mine: left.milestones, theirs, previous: fieldsIn(before).milestones })
      : left.milestones;
    const changes = Object.entries({ ...left, milestones }).filter(
      ([name, value]) => names.includes(name) && (this.isNew || value !== null),
    );
    this.fields = { ...this.opened, ...Object.fromEntries(changes) };
    // The stored birthday may have lost its year since the draft was written.
    this.isYearUnknown = names.includes('date') ? isYearUnknown === true : this.isYearUnknownAtFirst;
    const { date } = this.opened;
    // Where the year was only said to be unknown, it is still there when the user changes their mind.
    if (date && this.fields.date && isSameDayOfYear(date, this.fields.date)) this.knownYear = date.year;
    if (isJsonObject(milestone)) this.milestoneSection.restore(milestone);
    const { fields } = this;
    this.title?.resume(fields.name, this.services.get(deviceKey).clock.now);
    this.fields = fields;
  }
}

/**
 * The date for a day of the calendar. For a birthday it has no year: people know month and day, and hardly anybody's
 * year of birth is this one.
 */
function dateFor(kind: SpecialDayKind, day: DateTime, isLunar = false): PickedDate {
  const date = toPickedDate(day, isLunar);
  return kind === 'birthday' ? { ...date, year: 0 } : date;
}

function isSameDayOfYear(a: PickedDate, b: PickedDate): boolean {
  return pickedDateLabel(a, true) === pickedDateLabel(b, true);
}

/** The stored special day. The id may be that of a day or a milestone of a series, which stands for the series. */
function storedSpecialDay(services: Services, id: string): CalendarEvent | null {
  const events = services.get(eventManagerKey);
  return events.getEvent(id.split('__')[0] ?? '');
}
