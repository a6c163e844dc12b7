import { type Changes, changedFields, type FieldsOf } from '../../base/record/record_fields.ts';
import { FormatError } from '../../base/text/format_error.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readList } from '../../base/text/stored_values.ts';
import { parseClockMinutes } from '../../base/time/clock_time.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import type { ZoneRules } from '../../base/time/zone_rules.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { unknownFieldsOf, withUnknownFields } from '../../events/cloud/unknown_fields.ts';
import { CourseRecord, type JsonFields, readDay, readNeededDay } from './course_record.ts';
import { readFlexibleBool, readFlexibleInt, readFlexibleText } from './flexible_values.ts';

type TimetableFields = Omit<FieldsOf<Timetable>, 'termEnd' | 'firstWeekStart' | 'zone'>;
type PeriodFields = Omit<FieldsOf<PeriodTime>, 'hasTimes'>;

/** Times that a period had before. Lessons that have been keep them. */
export interface FormerTimes {
  /** The first day on which other times counted: 2026-10-12 */
  readonly until: string;
  readonly start: string;
  readonly end: string;
}

/** A value in place of minutes: each course has reminders of its own. */
export const remindersOfCourses = -2;
/** A value in place of minutes: none of the courses reminds. */
export const noReminders = -1;

/** A term (学期) with the periods (节次) of its days. */
export class Timetable extends CourseRecord {
  readonly name: string;
  readonly termStart: DateTime;
  readonly totalWeeks: number;
  /** 1 Monday to 7 Sunday. */
  readonly weekStart: number;
  /** The id of a zone, such as "Asia/Shanghai". Any other text is the zone of the device. */
  readonly timezone: string;
  readonly enabled: boolean;
  readonly showInCalendar: boolean;
  /** How many minutes before each lesson its courses remind, or one of the two values above. */
  readonly reminderMinutesBefore: number;
  readonly periods: readonly PeriodTime[];
  /** Which periods have the lessons of deleted ones now: ids by ids. */
  readonly periodHeirs: Readonly<Record<string, string>>;
  /**
   * The day on which the term was created. On it, the term is still being set up. Null for terms of earlier versions.
   */
  readonly createdOn: DateTime | null;

  constructor(values: Changes<TimetableFields> & Pick<TimetableFields, 'uuid' | 'termStart'>) {
    super(values);
    const { weekStart = 1 } = values;
    this.name = values.name ?? '';
    this.termStart = values.termStart.date;
    this.totalWeeks = Math.min(60, Math.max(1, values.totalWeeks ?? 20));
    this.weekStart = weekStart >= 1 && weekStart <= 7 ? weekStart : 1;
    this.timezone = values.timezone ?? 'Asia/Shanghai';
    this.enabled = values.enabled ?? true;
    this.showInCalendar = values.showInCalendar ?? true;
    this.reminderMinutesBefore = values.reminderMinutesBefore ?? remindersOfCourses;
    this.periods = values.periods ?? defaultPeriods;
    this.periodHeirs = values.periodHeirs ?? {};
    this.createdOn = values.createdOn ?? null;
  }

  /** The last day of the term. */
  get termEnd(): DateTime {
    return this.termStart.addDays(this.totalWeeks * 7 - 1);
  }

  /** The first day of teaching week 1, which may lie before the term. */
  get firstWeekStart(): DateTime {
    return this.termStart.addDays(-((this.termStart.weekday - this.weekStart + 7) % 7));
  }

  get zone(): ZoneRules {
    return findZone(this.timezone) ?? deviceTimeZone();
  }

  covers(day: DateTime): boolean {
    return day.daysSince(this.termStart) >= 0 && this.termEnd.daysSince(day) >= 0;
  }

  /** The teaching week of a day, from 1; before the first week 0 and less. */
  weekNumberOf(day: DateTime): number {
    return Math.floor(day.daysSince(this.firstWeekStart) / 7) + 1;
  }

  copyWith(changes: Changes<TimetableFields>): Timetable {
    return new Timetable(changedFields<TimetableFields>(this, changes));
  }

  toJson(): JsonObject {
    const data = {
      schema_version: 1,
      entity_type: 'timetable',
      uuid: this.uuid,
      name: this.name,
      term_start: this.termStart.formatDateKey(),
      term_end: this.termEnd.formatDateKey(),
      total_weeks: this.totalWeeks,
      week_start: this.weekStart,
      timezone: this.timezone,
      enabled: this.enabled,
      show_in_calendar: this.showInCalendar,
      reminder_minutes_before: this.reminderMinutesBefore,
      periods: this.periods.map(period => period.toJson()),
      ...(Object.keys(this.periodHeirs).length > 0 && { period_heirs: this.periodHeirs }),
      ...(this.createdOn && { created_on: this.createdOn.formatDateKey() }),
    };
    return withUnknownFields(data, this.unknownFields);
  }

