/*
 * Connects the store of terms, courses and adjustments to the general sync queue. Reads ask the
 * course manager anew at each call, and writes go through its change method, so a batch is one
 * edit.
 */
import { entryKey } from '../../cloud/queue/sync_queue_entry.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import { courseFromRow, courseToRow } from './course_database.ts';
import { type CourseEntity, ownersOf, readCourseEntity, termUuidOf } from './course_entity.ts';
import { CourseException } from './course_exception.ts';
import type { CourseManager } from './course_manager.ts';

/** How terms, courses and adjustments are sent to the cloud. */
export function syncedCourses(courses: CourseManager): SyncedKind<CourseEntity> {
  return {
    entityType: 'course',
    priority: 38,
    get isLoaded() {
      return courses.isLoaded;
    },
    records: () => courses.all,
    find: uuid => courses.all.find(entity => entity.uuid === uuid) ?? null,
    idOf: ({ uuid }) => uuid,
    remoteIdOf: ({ remoteId }) => remoteId.trim(),
    isUnsent: entity => !entity.isSync && courses.isReadyForSync(entity),
    // An adjustment goes by the name of its course, and by an empty title when that course is
    // gone.
    titleOf: entity =>
      (entity instanceof CourseException ? courses.courseById(entity.courseUuid) : entity)?.name ?? '',
    placeOf: entity => {
      const term = courses.timetableById(termUuidOf(entity));
      // A term is not given itself as its place.
      return term && term.uuid !== entity.uuid ? [term.name] : [];
    },
    toPayload: entity => entity.toJson(),
    fromPayload: readCourseEntity,
    toRow: courseToRow,
    fromRow: courseFromRow,
    // The record's own uuid is dropped, so that no entry names itself as an owner.
    ownersOf: entity =>
      ownersOf(entity)
        .filter(uuid => uuid !== entity.uuid)
        .map(uuid => entryKey('course', uuid)),
    deletionPayload: entity => entity.toJson(),
    /** The user does not want the term to be sent, and without it the cloud does not take what belongs to it. */
    isWaitingForParent(entity) {
      const term = courses.timetableById(termUuidOf(entity));
      return term !== null && term.uuid !== entity.uuid && term.isSync && term.remoteId === '';
    },
    // The remote id is stored in any case, but the record counts as synced only while it is still
    // the very object that was sent. One replaced in the meantime keeps its own marks, so the
    // newer change is not taken for sent.
    acknowledge: (sent, { remoteId, updatedAtMs }) =>
      courses.change(edit =>
        edit.acknowledge(sent.uuid, entity =>
          entity.copyWith({
            remoteId,
            ...(entity === sent && { isSync: true, syncError: '', updatedAtMs }),
          }),
        ),
      ),
    takeOff: goes =>
      courses.change(edit => {
        // The filter builds a list of its own before the first record is taken off, so the loop
        // does not depend on how the edit changes its records.
        for (const entity of edit.all.filter(goes)) edit.take(entity.uuid, null);
      }),
    takeIn: own =>
      courses.change(edit => {
        for (const entity of own) edit.take(entity.uuid, entity);
      }),
  };
}
