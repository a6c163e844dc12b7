import type { SpecialEventType } from '../../app_state/enumerations.ts';
import type { Changes, FieldsOf, StoredForm } from '../../base/record/record_fields.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { isSet, readDate, readText, textForm } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { CalendarItem, changedItemFields } from './calendar_item.ts';
import type { EventReminder } from './event_reminder.ts';
import { readItemFields } from './read_item_fields.ts';

export type EventFields = FieldsOf<CalendarEvent>;
/** Fields of an event that are known only in memory. */
type UnstoredFields = 'isDraft' | 'milestoneDays' | 'milestoneSourceId';
export type EventRow = StoredForm<EventFields, UnstoredFields>;

const specialCategories: Readonly<Record<string, SpecialEventType>> = {
  default_category_birthday: 'birthday',
  default_category_anniversary: 'anniversary',
  default_category_countdown: 'countdown',
};

export class CalendarEvent extends CalendarItem {
  /** The UID in a calendar file or at an outside calendar; a changed occurrence has that of its series. */
  readonly icsUid: string;
  readonly etag: string;
  /**
   * Sums of what the calendar file said of the event, so that a later file changes only what is new in it. Empty when
   * it came from none.
   */
  readonly fileMark: string;
  /** Only for a changed occurrence of an outside series: its name there, and the date that it replaces. */
  readonly recurrenceId: string;
  readonly recurrenceIdDate: DateTime | null;
  /** Fingerprint of the repeat rule that Google was last sent or gave. */
  readonly googleSyncedRecurrenceFingerprint: string | null;
  /** Whether the reminders were set here and replace those of the outside calendar. */
  readonly hasLocalReminderOverride: boolean;
  /** Whether the event is only drawn while the user drags out a time range. It is not stored. */
  readonly isDraft: boolean;
  readonly needsCloudSync: boolean;
  /**
   * Only for a milestone of an anniversary, which is never stored: its number of days, and the id of the anniversary.
   */
  readonly milestoneDays: number | null;
  readonly milestoneSourceId: string | null;

  constructor(values: Changes<EventFields>) {
    super(values);
    this.icsUid = values.icsUid ?? '';
    this.etag = values.etag ?? '';
    this.fileMark = values.fileMark ?? '';
    this.recurrenceId = values.recurrenceId ?? '';
    this.recurrenceIdDate = values.recurrenceIdDate ?? null;
    this.googleSyncedRecurrenceFingerprint = values.googleSyncedRecurrenceFingerprint ?? null;
    this.hasLocalReminderOverride = values.hasLocalReminderOverride ?? false;
    this.isDraft = values.isDraft ?? false;
    this.needsCloudSync = values.needsCloudSync ?? false;
    this.milestoneDays = values.milestoneDays ?? null;
    this.milestoneSourceId = values.milestoneSourceId ?? null;
  }

  copyWith(changes: Changes<EventFields>): CalendarEvent {
    return new CalendarEvent(changedItemFields<EventFields>(this, changes));
  }

  /** The event's own reminders, else those that a Google calendar gives all its events. */
  effectiveReminders(calendarReminders: readonly EventReminder[] | null): readonly EventReminder[] | null {
    return this.reminders || this.hasLocalReminderOverride ? this.reminders : calendarReminders;
  }

  /** The title as it is shown. Events of other programs may have none. */
  override displayTitle(currentYear: number, date?: DateTime | null): string {
    const title = this.milestoneDays === null ? super.displayTitle(currentYear, date) : this.title;
    return title.trim() === '' ? '无标题' : title;
  }

  /** The event as a row, with all its columns. */
  toDbMap(): EventRow {
    return {
      icsUid: this.icsUid,
      etag: this.etag,
      fileMark: this.fileMark,
      recurrenceId: this.recurrenceId,
      recurrenceIdDate: this.recurrenceIdDate?.toIso() ?? null,
      googleSyncedRecurrenceFingerprint: this.googleSyncedRecurrenceFingerprint,
      hasLocalReminderOverride: this.hasLocalReminderOverride,
      needsCloudSync: this.needsCloudSync,
      ...this.toColumns(),
    };
  }

  static fromJson(json: JsonObject): CalendarEvent {
    const fields = readItemFields(json);
    const specialType = specialCategories[fields.categoryId];
    const stored: Omit<EventFields, UnstoredFields> = Object.assign(fields, {
      icsUid: readText(json.icsUid) ?? '',
      etag: readText(json.etag) ?? '',
      fileMark: readText(json.fileMark) ?? '',
      recurrenceId: readText(json.recurrenceId) ?? '',
      recurrenceIdDate: readDate(json.recurrenceIdDate),
      googleSyncedRecurrenceFingerprint: textForm(json.googleSyncedRecurrenceFingerprint),
      hasLocalReminderOverride: isSet(json.hasLocalReminderOverride),
      needsCloudSync: isSet(json.needsCloudSync),
      specialData: fields.specialData ?? (specialType ? new SpecialDateData({ type: specialType }) : null),
    });
    return new CalendarEvent(stored);
  }
}
