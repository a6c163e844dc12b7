import { isJsonObject } from '../../base/text/json_object.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import type { CloudKind, PulledEdit, PulledRow } from '../../cloud/cloud_kind.ts';
import { mergeFields } from '../../cloud/pull/apply_rows.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import { Course } from '../data/course.ts';
import type { CourseEdit } from '../data/course_edit.ts';
import { type CourseEntity, entityKey, readCourseEntity } from '../data/course_entity.ts';
import { CourseException } from '../data/course_exception.ts';
import type { CourseManager } from '../data/course_manager.ts';
import { Timetable } from '../data/timetable.ts';
import { mergeMeetings } from './merge_meetings.ts';

/** Terms, courses and adjustments. What comes before its term is stored, and shown once that is here. */
export function cloudCourses(
  courses: CourseManager,
  synced: SyncedKind<CourseEntity>,
): CloudKind<CourseEntity> {
  const kind: CloudKind<CourseEntity> = {
    entityType: 'course',
    label: '课程',
    toPushItem: entity => ({ ...namesOf(entityKey(entity)), data: entity.toJson() }),
    toDeletion: (uuid, entity) => ({ ...namesOf(entity ? entityKey(entity) : `course:${uuid}`), data: null }),
    withRemoteId: (entity, remoteId) => entity.copyWith({ remoteId }),
    // Of two adjustments of a lesson the later one holds: by the same clock on all devices.
    withAnswer: (entity, answer) =>
      entity.copyWith({ updatedAtMs: parseInteger(answer.last_server_time) || undefined }),
    fromRow: fromCloudRow,
    change: work =>
      courses.change(edit => {
        const deleted: string[] = [];
        work(pulledCourses(edit, deleted));
        // Who has deleted a term or a course may not have known all that belonged to it.
        for (const uuid of deleted) if (!edit.find(uuid)) edit.delete(uuid);
      }),
    merge({ mine, theirs, previous }) {
      if (!theirs) return null;
      // Of two days for one lesson, a mixture would be a third one.
      const isWhole = mine instanceof CourseException && previous && !hasSameContent(mine, previous);
      const merged = mergeFields(kind, synced, { mine, theirs, previous: isWhole ? null : previous });
      const meetings =
        mine instanceof Course && theirs instanceof Course && previous instanceof Course
          ? { meetings: mergeMeetings(mine.meetings, theirs.meetings, previous.meetings) }
          : {};
      return merged.copyWith({ ...meetings, remoteId: theirs.remoteId, updatedAtMs: mine.updatedAtMs });
    },
  };
  return kind;
}

function namesOf(key: string) {
  return { clientId: key, userData: key };
}

function fromCloudRow({ id, data, updateTime }: PulledRow, present: CourseEntity | null): CourseEntity {
  if (!isJsonObject(data) || !data.uuid) throw new Error(`课程 remoteId=${id} 的数据为空或格式无效`);
  const marks = { remoteId: id, isSync: true, updatedAtMs: updateTime };
  return readCourseEntity(data).copyWith({ ...marks, uuid: present?.uuid });
}

/** `deleted` gets what the rows say of terms, courses and adjustments that are gone. */
function pulledCourses(edit: CourseEdit, deleted: string[]): PulledEdit<CourseEntity> {
  return {
    find(row) {
      const stored = edit.all.find(({ remoteId }) => remoteId === row.id);
      // What is deleted there may have been made anew since.
      if (stored || row.isDeleted) return stored ?? null;
      const own = edit.find(uuidOf(row));
      return own?.remoteId === '' ? own : null;
    },
    put(entity, _, isUnsent) {
      edit.take(entity.uuid, entity.copyWith({ isSync: !isUnsent }));
      if (!isUnsent && entity instanceof Timetable && entity.enabled) keepOneEnabled(edit, entity);
    },
    remove(row, present) {
      if (present) edit.take(present.uuid, null);
      deleted.push(present?.uuid ?? uuidOf(row));
    },
  };
}

function uuidOf({ clientId, userData }: PulledRow): string {
  const key = userData || clientId;
  return key.slice(key.indexOf(':') + 1);
}

/** Other versions of the app show the one that was enabled last. */
function keepOneEnabled(edit: CourseEdit, { uuid }: Timetable): void {
  for (const term of edit.all) {
    const isOther = term instanceof Timetable && term.uuid !== uuid && term.enabled;
    if (isOther) edit.take(term.uuid, term.copyWith({ enabled: false }));
  }
}

function hasSameContent(entity: CourseEntity, other: CourseEntity): boolean {
  return JSON.stringify(entity.toJson()) === JSON.stringify(other.toJson());
}
