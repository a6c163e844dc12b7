import { FormatError } from '../../base/text/format_error.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { Course } from './course.ts';
import { CourseException } from './course_exception.ts';
import { readFlexibleInt } from './flexible_values.ts';
import { Timetable } from './timetable.ts';

export type CourseEntity = Timetable | Course | CourseException;

const courseSchemaVersion = 1;

/** A newer version of the app has written it. */
export class CourseDataVersionException extends Error {
  override readonly name = 'CourseDataVersionException';

  constructor(version: number) {
    super(`课程数据版本 ${version} 高于当前支持版本，请升级Corvel日历`);
  }
}

/** Fails for what cannot be read. */
export function readCourseEntity(json: JsonObject): CourseEntity {
  const version = readFlexibleInt(json.schema_version, courseSchemaVersion);
  if (version > courseSchemaVersion) throw new CourseDataVersionException(version);
  if (version < courseSchemaVersion) throw new FormatError('无效课程数据版本');
  if (json.entity_type === 'timetable') return Timetable.fromJson(json);
  if (json.entity_type === 'course') return Course.fromJson(json);
  if (json.entity_type === 'exception') return CourseException.fromJson(json);
  throw new FormatError('未知课程实体类型');
}

export function termUuidOf(entity: CourseEntity): string {
  return entity instanceof Timetable ? entity.uuid : entity.timetableUuid;
}

/** The record itself, the courses and adjustments of a term, the adjustments of a course. */
export function belongsTo(entity: CourseEntity, owner: CourseEntity): boolean {
  if (owner instanceof Timetable) return termUuidOf(entity) === owner.uuid;
  const courseUuid = entity instanceof CourseException ? entity.courseUuid : null;
  return entity.uuid === owner.uuid || courseUuid === owner.uuid;
}
