import { isJsonObject } from '../../base/text/json_object.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import type { CloudKind, PulledEdit, PulledRow } from '../../cloud/cloud_kind.ts';
import { mergeFields } from '../../cloud/pull/apply_rows.ts';
import { previousOf } from '../../cloud/queue/cloud_waiting.ts';
import type { SyncQueueManager } from '../../cloud/queue/sync_queue_manager.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import { followLesson } from '../data/continued_rules.ts';
import { Course } from '../data/course.ts';
import type { CourseEdit } from '../data/course_edit.ts';
import { type CourseEntity, entityKey, readCourseEntity } from '../data/course_entity.ts';
import { CourseException } from '../data/course_exception.ts';
import type { CourseManager } from '../data/course_manager.ts';
import { Timetable } from '../data/timetable.ts';
import { mergeMeetings } from './merge_meetings.ts';
import { mergePeriods } from './merge_periods.ts';

/**
 * How terms, courses and adjustments come from the cloud and go there. What comes before its term is stored, and shown
 * once that is here.
 */
export function cloudCourses(
  courses: CourseManager,
  synced: SyncedKind<CourseEntity>,
  queue: Pick<SyncQueueManager, 'waitingDeletion'>,
): CloudKind<CourseEntity> {
  const kind: CloudKind<CourseEntity> = {
    entityType: 'course',
    label: '课程',
    toPushItem: entity => ({ ...namesOf(entityKey(entity)), data: entity.toJson() }),
    toDeletion: (uuid, entity) => ({ ...namesOf(entity ? entityKey(entity) : `course:${uuid}`), data: null }),
    withRemoteId: (entity, remoteId) => entity.copyWith({ remoteId }),
    // The time of the service, a clock for all devices: of two adjustments of a lesson the later one holds.
    withAnswer: (entity, answer) =>
      entity.copyWith({ updatedAtMs: parseInteger(answer.last_server_time) || undefined }),
    fromRow: fromCloudRow,
    change: work =>
      courses.change(edit => {
        const deleted = new Map<string, CourseEntity | null>();
        work(pulledCourses(edit, deleted));
        for (const [uuid, entity] of deleted) if (!edit.find(uuid)) leaveUnseen(edit, uuid, entity);
        bringTermsBack(edit, uuid => previousOf(synced, queue.waitingDeletion('course', uuid) ?? undefined));
        edit.findPeriodsAgain();
      }),
    merge({ mine, theirs, previous }) {
      if (!theirs) return null;
      const marks = { remoteId: theirs.remoteId, updatedAtMs: mine.updatedAtMs };
      // An adjustment is taken as a whole: half of each would move the lesson to a day that nobody has chosen.
      if (
        mine instanceof CourseException &&
        theirs instanceof CourseException &&
        previous instanceof CourseException
      ) {
        const adjustment = contentOf(mine) === contentOf(previous) ? theirs : mine;
        const { meetingUuid, originalDate } = placeOf(mine) === placeOf(previous) ? theirs : mine;
        return adjustment.copyWith({ ...marks, meetingUuid, originalDate });
      }
      const merged = mergeFields(kind, synced, { mine, theirs, previous });
      return merged.copyWith({ ...mergeLists(mine, theirs, previous), ...marks });
    },
  };
  return kind;
}

/** The rules of a course, or the periods of a term. What was changed on one side holds, each for itself. */
function mergeLists(mine: CourseEntity, theirs: CourseEntity, previous: CourseEntity | null) {
  if (mine instanceof Course && theirs instanceof Course && previous instanceof Course) {
    const [own, others, former] = [mine.meetings, theirs.meetings, previous.meetings];
    return { meetings: mergeMeetings({ mine: own, theirs: others, previous: former }) };
  }
  const areTerms = mine instanceof Timetable && theirs instanceof Timetable && previous instanceof Timetable;
  return areTerms ? mergePeriods({ mine, theirs, previous }) : {};
}

/**
 * Deletes what belonged to a deleted term or course. But courses have deletions of their own: one that is left was
 * unknown to whoever deleted its term, and keeps it.
 */
function leaveUnseen(edit: CourseEdit, uuid: string, entity: CourseEntity | null): void {
  const isLeft = edit.all.some(one => one instanceof Course && one.timetableUuid === uuid);
  if (!isLeft) edit.delete(uuid);
  else if (entity instanceof Timetable) edit.bringBack(entity);
}