  static fromJson(json: JsonObject): Timetable {
    const stored: JsonFields<TimetableFields> = {
      uuid: readFlexibleText(json.uuid),
      name: readFlexibleText(json.name),
      termStart: readNeededDay(json.term_start, 'term_start'),
      totalWeeks: readFlexibleInt(json.total_weeks, 20),
      weekStart: readFlexibleInt(json.week_start, 1),
      timezone: readFlexibleText(json.timezone, 'Asia/Shanghai'),
      enabled: readFlexibleBool(json.enabled, true),
      showInCalendar: readFlexibleBool(json.show_in_calendar, true),
      reminderMinutesBefore: readTermReminder(json.reminder_minutes_before),
      periods: (readList(json.periods) ?? []).filter(isJsonObject).map(PeriodTime.fromJson),
      periodHeirs: readHeirs(json.period_heirs),
      createdOn: readDay(json.created_on),
    };
    return new Timetable(stored);
  }
}

/** A period (节次) of each day of a term. */
export class PeriodTime {
  /** The place of the period in the day, from 1. Lessons refer to it, and follow the period when it changes. */
  readonly index: number;
  /** The id of the period, which never changes. `idsOfPeriods` gives one also where this is empty. */
  readonly id: string;
  /**
   * The number that the period had when it got its id. Another one was given by a version of the app that knows no ids.
   */
  readonly idIndex: number;
  readonly name: string;
  /** When the period begins, such as "08:00". Empty for a period without times. */
  readonly start: string;
  readonly end: string;
  /** The times that the period had before, oldest first. */
  readonly former: readonly FormerTimes[];
  readonly unknownFields: JsonObject | null;

  constructor(values: Changes<PeriodFields>) {
    this.index = values.index ?? 0;
    this.id = values.id ?? '';
    this.idIndex = values.idIndex ?? 0;
    this.name = values.name ?? '';
    this.start = values.start ?? '08:00';
    this.end = values.end ?? '08:45';
    this.former = values.former ?? [];
    this.unknownFields = values.unknownFields ?? null;
  }

  /** Whether the period has times. Without them its lessons stand only in the timetable. */
  get hasTimes(): boolean {
    return parseClockMinutes(this.start) !== null && parseClockMinutes(this.end) !== null;
  }

  timesOn(day: DateTime): Pick<PeriodTime, 'start' | 'end'> {
    if (this.former.length === 0) return this;
    const key = day.formatDateKey();
    return this.former.find(({ until }) => key < until) ?? this;
  }

  copyWith(changes: Changes<PeriodFields>): PeriodTime {
    return new PeriodTime(changedFields<PeriodFields>(this, changes));
  }

  toJson(): JsonObject {
    const { index, name, start, end, id, idIndex, former } = this;
    const data = {
      ...{ index, name, start, end },
      ...(id !== '' && { id, id_index: idIndex }),
      ...(former.length > 0 && { former_times: former }),
    };
    return withUnknownFields(data, this.unknownFields);
  }

  static fromJson(json: JsonObject): PeriodTime {
    const stored: PeriodFields = {
      index: readFlexibleInt(json.index),
      id: readFlexibleText(json.id),
      idIndex: readFlexibleInt(json.id_index),
      name: readFlexibleText(json.name),
      start: readFlexibleText(json.start, '08:00'),
      end: readFlexibleText(json.end, '08:45'),
      former: (readList(json.former_times) ?? []).filter(isJsonObject).map(times => ({
        until: readFlexibleText(times.until),
        start: readFlexibleText(times.start),
        end: readFlexibleText(times.end),
      })),
      unknownFields: unknownFieldsOf(json, { ...new PeriodTime({ id: 'any' }).toJson(), former_times: [] }),
    };
    return new PeriodTime(stored);
  }
}

export function isValidTermReminder(minutes: unknown): minutes is number {
  return Number.isInteger(minutes) && Number(minutes) >= remindersOfCourses && Number(minutes) <= 10_080;
}

function readTermReminder(value: unknown): number {
  if (value === undefined) return remindersOfCourses;
  if (!isValidTermReminder(value)) throw new FormatError('无效的学期提醒设置');
  return value;
}

function readHeirs(value: unknown): Readonly<Record<string, string>> {
  const heirs = Object.entries(isJsonObject(value) ? value : {});
  return Object.fromEntries(heirs.map(([id, heir]) => [id, readFlexibleText(heir)]));
}

/** The periods of a new term. */
export const defaultPeriods: readonly PeriodTime[] = [
  ['08:00', '08:45'],
  ['08:50', '09:35'],
  ['10:00', '10:45'],
  ['10:50', '11:35'],
  ['14:00', '14:45'],
  ['14:50', '15:35'],
  ['16:00', '16:45'],
  ['16:50', '17:35'],
  ['19:00', '19:45'],
  ['19:50', '20:35'],
].map(([start, end], at) => new PeriodTime({ index: at + 1, name: `第${at + 1}节`, start, end }));
