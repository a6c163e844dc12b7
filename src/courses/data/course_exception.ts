import { type Changes, changedFields, type FieldsOf } from '../../base/record/record_fields.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { withUnknownFields } from '../../events/cloud/unknown_fields.ts';
import { CourseRecord, type JsonFields, readDay, readNeededDay } from './course_record.ts';
import { readFlexibleBool, readFlexibleInt, readFlexibleText } from './flexible_values.ts';
import { type NamedPeriod, namedPeriodsJson, readNamedPeriods } from './named_periods.ts';

type ExceptionFields = FieldsOf<CourseException>;

/** The kinds of adjustments: 停课, 调课, 覆盖. The last two differ only in what the user meant. */
export type CourseExceptionAction = 'cancel' | 'reschedule' | 'override';

/** The adjustment of one lesson. */
export class CourseException extends CourseRecord {
  readonly timetableUuid: string;
  readonly courseUuid: string;
  readonly meetingUuid: string;
  /** The day on which the rule places the lesson. */
  readonly originalDate: DateTime;
  readonly action: CourseExceptionAction;
  /** The day on which it is held instead. Null: as the rule has it, and the same for the periods. */
  readonly targetDate: DateTime | null;
  readonly targetStartPeriod: number | null;
  readonly targetEndPeriod: number | null;
  /** The ids of these periods, by which they are found again when they get other numbers. */
  readonly namedPeriods: readonly NamedPeriod[];
  /** The room in which it is held instead. Empty: as the rule has it. */
  readonly targetLocation: string;
  readonly reason: string;
  readonly keepReminders: boolean;

  constructor(values: Changes<ExceptionFields> & Pick<ExceptionFields, 'uuid' | 'originalDate'>) {
    super(values);
    this.timetableUuid = values.timetableUuid ?? '';
    this.courseUuid = values.courseUuid ?? '';
    this.meetingUuid = values.meetingUuid ?? '';
    this.originalDate = values.originalDate;
    this.action = values.action ?? 'cancel';
    this.targetDate = values.targetDate ?? null;
    this.targetStartPeriod = values.targetStartPeriod ?? null;
    this.targetEndPeriod = values.targetEndPeriod ?? null;
    this.namedPeriods = values.namedPeriods ?? [];
    this.targetLocation = values.targetLocation ?? '';
    this.reason = values.reason ?? '';
    this.keepReminders = values.keepReminders ?? true;
  }

  copyWith(changes: Changes<ExceptionFields>): CourseException {
    return new CourseException(changedFields<ExceptionFields>(this, changes));
  }

  toJson(): JsonObject {
    const { targetDate, targetStartPeriod, targetEndPeriod } = this;
    const data = {
      schema_version: 1,
      entity_type: 'exception',
      uuid: this.uuid,
      timetable_uuid: this.timetableUuid,
      course_uuid: this.courseUuid,
      meeting_uuid: this.meetingUuid,
      original_date: this.originalDate.formatDateKey(),
      action: this.action,
      ...(targetDate && { target_date: targetDate.formatDateKey() }),
      ...(targetStartPeriod !== null && { target_start_period: targetStartPeriod }),
      ...(targetEndPeriod !== null && { target_end_period: targetEndPeriod }),
      ...namedPeriodsJson(this.namedPeriods),
      target_location: this.targetLocation,
      reason: this.reason,
      keep_reminders: this.keepReminders,
    };
    return withUnknownFields(data, this.unknownFields);
  }

  static fromJson(json: JsonObject): CourseException {
    const { action } = json;
    const stored: JsonFields<ExceptionFields> = {
      uuid: readFlexibleText(json.uuid),
      timetableUuid: readFlexibleText(json.timetable_uuid),
      courseUuid: readFlexibleText(json.course_uuid),
      meetingUuid: readFlexibleText(json.meeting_uuid),
      originalDate: readNeededDay(json.original_date, 'original_date'),
      action: action === 'reschedule' || action === 'override' ? action : 'cancel',
      targetDate: readDay(json.target_date),
      targetStartPeriod: readPeriod(json.target_start_period),
      targetEndPeriod: readPeriod(json.target_end_period),
      namedPeriods: readNamedPeriods(json.named_periods),
      targetLocation: readFlexibleText(json.target_location),
      reason: readFlexibleText(json.reason),
      keepReminders: readFlexibleBool(json.keep_reminders, true),
    };
    return new CourseException(stored);
  }
}

/** Names a lesson wherever it is moved. Two devices that adjust the same one make one record of it. */
export function lessonKeyOf(courseUuid: string, meetingUuid: string, ruleDate: DateTime): string {
  return `${courseUuid}:${meetingUuid}:${ruleDate.formatDateKey()}`;
}

function readPeriod(value: unknown): number | null {
  return value === undefined || value === null ? null : readFlexibleInt(value);
}
