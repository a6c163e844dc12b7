import { FormatError } from '../../base/text/format_error.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { unknownFieldsOf } from '../../events/cloud/unknown_fields.ts';
import { Course } from './course.ts';
import { CourseException } from './course_exception.ts';
import { readFlexibleInt } from './flexible_values.ts';
import { Timetable } from './timetable.ts';

export type CourseEntity = Timetable | Course | CourseException;

const courseSchemaVersion = 1;
/** Fields that are written only where a record has them. */
const optionalFields = {
  ...{ target_date: '', target_start_period: 0, target_end_period: 0 },
  ...{ named_periods: [], period_heirs: {} },
};

/** Thrown for a record that a newer version of the app has written. */
export class CourseDataVersionException extends Error {
  override readonly name = 'CourseDataVersionException';

  constructor(version: number) {
    super(`课程数据版本 ${version} 高于当前支持版本，请升级Corvel日历`);
  }
}

/** Reads a record. Fails for what cannot be read. */
export function readCourseEntity(json: JsonObject): CourseEntity {
  const version = readFlexibleInt(json.schema_version, courseSchemaVersion);
  if (version > courseSchemaVersion) throw new CourseDataVersionException(version);
  if (version < courseSchemaVersion) throw new FormatError('无效课程数据版本');
  const entity = readKnownFields(json);
  const unknownFields = unknownFieldsOf(json, { ...optionalFields, ...entity.toJson() });
  return unknownFields ? entity.copyWith({ unknownFields }) : entity;
}

function readKnownFields(json: JsonObject): CourseEntity {
  if (json.entity_type === 'timetable') return Timetable.fromJson(json);
  if (json.entity_type === 'course') return Course.fromJson(json);
  if (json.entity_type === 'exception') return CourseException.fromJson(json);
  throw new FormatError('未知课程实体类型');
}

/** The name of a record in the cloud. */
export function entityKey(entity: CourseEntity): string {
  const type = entity instanceof Timetable ? 'timetable' : entity instanceof Course ? 'course' : 'exception';
  return `${type}:${entity.uuid}`;
}

/** Whether the cloud may have a record yet: it gets a new term with its first course. */
export function isReadyForSync(entity: CourseEntity, entities: readonly CourseEntity[]): boolean {
  if (!(entity instanceof Timetable) || entity.remoteId !== '') return true;
  return entities.some(one => one instanceof Course && one.timetableUuid === entity.uuid);
}

export function termUuidOf(entity: CourseEntity): string {
  return entity instanceof Timetable ? entity.uuid : entity.timetableUuid;
}

/** The ids of what a record belongs to: itself, the term of a course, the term and the course of an adjustment. */
export function ownersOf(entity: CourseEntity): readonly string[] {
  return [entity.uuid, termUuidOf(entity), entity instanceof CourseException ? entity.courseUuid : []].flat();
}
