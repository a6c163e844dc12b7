/*
 * Holds a course and its weekly rules as records whose fields are readonly, and turns them to and
 * from their stored JSON. Reading goes through the flexible readers, so a field with an odd value
 * need not cost the whole course; the constructors then fill what is missing. Changes go through
 * copyWith, which builds a new record. A course writes and reads its rules as part of its own
 * JSON, so a rule is stored with its course and has no record of its own.
 */
import { type Changes, changedFields, type FieldsOf } from '../../base/record/record_fields.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readList } from '../../base/text/stored_values.ts';
import { unknownFieldsOf, withUnknownFields } from '../../events/cloud/unknown_fields.ts';
import type { Color } from '../../ui_common/look/color.ts';
import { CourseRecord, type JsonFields } from './course_record.ts';
import { readFlexibleBool, readFlexibleInt, readFlexibleText } from './flexible_values.ts';
import { type NamedPeriod, namedPeriodsJson, readNamedPeriods } from './named_periods.ts';

/**
 * colorValue is worked out from colorArgb, so it is left out here: a copy must not carry a second
 * colour that could disagree with the first.
 */
type CourseFields = Omit<FieldsOf<Course>, 'colorValue'>;
type MeetingFields = FieldsOf<CourseMeeting>;

/**
 * This must itself be valid hex digits, since colorValue parses it without a check when it falls
 * back to it.
 */
const defaultColor = 'FF4C8EE8';

/** A course of a term, with the rules of when it is held. */
export class Course extends CourseRecord {
  /**
   * CourseEdit.saveCourse looks up the term by this id and fits the course to its weeks and
   * periods. Where no such term is found, the course is stored as it is.
   */
  readonly timetableUuid: string;
  readonly name: string;
  readonly teacher: string;
  /** The room of meetings that name none. */
  readonly defaultLocation: string;
  /** The colour as "FF4C8EE8": opacity, red, green, blue. */
  readonly colorArgb: string;
  readonly remindersMinutesBefore: readonly number[];
  readonly notes: string;
  /** Whether the course has lessons at all. */
  readonly enabled: boolean;
  readonly skipHolidays: boolean;
  readonly meetings: readonly CourseMeeting[];

  /**
   * The defaults stand in for null and undefined alone: an empty text, false or an empty list of
   * reminders is kept as given.
   */
  constructor(values: Changes<CourseFields> & Pick<CourseFields, 'uuid'>) {
    super(values);
    this.timetableUuid = values.timetableUuid ?? '';
    this.name = values.name ?? '';
    this.teacher = values.teacher ?? '';
    this.defaultLocation = values.defaultLocation ?? '';
    this.colorArgb = values.colorArgb ?? defaultColor;
    this.remindersMinutesBefore = values.remindersMinutesBefore ?? [15];
    this.notes = values.notes ?? '';
    this.enabled = values.enabled ?? true;
    this.skipHolidays = values.skipHolidays ?? true;
    this.meetings = values.meetings ?? [];
  }

  /**
   * The digits are tested as a whole because parseInt would accept a valid beginning, such as "12"
   * of "12xy". "#FF4C8EE8" loses its "#" and gives 0xFF4C8EE8; an empty text or "blue" fails the
   * test and gives the default colour.
   */
  get colorValue(): Color {
    const digits = this.colorArgb.replaceAll('#', '');
    return Number.parseInt(/^[\da-f]{1,8}$/i.test(digits) ? digits : defaultColor, 16);
  }

  copyWith(changes: Changes<CourseFields>): Course {
    return new Course(changedFields<CourseFields>(this, changes));
  }

  /**
   * The sync state is not part of this: courseToRow writes it to columns. CourseEdit.takeBack
   * compares records by this JSON, so a course that was merely synced since still counts as
   * unchanged.
   */
  toJson(): JsonObject {
    const data = {
      schema_version: 1,
      entity_type: 'course',
      uuid: this.uuid,
      timetable_uuid: this.timetableUuid,
      name: this.name,
      teacher: this.teacher,
      default_location: this.defaultLocation,
      color_argb: this.colorArgb,
      reminders_minutes_before: this.remindersMinutesBefore,
      notes: this.notes,
      enabled: this.enabled,
      skip_holidays: this.skipHolidays,
      meetings: this.meetings.map(meeting => meeting.toJson()),
    };
    return withUnknownFields(data, this.unknownFields);
  }

