/*
 * Turns the lessons of the terms into reminders to be planned. Lessons are gathered for the days
 * ahead and stripped of doubles, then the lead times of term or course become moments within the
 * asked period, each with an id, a text and the begin of its lesson. A reminder planned earlier
 * can be held against the present state, which tells what it says now or that it no longer holds.
 * Nothing is kept between calls: courses, lessons and calendar categories are read afresh. Ids
 * must go on beginning with what occasionOf returns, since planned reminders are recognised by
 * that.
 */
import { isZoneName } from '../../calendar_core/time/zone_database.ts';
import type { PlannedReminder } from '../../platform/reminders.ts';
import type { RemindedItem } from '../../reminders/cloud/reminded_item.ts';
import {
  isOverAtChange,
  occasionId,
  type ReminderContent,
  type ReminderPeriod,
  type ReminderSource,
  type SourceReminder,
} from '../../reminders/plan/reminder_source.ts';
import type { Course } from '../data/course.ts';
import { entityKey } from '../data/course_entity.ts';
import type { CourseManager } from '../data/course_manager.ts';
import { changeTimeOf } from '../data/course_record.ts';
import { nameBeforeImport } from '../data/imported_name.ts';
import { noReminders, type Timetable } from '../data/timetable.ts';
import type { CourseOccurrence } from './course_occurrence.ts';
import { courseCategoryId, lessonIdPrefix } from './lesson_item.ts';
import type { TermLessons } from './term_lessons.ts';

const daysAhead = 400;

interface LessonReminderNeeds {
  readonly courses: CourseManager;
  readonly lessons: TermLessons;
  readonly calendars: { findCalendarCategory(id: string): { readonly isEnabled: boolean } | null };
}

/** The reminders of the lessons of all terms: two children have two. */
export class LessonReminders implements ReminderSource<CourseOccurrence> {
  readonly kind = 'course';

  constructor(private readonly needs: LessonReminderNeeds) {}

  whenLoaded(): Promise<void> {
    return this.needs.courses.whenLoaded();
  }

  things(): readonly CourseOccurrence[] {
    if (this.isSilent) return [];
    const { courses, lessons } = this.needs;
    // When a term was also imported as a new one, each lesson rings once. Two children may have the same lessons.
    const ringingTerms = new Map<string, Timetable>();
    // Terms are gone through in the order of the manager, and the first to have a ringing keeps
    // it. The map holds the term rather than a mere mark, so two equal lessons within one term
    // both stay.
    return courses.timetables.flatMap(term => {
      const today = courses.courseLocalToday(term);
      const name = nameBeforeImport(term.name);
      return lessons.lessonsBetween(term, today, today.addDays(daysAhead)).filter(lesson => {
        const { title, body } = contentOf(lesson, term);
        const minutes = courseReminderMinutes(term, lesson.course);
        // The name before import makes a term and its imported copy equal here, while terms of two
        // children differ by name. Minutes and isReminding belong to it too, so that a copy that
        // is silent does not take the place of one that rings.
        const ringing = [name, title, body, lesson.start.instant, minutes, isReminding(lesson)].join('\n');
        if (!ringingTerms.has(ringing)) ringingTerms.set(ringing, term);
        return ringingTerms.get(ringing) === term;
      });
    });
  }

  remindersOf(lesson: CourseOccurrence, period: ReminderPeriod): readonly SourceReminder[] {
    const term = this.termOf(lesson);
    if (!term) return [];
    const { start, course, adjustment } = lesson;
    const minutes = courseReminderMinutes(term, course);
    // The id ends in the lead in milliseconds, so 10 minutes before gives 600000. The reading is
    // moved by the same lead as the instant: for a lesson at 10:00 it is 9:50 on the clock of the
    // device.
    const reminderAt = (time: number, lead = start.instant - time) => ({
      id: `${this.occasionOf(lesson, term)}${lead}`,
      time,
      reading: isBoundToZone(term) ? null : start.reading - start.instant + time,
      ...this.contentOf(lesson, term),
      isContinuous: false,
      item: remindedItem(lesson, term),
    });
    const chosen = computeCourseTriggerTimes([lesson], minutes, period).map(time => reminderAt(time));
    // The smallest lead belongs to the last reminder before the lesson. With no minutes this is
    // Infinity, which the check of the length below keeps from being used.
    const lead = Math.min(...minutes) * 60_000;
    const changedAt = Math.max(changeTimeOf(course), adjustment ? changeTimeOf(adjustment) : 0);
    const isLate =
      isReminding(lesson) &&
      minutes.length > 0 &&
      start.instant > period.now &&
      isOverAtChange(start.instant - lead, changedAt, period.now);
    // A lesson written down after its last reminder was due rings at its start instead. Saved at
    // 9:00 with 90 minutes before 10:00, the reminder of 8:30 is over, so one is added at 10:00
    // that keeps the lead of 90 minutes in its id.
    return isLate ? [...chosen, { ...reminderAt(start.instant, lead), isLate }] : chosen;
  }