/** Brings back terms to which somebody has added a course before hearing that they were deleted here. */
function bringTermsBack(edit: CourseEdit, findDeleted: (uuid: string) => object | null): void {
  for (const course of edit.all) {
    if (!(course instanceof Course) || edit.findTimetable(course.timetableUuid)) continue;
    const term = findDeleted(course.timetableUuid);
    if (term instanceof Timetable) edit.bringBack(term);
  }
}

function namesOf(key: string) {
  return { clientId: key, userData: key };
}

function fromCloudRow({ id, data, updateTime }: PulledRow, present: CourseEntity | null): CourseEntity {
  if (!isJsonObject(data) || !data.uuid) throw new Error(`课程 remoteId=${id} 的数据为空或格式无效`);
  const marks = { remoteId: id, isSync: true, updatedAtMs: updateTime };
  return readCourseEntity(data).copyWith({ ...marks, uuid: present?.uuid });
}

/**
 * What a pull changes here. `deleted` gets what the rows say of terms, courses and adjustments that are gone, as they
 * were here.
 */
function pulledCourses(
  edit: CourseEdit,
  deleted: Map<string, CourseEntity | null>,
): PulledEdit<CourseEntity> {
  return {
    find(row) {
      const stored = edit.all.find(({ remoteId }) => remoteId === row.id);
      // A record that is deleted there may have been made anew here.
      if (stored || row.isDeleted) return stored ?? null;
      const own = edit.find(uuidOf(row));
      return own?.remoteId === '' ? own : null;
    },
    put(entity, present, isUnsent) {
      edit.take(entity.uuid, entity.copyWith({ isSync: !isUnsent }));
      if (entity instanceof Course && present instanceof Course) takeAlong(edit, present, entity);
      if (entity instanceof CourseException && !present) findLesson(edit, entity);
      if (!isUnsent && entity instanceof Timetable && entity.enabled) keepOneEnabled(edit, entity);
    },
    remove(row, present) {
      if (present) edit.take(present.uuid, null);
      deleted.set(present?.uuid ?? uuidOf(row), present);
    },
  };
}

/**
 * Lets adjustments that were made here follow their lessons to other days. Nobody else does, since the cloud has not
 * heard of them yet.
 */
function takeAlong(edit: CourseEdit, before: Course, course: Course): void {
  const term = edit.findTimetable(course.timetableUuid);
  if (!term) return;
  for (const adjustment of edit.exceptionsOf(course)) {
    const moved = followLesson(term, before, course, adjustment);
    if (adjustment.remoteId === '' && moved !== adjustment) edit.take(moved.uuid, moved);
  }
}

/**
 * Leads a new adjustment from the cloud to its lesson: whoever has made it does not know yet on which day the course
 * has that lesson here.
 */
function findLesson(edit: CourseEdit, adjustment: CourseException): void {
  const course = edit.findCourse(adjustment.courseUuid);
  const term = edit.findTimetable(adjustment.timetableUuid);
  if (!course || course.isSync || !term) return;
  const { weekday } = adjustment.originalDate;
  const meetings = course.meetings.map(rule =>
    rule.uuid === adjustment.meetingUuid ? rule.copyWith({ weekday }) : rule,
  );
  const moved = followLesson(term, { meetings }, course, adjustment);
  if (moved !== adjustment) edit.saveException(moved);
}

function uuidOf({ clientId, userData }: PulledRow): string {
  const key = userData || clientId;
  return key.slice(key.indexOf(':') + 1);
}

/** Switches all other terms off. Other versions of the app show the one that was enabled last. */
function keepOneEnabled(edit: CourseEdit, { uuid }: Timetable): void {
  for (const term of edit.all) {
    const isOther = term instanceof Timetable && term.uuid !== uuid && term.enabled;
    if (isOther) edit.take(term.uuid, term.copyWith({ enabled: false }));
  }
}

/** The lesson of an adjustment, by its rule and the day on which that places it. */
function placeOf({ meetingUuid, originalDate }: CourseException): string {
  return `${meetingUuid} ${originalDate.formatDateKey()}`;
}

/** What an adjustment says. Another number of its period is no change, nor is another day of its rule. */
function contentOf(adjustment: CourseException): string {
  const { targetStartPeriod, targetEndPeriod, namedPeriods } = adjustment;
  const periods = [targetStartPeriod, targetEndPeriod].map(
    number => namedPeriods.find(({ index }) => index === number)?.id ?? number,
  );
  const numbers = { target_start_period: null, target_end_period: null, named_periods: null };
  const place = { meeting_uuid: null, original_date: null };
  return JSON.stringify([periods, { ...adjustment.toJson(), ...numbers, ...place }]);
}