  static fromJson(json: JsonObject): Course {
    // The reminders are read through an arrow function because map also passes the index, which
    // readFlexibleInt would take for its fallback value. A missing list becomes an empty one here,
    // so the constructor's 15 minutes do not apply to stored courses. Entries of meetings that are
    // no JSON objects are dropped.
    const stored: JsonFields<CourseFields> = {
      uuid: readFlexibleText(json.uuid),
      timetableUuid: readFlexibleText(json.timetable_uuid),
      name: readFlexibleText(json.name),
      teacher: readFlexibleText(json.teacher),
      defaultLocation: readFlexibleText(json.default_location),
      colorArgb: readFlexibleText(json.color_argb, defaultColor),
      remindersMinutesBefore: (readList(json.reminders_minutes_before) ?? []).map(value =>
        readFlexibleInt(value),
      ),
      notes: readFlexibleText(json.notes),
      enabled: readFlexibleBool(json.enabled, true),
      skipHolidays: readFlexibleBool(json.skip_holidays),
      meetings: (readList(json.meetings) ?? []).filter(isJsonObject).map(CourseMeeting.fromJson),
    };
    return new Course(stored);
  }
}

/** One weekly rule of a course. */
export class CourseMeeting {
  /** An id that is unique in its course. */
  readonly uuid: string;
  /** 1 Monday to 7 Sunday. */
  readonly weekday: number;
  /**
   * Counted in the numbers that the term's periods have now; an entry of namedPeriods with the
   * same index gives the id behind the number.
   */
  readonly startPeriod: number;
  /** The last period, which still belongs to the lesson. */
  readonly endPeriod: number;
  /** The ids of these periods, by which they are found again when they get other numbers. */
  readonly namedPeriods: readonly NamedPeriod[];
  /** A character for each week of the term: "1" when there is a lesson. */
  readonly weekMask: string;
  /** The room. Empty: that of the course. */
  readonly location: string;
  readonly unknownFields: JsonObject | null;

  constructor(values: Changes<MeetingFields>) {
    this.uuid = values.uuid ?? '';
    this.weekday = values.weekday ?? 1;
    this.startPeriod = values.startPeriod ?? 1;
    this.endPeriod = values.endPeriod ?? 1;
    this.namedPeriods = values.namedPeriods ?? [];
    // Week n is read at place n - 1, so in "0110" weeks 2 and 3 have a lesson. An empty mask has
    // none.
    this.weekMask = values.weekMask ?? '';
    this.location = values.location ?? '';
    this.unknownFields = values.unknownFields ?? null;
  }

  /**
   * The copy is a new object even if nothing differs. Code that compares rules by identity, as
   * findLesson does, must take both from the same course.
   */
  copyWith(changes: Changes<MeetingFields>): CourseMeeting {
    return new CourseMeeting(changedFields<MeetingFields>(this, changes));
  }

  toJson(): JsonObject {
    const data = {
      uuid: this.uuid,
      weekday: this.weekday,
      start_period: this.startPeriod,
      end_period: this.endPeriod,
      week_mask: this.weekMask,
      location: this.location,
      ...namedPeriodsJson(this.namedPeriods),
    };
    return withUnknownFields(data, this.unknownFields);
  }

  static fromJson(json: JsonObject): CourseMeeting {
    // The keys of an empty rule's toJson tell which fields are known, so a field added there is
    // recognised here too. named_periods is listed as well, so that it counts as known whatever an
    // empty list of periods writes.
    const stored: MeetingFields = {
      uuid: readFlexibleText(json.uuid),
      weekday: readFlexibleInt(json.weekday, 1),
      startPeriod: readFlexibleInt(json.start_period, 1),
      endPeriod: readFlexibleInt(json.end_period, 1),
      namedPeriods: readNamedPeriods(json.named_periods),
      weekMask: readFlexibleText(json.week_mask),
      location: readFlexibleText(json.location),
      unknownFields: unknownFieldsOf(json, { named_periods: [], ...new CourseMeeting({}).toJson() }),
    };
    return new CourseMeeting(stored);
  }
}