  contentNow({ id, payload }: PlannedReminder): ReminderContent | null {
    const lesson = this.isSilent ? null : this.needs.lessons.findLesson(payload.slice(lessonIdPrefix.length));
    const term = lesson && this.termOf(lesson);
    // The lead at the end of the id is left out of the comparison. A lesson that now starts at
    // another time has another occasion, so its old reminder gets null.
    const isMeant = term && isReminding(lesson) && id.startsWith(this.occasionOf(lesson, term));
    return isMeant ? this.contentOf(lesson, term) : null;
  }

  private get isSilent(): boolean {
    // A category that is not found gives undefined here, which does not silence the lessons.
    return this.needs.calendars.findCalendarCategory(courseCategoryId)?.isEnabled === false;
  }

  private termOf({ course }: CourseOccurrence): Timetable | null {
    return this.needs.courses.timetableById(course.timetableUuid);
  }

  private contentOf(lesson: CourseOccurrence, term: Timetable): ReminderContent {
    return contentOf(this.needs.lessons.calledByTerm(lesson), term);
  }

  private occasionOf({ key, start }: CourseOccurrence, term: Timetable): string {
    // Without a zone the occasion is named by the wall time, so it does not depend on the zone the
    // device is in.
    return occasionId(this.kind, `${lessonIdPrefix}${key}`, isBoundToZone(term) ? start : start.asWall());
  }
}

/** When lessons remind in this time, each so many minutes before it begins. */
export function computeCourseTriggerTimes(
  lessons: readonly CourseOccurrence[],
  minutesBefore: readonly number[],
  { now, until }: ReminderPeriod,
): readonly number[] {
  const times = lessons
    .filter(isReminding)
    .flatMap(({ start }) => minutesBefore.map(minutes => start.instant - minutes * 60_000));
  // The period excludes now and includes until. For a lesson at 10:00 with minutes 10, 30 and 10,
  // asked at 9:30, only 9:50 is left: the double falls away and 9:30 is not after now.
  return [...new Set(times)].filter(time => time > now && time <= until).sort((a, b) => a - b);
}

/** How many minutes before a lesson it reminds: as the term says, where it has one reminder for all courses. */
export function courseReminderMinutes(
  { reminderMinutesBefore }: Timetable,
  { remindersMinutesBefore }: Course,
): readonly number[] {
  // This must be asked before the sign is looked at, or noReminders would be taken for a number of
  // minutes or for the choice of the course. Otherwise a negative number hands over to the course,
  // and 0 means at the start.
  if (reminderMinutesBefore === noReminders) return [];
  return reminderMinutesBefore < 0 ? remindersMinutesBefore : [reminderMinutesBefore];
}

function isReminding({ hasTime, adjustment }: CourseOccurrence): boolean {
  // An adjustment silences a lesson only with an explicit false; one that says nothing about
  // reminders leaves them on.
  return hasTime && adjustment?.keepReminders !== false;
}

/**
 * Whether the lessons of a term belong to a zone. Else they are held when the clock of the device says so, wherever
 * that is.
 */
function isBoundToZone({ timezone }: Timetable): boolean {
  return isZoneName(timezone);
}

function contentOf(
  { key, course, location, start, end }: CourseOccurrence,
  term: Timetable,
): ReminderContent {
  return {
    title: course.name,
    body: [location, course.teacher].filter(text => text.trim() !== '').join(' · '),
    payload: `${lessonIdPrefix}${key}`,
    begin: {
      time: start.instant,
      reading: isBoundToZone(term) ? null : start.reading,
      isAllDay: false,
      length: end.instant - start.instant,
    },
  };
}

function remindedItem({ course }: CourseOccurrence, term: Timetable): RemindedItem {
  return {
    clientId: entityKey(course),
    type: 'course',
    remoteId: '',
    description: course.notes,
    timezone: term.timezone,
    version: '',
  };
}
