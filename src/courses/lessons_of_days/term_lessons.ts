import { ServiceKey } from '../../app_state/services.ts';
import { type Listenable, RevisionCounter } from '../../base/change/change_notifier.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import type { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import type { CourseManager } from '../data/course_manager.ts';
import { nameBeside } from '../data/terms_meant.ts';
import type { Timetable } from '../data/timetable.ts';
import { type CourseOccurrence, expandCourseOccurrences, findCourseOccurrence } from './course_occurrence.ts';

const noDaysOff = { statutoryDays: { statutoryDayMark: () => '' as const } };

/** The lessons of the terms, worked out once until something changes. */
export class TermLessons {
  /** Rises when lessons may be others: after a change of courses, of days off, of the device's zone. */
  readonly revision = new RevisionCounter();
  private known = new WeakMap<Timetable, Map<string, readonly CourseOccurrence[]>>();
  private called = new WeakMap<CourseOccurrence, CourseOccurrence>();
  private knownState = '';

  constructor(
    private readonly courses: CourseManager,
    private readonly statutoryDays: Pick<StatutoryDayTable, 'statutoryDayMark' | 'revision'>,
    otherChanges: readonly Listenable[] = [],
  ) {
    for (const change of [courses.revision, statutoryDays.revision, ...otherChanges]) {
      change.listen(() => this.revision.increment());
    }
  }

  /** The lessons of several terms together, each called by its own. */
  lessonsOfTerms(
    terms: readonly Timetable[],
    firstDay: DateTime,
    lastDay: DateTime,
  ): readonly CourseOccurrence[] {
    const lessons = terms.flatMap(term => this.lessonsBetween(term, firstDay, lastDay));
    const byTime = (a: CourseOccurrence, b: CourseOccurrence) =>
      a.date.epochDay - b.date.epochDay || a.start.instant - b.start.instant;
    return (terms.length > 1 ? lessons.toSorted(byTime) : lessons).map(lesson => this.calledByTerm(lesson));
  }

  /**
   * The lesson as it is called on the calendar. While another term runs beside its own, the name of its course tells
   * the term: 语文·妹妹. Two terms that begin or end some days apart do so in all weeks, so that nobody takes 语文 of the
   * last week for another course.
   */
  calledByTerm(lesson: CourseOccurrence): CourseOccurrence {
    this.forgetOld();
    const known = this.called.get(lesson);
    if (known) return known;
    const { course, date } = lesson;
    const term = this.courses.timetableById(course.timetableUuid);
    const days = term ? [date, term.termStart.addDays(Math.floor(term.totalWeeks * 3.5))] : [];
    const others = this.courses.timetables.filter(
      other => other !== term && days.some(day => other.covers(day)) && this.courses.hasCourses(other),
    );
    const name = term ? nameBeside(term, others) : '';
    const called =
      name === '' ? lesson : { ...lesson, course: course.copyWith({ name: `${course.name}·${name}` }) };
    this.called.set(lesson, called);
    return called;
  }

  /** The lessons of a term, both days included. It is the same list until something changes. */
  lessonsBetween(term: Timetable, firstDay: DateTime, lastDay: DateTime): readonly CourseOccurrence[] {
    return this.once(term, `${firstDay.epochDay} ${lastDay.epochDay}`, () =>
      expandCourseOccurrences({ ...this.recordsOf(term), firstDay, lastDay }),
    );
  }

  /**
   * The lessons that are not held because their day is off, as `lessonsBetween` gives the others. Each can be moved to
   * another day.
   */
  lessonsOnDaysOff(term: Timetable, firstDay: DateTime, lastDay: DateTime): readonly CourseOccurrence[] {
    return this.once(term, `off ${firstDay.epochDay} ${lastDay.epochDay}`, () =>
      expandCourseOccurrences({ ...this.recordsOf(term), ...noDaysOff, firstDay, lastDay }).filter(lesson =>
        this.isOff(lesson),
      ),
    );
  }

  /** The lesson with this key. Null when it was cancelled or deleted. */
  findLesson(key: string): CourseOccurrence | null {
    return this.find(key);
  }

  findLessonOnDayOff(key: string): CourseOccurrence | null {
    const lesson = this.find(key, noDaysOff);
    return lesson && this.isOff(lesson) ? lesson : null;
  }

  /** Does what `lessonsBetween` does for a term that may be gone. */
  timetableForDay(firstDay: DateTime, lastDay: DateTime, termUuid: string): readonly CourseOccurrence[] {
    const term = this.courses.timetableById(termUuid);
    return term ? this.lessonsBetween(term, firstDay, lastDay) : [];
  }

  private isOff({ course, ruleDate, adjustment }: CourseOccurrence): boolean {
    return course.skipHolidays && !adjustment && this.statutoryDays.statutoryDayMark(ruleDate) === '休';
  }

  private find(key: string, others = {}): CourseOccurrence | null {
    const course = this.courses.courseById(key.slice(0, key.indexOf(':')));
    const term = course && this.courses.timetableById(course.timetableUuid);
    return term && findCourseOccurrence({ ...this.recordsOf(term), ...others, courses: [course] }, key);
  }

  private once(
    term: Timetable,
    name: string,
    work: () => readonly CourseOccurrence[],
  ): readonly CourseOccurrence[] {
    this.forgetOld();
    const ofTerm = this.known.get(term) ?? new Map<string, readonly CourseOccurrence[]>();
    this.known.set(term, ofTerm);
    const lessons = ofTerm.get(name) ?? work();
    ofTerm.set(name, lessons);
    return lessons;
  }

  /**
   * Forgets lessons that may be others by now. It checks that when asked: the calendar may hear of a change first, and
   * ask at once.
   */
  private forgetOld(): void {
    const revisions = [this.courses.revision.value, this.statutoryDays.revision.value];
    const state = [...revisions, deviceTimeZone().name].join(' ');
    if (state === this.knownState) return;
    this.known = new WeakMap();
    this.called = new WeakMap();
    this.knownState = state;
  }

  private recordsOf(term: Timetable) {
    return {
      term,
      courses: this.courses.coursesOfTimetable(term.uuid),
      adjustments: this.courses.exceptionsOfTimetable(term.uuid),
      statutoryDays: this.statutoryDays,
    };
  }
}

export const termLessonsKey = new ServiceKey<TermLessons>('termLessons');
