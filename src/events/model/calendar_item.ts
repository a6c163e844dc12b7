import {
  type Changes,
  changedFields,
  type FieldsOf,
  type StoredForm,
} from '../../base/record/record_fields.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import {
  endTimezoneOf,
  pickEndTimezoneDefinition,
  type RepeatingItem,
} from '../../calendar_core/recurrence/repeating_item.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { dateOnlyInZone, toLocalWithTimezone, toTimeZone } from '../../calendar_core/time/zone_conversion.ts';
import type { EventReminder } from './event_reminder.ts';
import { specialDayTitle } from './special_day_title.ts';
import { SyncRecord, syncFieldsToJson } from './sync_record.ts';

export type ItemFields = FieldsOf<CalendarItem>;

const noCategory = 'default_category_none';

/** What events and todos have in common: all that puts an item on the calendar. */
export abstract class CalendarItem extends SyncRecord implements RepeatingItem {
  /** An occurrence of a series has the series' id, "__" and the date. */
  readonly id: string;
  readonly categoryId: string;
  readonly title: string;
  readonly description: string | null;
  readonly location: string | null;
  readonly start: DateTime | null;
  readonly startTimezone: string | null;
  readonly startTimezoneDefinition: string | null;
  readonly end: DateTime | null;
  readonly endTimezone: string | null;
  readonly endTimezoneDefinition: string | null;
  readonly allDay: boolean;
  readonly recurrence: RecurrenceRule | null;
  readonly exDates: readonly DateTime[] | null;
  readonly reminders: readonly EventReminder[] | null;
  /** ARGB */
  readonly color: number | null;
  readonly specialData: SpecialDateData | null;
  readonly star: boolean;
  /** Fields that a later version of the app has written in the cloud. They are sent back as they came. */
  readonly unknownCloudFields: JsonObject | null;

  constructor(values: Changes<ItemFields>, defaultCategory = noCategory) {
    super(values);
    const { start, end } = values;
    this.id = values.id || crypto.randomUUID();
    this.categoryId = values.categoryId || defaultCategory;
    this.title = values.title ?? '';
    this.description = values.description ?? null;
    this.location = values.location ?? null;
    this.startTimezone = values.startTimezone ?? null;
    this.startTimezoneDefinition = values.startTimezoneDefinition ?? null;
    this.endTimezone = values.endTimezone ?? null;
    this.endTimezoneDefinition = values.endTimezoneDefinition ?? null;
    this.allDay = values.allDay ?? false;
    this.recurrence = values.recurrence ?? null;
    this.reminders = values.reminders ?? null;
    this.color = values.color ?? null;
    this.specialData = values.specialData ?? null;
    this.star = values.star ?? false;
    this.unknownCloudFields = values.unknownCloudFields ?? null;
    // A birthday may have a time all the same: the hour of birth.
    const isDay = this.allDay && this.specialData?.type !== 'birthday';
    this.start = start ? this.inStartZone(start, isDay) : null;
    this.end = end ? inZone(end, endTimezoneOf(this), pickEndTimezoneDefinition(this), isDay) : this.start;
    this.exDates = values.exDates?.map(date => this.inStartZone(date)) ?? null;
  }

  /** Whether the id is that of an occurrence. That of a milestone of an anniversary counts as one. */
  isOccurrence(): boolean {
    return this.id.includes('__');
  }

  /** The id of the occurrence that begins on this day. */
  occurrenceKey(start: DateTime): string {
    return this.recurrence && !this.isOccurrence() ? `${this.id}__${start.formatDateKey()}` : this.id;
  }

  /** When the item, or its occurrence of that start, begins on the device's clock. Days are the same everywhere. */
  deviceStart(start = this.start): DateTime | null {
    if (this.allDay || !start) return start?.date ?? null;
    return toLocalWithTimezone(start, this.startTimezone, this.startTimezoneDefinition);
  }

  deviceEnd(end = this.end): DateTime | null {
    if (this.allDay || !end) return end?.date ?? null;
    return toLocalWithTimezone(end, endTimezoneOf(this), pickEndTimezoneDefinition(this));
  }

  /** What is shown instead of the title, never stored: 妈妈24岁生日. The date is that of the occurrence. */
  displayTitle(currentYear: number, date = this.start): string {
    return specialDayTitle(this.title, this.specialData, date, currentYear);
  }

  /** The fields that are set, to compare two versions of an item. */
  toSyncMap(): JsonObject {
    const set = Object.entries(this.toColumns()).filter(([, value]) => !isEmptyColumn(value));
    return { ...Object.fromEntries(set), ...syncFieldsToJson(this) };
  }

  /** The item as the assistant compares it, with times on the device's clock. */
  toBriefMap(): JsonObject {
    return {
      id: this.id,
      title: this.title,
      description: this.description,
      location: this.location,
      start: this.deviceStart()?.asWall().toIso() ?? null,
      end: this.deviceEnd()?.asWall().toIso() ?? null,
      allDay: this.allDay,
    };
  }

  /** The columns that events and todos share. Absent values are null: an update must clear what was cleared. */
  protected toColumns(): StoredForm<ItemFields> {
    return {
      id: this.id,
      categoryId: this.categoryId,
      title: this.title,
      description: this.description,
      location: this.location,
      start: this.start?.toIso() ?? null,
      startTimezone: this.startTimezone,
      startTimezoneDefinition: this.startTimezoneDefinition,
      end: this.end?.toIso() ?? null,
      endTimezone: this.endTimezone,
      endTimezoneDefinition: this.endTimezoneDefinition,
      allDay: this.allDay,
      recurrence: this.recurrence && JSON.stringify(this.recurrence.toJson()),
      exDates: this.exDates?.map(date => date.toIso()) ?? null,
      reminders: this.reminders && JSON.stringify(this.reminders.map(reminder => reminder.toJson())),
      color: this.color,
      specialData: this.specialData && JSON.stringify(this.specialData.toJson()),
      star: this.star,
      unknownCloudFields: this.unknownCloudFields && JSON.stringify(this.unknownCloudFields),
      ...syncFieldsToJson(this),
    };
  }

  protected inStartZone(time: DateTime, isDay = this.allDay): DateTime {
    return inZone(time, this.startTimezone, this.startTimezoneDefinition, isDay);
  }
}

function isEmptyColumn(value: unknown): boolean {
  return value === null || value === '[]' || String(value).trim() === '';
}

function inZone(
  time: DateTime,
  timezone: string | null,
  definition: string | null,
  isDay: boolean,
): DateTime {
  return isDay ? dateOnlyInZone(time, timezone) : toTimeZone(time, timezone, definition);
}

/** Applies changes to the fields of an item. Another time zone does not keep the definition of the old one. */
export function changedItemFields<Fields extends ItemFields>(item: Fields, changes: Changes<Fields>): Fields {
  const fields = changedFields(item, changes);
  const { startTimezoneDefinition, endTimezoneDefinition }: Changes<ItemFields> = changes;
  const losesStart = startTimezoneDefinition === undefined && fields.startTimezone !== item.startTimezone;
  const losesEnd = endTimezoneDefinition === undefined && fields.endTimezone !== item.endTimezone;
  if (!losesStart && !losesEnd) return fields;
  return {
    ...fields,
    ...(losesStart && { startTimezoneDefinition: null }),
    ...(losesEnd && { endTimezoneDefinition: null }),
  };
}
