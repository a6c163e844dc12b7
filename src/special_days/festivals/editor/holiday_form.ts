import { deviceKey } from '../../../app_state/device_services.ts';
import type { HolidayType } from '../../../app_state/enumerations.ts';
import type { Services } from '../../../app_state/services.ts';
import { RevisionCounter } from '../../../base/change/change_notifier.ts';
import { collapseLineBreaks } from '../../../base/text/line_breaks.ts';
import { daysInMonth } from '../../../calendar_core/days/calendar_dates.ts';
import type { HolidayChanges, HolidayItem } from '../../../calendar_core/festivals/holiday_item.ts';
import { holidayManagerKey } from '../../../calendar_core/festivals/holiday_manager.ts';
import { variationRuleOf } from '../../../calendar_core/festivals/holiday_rule.ts';
import { draftKey, formDraftsKey } from '../../../form_parts/drafts/form_drafts.ts';
import { SqlError } from '../../../platform/sqlite.ts';
import { toastCenterKey } from '../../../ui_common/feedback/toast_center.ts';

/** Days of one year only are no festivals. */
export type HolidayKind = Exclude<HolidayType, 'remember'>;

export interface HolidayFields {
  readonly name: string;
  readonly shortName: string;
  readonly kind: HolidayKind;
  readonly month: number;
  readonly day: number;
  /** The nth `weekday` of the month, 1 Monday to 7 Sunday. */
  readonly ordinal: number;
  readonly weekday: number;
  readonly priority: number;
}

const leapYear = 2028;

/** What is typed and chosen for one festival. Whoever opens the form keeps this. */
export class HolidayFormState {
  readonly revision = new RevisionCounter();
  isSaving = false;
  /** What was typed earlier and never saved has come back. */
  isRestored = false;
  /** The user has tried to save without a name. */
  isNameMissing = false;
  fields: HolidayFields;
  /** As it was opened. Null for a new one. */
  readonly holiday: HolidayItem | null;
  isNew: boolean;

  private readonly opened: HolidayFields;
  private isDone = false;

  constructor(
    private readonly services: Services,
    id?: number,
  ) {
    this.holiday = id === undefined ? null : services.get(holidayManagerKey).findById(id);
    this.isNew = this.holiday === null;
    const { month, day } = services.get(deviceKey).clock.today;
    this.opened = this.holiday ? fieldsOf(this.holiday, month) : { ...emptyFields, month, day };
    this.fields = this.opened;
    this.restore();
  }

  get hasTitle(): boolean {
    return this.fields.name.trim() !== '';
  }

  get hasUnsavedText(): boolean {
    if (this.isDone) return false;
    return this.isNew ? this.hasTitle : JSON.stringify(this.fields) !== JSON.stringify(this.opened);
  }

  /** A rule that follows a solar term, the moon or the end of a month: the form shows it and leaves it alone. */
  get isFixedRuleHoliday(): boolean {
    return this.holiday?.type === 'variation' && !isWeekdayRule(this.holiday);
  }

  change(changes: Partial<HolidayFields>): void {
    const fields = { ...this.fields, ...changes };
    this.fields = { ...fields, day: Math.min(fields.day, lastDayOf(fields)) };
    this.isNameMissing &&= !this.hasTitle;
    this.keepDraft();
    this.revision.increment();
  }

  setName(text: string): void {
    this.change({ name: collapseLineBreaks(text) });
  }

  setShortName(text: string): void {
    this.change({ shortName: collapseLineBreaks(text) });
  }

  clear(): void {
    this.isRestored = false;
    this.change(this.opened);
  }

  /** True once it is stored. Else the user knows why, and all that was typed is still there. */
  async save(): Promise<boolean> {
    if (this.isSaving || this.isDone) return false;
    this.isNameMissing = !this.hasTitle;
    this.isSaving = this.hasTitle;
    this.revision.increment();
    if (this.isNameMissing) return false;
    const toasts = this.services.get(toastCenterKey);
    const doneText = this.isNew ? '节日已创建' : '节日已更新';
    try {
      this.isDone = await this.store();
      this.keepDraft();
      if (this.isDone) toasts.showSuccessToast(doneText);
    } catch (error) {
      console.error('[HolidayForm]', error);
      // Else the store has told the user why it could not write.
      if (!(error instanceof SqlError)) {
        toasts.showErrorToast(`保存失败: ${error instanceof Error ? error.message : error}`);
      }
    }
    this.isSaving = false;
    this.revision.increment();
    return this.isDone;
  }

  private async store(): Promise<boolean> {
    const { changes, holiday } = this;
    const holidays = this.services.get(holidayManagerKey);
    if (this.isNew || !holiday) {
      await holidays.create({ ...changes, enable: true });
      return true;
    }
    // Whether it is on the calendar is decided elsewhere.
    if (await holidays.update(holiday.id, changes)) return true;
    this.services.get(formDraftsKey).keep(this.draftKey, null);
    this.isNew = true;
    this.services.get(toastCenterKey).showWarningToast('这个节日已被删除，再次保存会新建一个');
    return false;
  }

  private get draftKey(): string {
    return this.isNew || !this.holiday ? 'holiday' : draftKey('holiday', String(this.holiday.id));
  }

  private keepDraft(): void {
    const draft = this.hasUnsavedText ? { ...this.fields } : null;
    this.services.get(formDraftsKey).keep(this.draftKey, draft);
  }

  private restore(): void {
    const draft = this.services.get(formDraftsKey).read(this.draftKey);
    if (!draft) return;
    const typed = Object.entries(this.opened).filter(([name, value]) => typeof draft[name] === typeof value);
    this.fields = { ...this.opened, ...Object.fromEntries(typed.map(([name]) => [name, draft[name]])) };
    this.isRestored = true;
  }

  private get changes(): HolidayChanges {
    const { priority } = this.fields;
    const name = this.fields.name.trim();
    const shortName = this.fields.shortName.trim() || name;
    return { name, shortName, priority, ...this.rule };
  }

  /** As `HolidayItem` keeps it. */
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
  // A short name that only repeats the name follows it.
  const shortName = holiday.shortName === name ? '' : holiday.shortName;
  const fields = { ...emptyFields, name, shortName, priority };
  if (type !== 'variation') return { ...fields, kind: type === 'lunar' ? 'lunar' : 'solar', month, day };
  const rule = isWeekdayRule(holiday) ? variationRuleOf(holiday) : null;
  if (rule?.kind !== 'weekday') return { ...fields, kind: type, month: currentMonth, day: 1 };
  return { ...fields, kind: type, month: rule.month, day: 1, ordinal: rule.ordinal, weekday: rule.weekday };
}

function isWeekdayRule({ year, month: ordinal }: HolidayItem): boolean {
  return year >= 1 && year <= 12 && ordinal >= 1 && ordinal <= 5;
}

function lastDayOf({ kind, month }: HolidayFields): number {
  if (kind === 'lunar') return 30;
  return kind === 'solar' ? daysInMonth(leapYear, month) : 31;
}
