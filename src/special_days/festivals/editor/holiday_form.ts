import { deviceKey } from '../../../app_state/device_services.ts';
import type { HolidayType } from '../../../app_state/enumerations.ts';
import type { Services } from '../../../app_state/services.ts';
import { collapseLineBreaks } from '../../../base/text/line_breaks.ts';
import { daysInMonth } from '../../../calendar_core/days/calendar_dates.ts';
import type { HolidayChanges, HolidayItem } from '../../../calendar_core/festivals/holiday_item.ts';
import { holidayManagerKey } from '../../../calendar_core/festivals/holiday_manager.ts';
import { variationRuleOf } from '../../../calendar_core/festivals/holiday_rule.ts';
import type { SaveOutcome } from '../../../events/operations/save_event.ts';
import { FieldForm } from '../../../form_parts/drafts/field_form.ts';
import { toastCenterKey } from '../../../ui_common/feedback/toast_center.ts';

/** The types that festivals have. Days of a single year are none. */
export type HolidayKind = Exclude<HolidayType, 'remember'>;

export interface HolidayFields {
  readonly name: string;
  readonly shortName: string;
  readonly kind: HolidayKind;
  readonly month: number;
  readonly day: number;
  /** Which `weekday` of the month it is, from 1 Monday to 7 Sunday. */
  readonly ordinal: number;
  readonly weekday: number;
  readonly priority: number;
}

const leapYear = 2028;

/** The form of one festival. */
export class HolidayFormState extends FieldForm<HolidayFields> {
  /** Whether the user has tried to save without a name. */
  isNameMissing = false;
  /** The festival as it was opened. Null for a new one. */
  readonly holiday: HolidayItem | null;

  constructor(services: Services, id?: number) {
    const holiday = id === undefined ? null : services.get(holidayManagerKey).findById(id);
    const { month, day } = services.get(deviceKey).clock.today;
    const opened = holiday ? fieldsOf(holiday, month) : { ...emptyFields, month, day };
    super(services, { kind: 'holiday', noun: '节日', id: holiday?.id }, opened);
    this.holiday = holiday;
  }

  override get words(): readonly string[] {
    return [this.fields.name];
  }

  /**
   * Whether the date follows a solar term, the moon or the end of a month. The form shows such a rule and leaves it
   * alone.
   */
  get isFixedRuleHoliday(): boolean {
    return this.holiday?.type === 'variation' && !isWeekdayRule(this.holiday);
  }

  override change(changes: Partial<HolidayFields>): void {
    const fields = { ...this.fields, ...changes };
    this.isNameMissing &&= fields.name.trim() === '';
    super.change({ ...changes, day: Math.min(fields.day, lastDayOf(fields)) });
  }

  setName(text: string): void {
    this.change({ name: collapseLineBreaks(text) });
  }

  setShortName(text: string): void {
    this.change({ shortName: collapseLineBreaks(text) });
  }

  protected override isSound(): boolean {
    this.isNameMissing = !this.hasTitle;
    this.revision.increment();
    return this.hasTitle;
  }

  protected override async store(): Promise<SaveOutcome> {
    const holidays = this.services.get(holidayManagerKey);
    const { isNew, holiday } = this;
    // Whether a stored festival is on the calendar is decided elsewhere.
    if (isNew || !holiday) await holidays.create({ ...this.written, enable: true });
    else if (!(await holidays.update(holiday.id, this.written))) return 'gone';
    this.services.get(toastCenterKey).showSuccessToast(isNew ? '节日已创建' : '节日已更新');
    return 'saved';
  }

  private get written(): HolidayChanges {
    const { priority, name, shortName } = this.fields;
    return { name: name.trim(), shortName: shortName.trim() || name.trim(), priority, ...this.rule };
  }

  /** The date in the form in which `HolidayItem` keeps it. */
  private get rule(): HolidayChanges {
    const { kind, month, day, ordinal, weekday } = this.fields;
    if (this.holiday && this.isFixedRuleHoliday) {
      const { type, year, month: place, day: fixedDay } = this.holiday;
      return { type, year, month: place, day: fixedDay };
    }
    return kind === 'variation'
      ? { type: kind, year: month, month: ordinal, day: weekday % 7 }
      : { type: kind, year: 0, month, day };
  }
}

const emptyFields = { name: '', shortName: '', kind: 'solar', ordinal: 1, weekday: 1, priority: 0 } as const;

function fieldsOf(holiday: HolidayItem, currentMonth: number): HolidayFields {
  const { name, type, month, day, priority } = holiday;
  // A short name that only repeats the name is left empty, so that it follows the name.
  const shortName = holiday.shortName === name ? '' : holiday.shortName;
  const fields = { ...emptyFields, name, shortName, priority };
  if (type !== 'variation') return { ...fields, kind: type === 'lunar' ? 'lunar' : 'solar', month, day };
  const rule = isWeekdayRule(holiday) ? variationRuleOf(holiday) : null;
  if (rule?.kind !== 'weekday') return { ...fields, kind: type, month: currentMonth, day: 1 };
  // A weekday that does not exist becomes Monday, as in a new festival.
  const weekday = rule.weekday >= 1 && rule.weekday <= 7 ? rule.weekday : emptyFields.weekday;
  return { ...fields, kind: type, month: rule.month, day: 1, ordinal: rule.ordinal, weekday };
}

function isWeekdayRule({ year, month: ordinal }: HolidayItem): boolean {
  return year >= 1 && year <= 12 && ordinal >= 1 && ordinal <= 5;
}

function lastDayOf({ kind, month }: HolidayFields): number {
  if (kind === 'lunar') return 30;
  return kind === 'solar' ? daysInMonth(leapYear, month) : 31;
}
