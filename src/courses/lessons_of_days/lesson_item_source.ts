import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { ItemSource, OtherItem } from '../../events/range/item_source.ts';
import type { CourseManager } from '../data/course_manager.ts';
import { type LessonDetails, lessonGoneText } from '../lessons/lesson_details.ts';
import type { CourseOccurrence } from './course_occurrence.ts';
import { courseOccurrenceToAgendaItem, lessonIdPrefix } from './lesson_item.ts';
import type { TermLessons } from './term_lessons.ts';

/** The lessons of all terms, as the calendar shows them. */
export class LessonItemSource implements ItemSource {
  private readonly items = new Map<string, { readonly of: CourseOccurrence; readonly item: CalendarEvent }>();

  constructor(
    private readonly courses: CourseManager,
    private readonly lessons: TermLessons,
    private readonly openLesson: LessonDetails['open'],
  ) {}

  whenLoaded(): Promise<void> {
    return this.courses.whenLoaded();
  }

  itemsBetween(firstDay: DateTime, lastDay: DateTime): readonly CalendarEvent[] {
    return this.courses.timetables
      .filter(term => term.showInCalendar)
      .flatMap(term => {
        // A day of the device may begin or end on another day of the term's zone.
        const first = firstDay.toZone(term.zone).date;
        const last = lastDay.addDays(1).toZone(term.zone).date;
        return this.lessons.lessonsBetween(term, first, last);
      })
      .filter(lesson => lesson.hasTime)
      .map(lesson => this.itemOf(lesson));
  }

  otherItem(id: string): OtherItem | null {
    if (!id.startsWith(lessonIdPrefix)) return null;
    const key = id.slice(lessonIdPrefix.length);
    const lesson = this.lessons.findLesson(key);
    return {
      item: lesson && this.itemOf(lesson),
      goneText: lessonGoneText,
      ...(lesson && { openLabel: '查看课程', open: ({ anchor }) => this.openLesson(key, { anchor }) }),
    };
  }

  /**
   * The item of a lesson. It is the same object until it looks otherwise: a change of one lesson makes new objects of
   * all.
   */
  private itemOf(lesson: CourseOccurrence): CalendarEvent {
    const known = this.items.get(lesson.key);
    if (known?.of === lesson) return known.item;
    const built = courseOccurrenceToAgendaItem(this.lessons.calledByTerm(lesson));
    const item = known && looksLike(known.item, built) ? known.item : built;
    this.items.set(lesson.key, { of: lesson, item });
    return item;
  }
}

function looksLike(a: CalendarEvent, b: CalendarEvent): boolean {
  return a.color === b.color && JSON.stringify(a.toBriefMap()) === JSON.stringify(b.toBriefMap());
}
