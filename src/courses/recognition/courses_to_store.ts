/*
 * Merges the chosen courses by `courseMergeKey`, so that each key gives at most one course for the
 * term. In the order of choice, lessons at a time that the key already has are dropped, and the
 * rest start a course or extend the known one.
 */
import type { Course, CourseMeeting } from '../data/course.ts';
import type { Timetable } from '../data/timetable.ts';
import { courseMergeKey } from '../import/merge_course_file.ts';
import type { RecognizedCourse } from './recognition_result.ts';

/**
 * The chosen courses as the term gets them. One that the picture shows in several rooms, or with several remarks, is
 * one course. Those without a lesson of their own are left out.
 */
export function coursesToStore(chosen: readonly RecognizedCourse[], term: Timetable) {
  const courses = new Map<string, Course>();
  let skipped = 0;
  for (const { course } of chosen) {
    const key = courseMergeKey(course);
    const known = courses.get(key);
    const meetings = course.meetings.filter(
      meeting => !known?.meetings.some(other => isAtSameTime(other, meeting)),
    );
    // Counts courses, not lessons. If a second course with the same key repeats Monday 1–2 and
    // adds Wednesday 3–4, Wednesday is added and nothing is counted; with Monday alone it counts
    // as one.
    if (meetings.length === 0) skipped++;
    else if (known) courses.set(key, withLessonsOf(known, course, meetings));
    else courses.set(key, course.copyWith({ timetableUuid: term.uuid }));
  }
  return { courses: [...courses.values()], skipped };
}

function withLessonsOf(known: Course, course: Course, meetings: readonly CourseMeeting[]): Course {
  // The merged course has a single default room, so added lessons must carry their own room or
  // lose it.
  const inTheirRoom = meetings.map(meeting =>
    meeting.copyWith({ location: meeting.location || course.defaultLocation }),
  );
  return known.copyWith({
    defaultLocation: known.defaultLocation || course.defaultLocation,
    notes: known.notes.includes(course.notes)
      ? known.notes
      : [known.notes, course.notes].filter(text => text !== '').join(' · '),
    meetings: [...known.meetings, ...inTheirRoom],
  });
}

function isAtSameTime(a: CourseMeeting, b: CourseMeeting): boolean {
  // The weeks are part of the time: the same periods in odd and in even weeks are two lessons.
  const timeOf = ({ weekday, startPeriod, endPeriod, weekMask }: CourseMeeting) =>
    [weekday, startPeriod, endPeriod, weekMask].join();
  return timeOf(a) === timeOf(b);
}
