import type { Course, CourseMeeting } from '../data/course.ts';
import type { CourseEntity } from '../data/course_entity.ts';
import type { CourseException } from '../data/course_exception.ts';
import { importedName } from '../data/imported_name.ts';
import type { Timetable } from '../data/timetable.ts';
import { adaptWeekMask } from '../data/week_mask.ts';
import type { ImportedTimetable } from '../files/imported_timetable.ts';
import type { TermRecords } from '../files/timetable_export.ts';
import { allNew, type FindPlaces, whereAlike } from './find_places.ts';

/** What a file brings into a term. */
export interface CourseImport {
  readonly term: Timetable;
  /** The records that are new or changed, to be stored together. */
  readonly entities: readonly CourseEntity[];
  /** How many courses are new. The others of the file were there already. */
  readonly created: number;
  /** How many adjustments are new. The others were there already, too. */
  readonly exceptionsImported: number;
}

/** Makes a term of its own, with another name than the others. */
export function createTermFromCourseFile(
  file: ImportedTimetable,
  others: readonly Timetable[],
): CourseImport {
  const name = freeName(file.timetable.name.trim(), others);
  const term = file.timetable.copyWith({ uuid: crypto.randomUUID(), name });
  const imported = importInto({ term, courses: [], exceptions: [] }, file, allNew);
  return { ...imported, entities: [term, ...imported.entities] };
}

/** Brings a file into a term that may have some of it already, or all of it when the file was made of this term. */
export function mergeCourseFileIntoTerm(file: ImportedTimetable, present: TermRecords): CourseImport {
  return importInto(present, file, whereAlike);
}

function importInto(
  { term, courses, exceptions }: TermRecords,
  file: ImportedTimetable,
  findPlaces: FindPlaces,
): CourseImport {
  const merged = new Map(courses.map(course => [course.uuid, course]));
  const places = findPlaces(file.courses, courses, [courseMergeKey]);
  const meetingPlaces = new Map<string, ReadonlyMap<string, string>>();
  for (const course of file.courses) {
    const uuid = places.get(course.uuid) ?? course.uuid;
    const { meetings: present = [], unknownFields } = merged.get(uuid) ?? {};
    const ofCourse = findPlaces(course.meetings, present, [timeAndRoomOf, timeOf]);
    meetingPlaces.set(course.uuid, ofCourse);
    const meetings = mergeMeetings(present, course.meetings, ofCourse, term.totalWeeks);
    merged.set(uuid, course.copyWith({ uuid, timetableUuid: term.uuid, meetings, unknownFields }));
  }

  const movedExceptions = file.exceptions.flatMap(exception => {
    const courseUuid = places.get(exception.courseUuid);
    const meetingUuid = meetingPlaces.get(exception.courseUuid)?.get(exception.meetingUuid);
    if (courseUuid === undefined || meetingUuid === undefined) return [];
    return exception.copyWith({ timetableUuid: term.uuid, courseUuid, meetingUuid });
  });
  const newOnes = newExceptions(movedExceptions, exceptions);
  const contents = new Map(courses.map(course => [course.uuid, contentOf(course)]));
  const changed = [...merged.values()].filter(course => contentOf(course) !== contents.get(course.uuid));
  return {
    term,
    entities: [...changed, ...newOnes],
    created: merged.size - courses.length,
    exceptionsImported: newOnes.length,
  };
}

function mergeMeetings(
  present: readonly CourseMeeting[],
  meetings: readonly CourseMeeting[],
  places: ReadonlyMap<string, string>,
  totalWeeks: number,
): readonly CourseMeeting[] {
  const merged = new Map(present.map(meeting => [meeting.uuid, meeting]));
  for (const meeting of meetings) {
    const uuid = places.get(meeting.uuid) ?? meeting.uuid;
    const { location } = meeting;
    const weekMask = adaptWeekMask(meeting.weekMask, totalWeeks);
    const before = merged.get(uuid);
    merged.set(
      uuid,
      before
        ? before.copyWith({
            location,
            weekMask: eitherMask(adaptWeekMask(before.weekMask, totalWeeks), weekMask),
          })
        : meeting.copyWith({ uuid, weekMask }),
    );
  }
  return [...merged.values()];
}

function eitherMask(mask: string, other: string): string {
  return [...mask].map((held, week) => (held === '1' || other[week] === '1' ? '1' : '0')).join('');
}

/**
 * The adjustments that are not there yet. Of several for one lesson the last one holds, and takes the place of another
 * one that is there.
 */
function newExceptions(
  exceptions: readonly CourseException[],
  present: readonly CourseException[],
): readonly CourseException[] {
  const byLesson = (all: readonly CourseException[]) => new Map(all.map(one => [lessonOf(one), one]));
  const known = byLesson(present);
  return [...byLesson(exceptions)].flatMap(([lesson, exception]) => {
    const before = known.get(lesson);
    if (before?.action === exception.action) return [];
    return exception.copyWith({
      uuid: before?.uuid ?? crypto.randomUUID(),
      unknownFields: before?.unknownFields,
    });
  });
}

function lessonOf({ courseUuid, meetingUuid, originalDate }: CourseException): string {
  return [courseUuid, meetingUuid, originalDate.formatDateKey()].join(' ');
}

/** What two records of the same course have in common, whoever entered them. */
export function courseMergeKey({ name, teacher }: Course): string {
  return `${plain(name)}\0${plain(teacher)}`;
}

function timeOf({ weekday, startPeriod, endPeriod }: CourseMeeting): string {
  return [weekday, startPeriod, endPeriod].join();
}

function timeAndRoomOf(meeting: CourseMeeting): string {
  return `${timeOf(meeting)} ${meeting.location}`;
}

function contentOf(course: Course): string {
  return JSON.stringify(course.toJson());
}

function plain(text: string): string {
  return text.trim().toLowerCase();
}

function freeName(name: string, terms: readonly Timetable[]): string {
  const taken = new Set(terms.map(term => plain(term.name)));
  let free = name;
  for (let number = 1; taken.has(plain(free)); number++) free = importedName(name, number);
  return free;
}
