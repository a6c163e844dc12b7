/*
 * Joins the lessons to the rest of the app at its start. One TermLessons is made first and shared,
 * so calendar and reminders draw on the same lessons. They are then added as a source of items and
 * a source of reminders, and a last step watches for saved courses.
 */
import { changeEffectsKey } from '../../app_state/effects.ts';
import type { Services } from '../../app_state/services.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { timeZoneHelperKey } from '../../calendar_core/time/time_zone_helper.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { notificationManagerKey } from '../../reminders/plan/notification_manager.ts';
import { backgroundRingingKey } from '../../reminders/settings/background_ringing.ts';
import type { CourseManager } from '../data/course_manager.ts';
import { lessonDetailsKey } from '../lessons/lesson_details.ts';
import { LessonItemSource } from './lesson_item_source.ts';
import { LessonReminders } from './lesson_reminders.ts';
import { TermLessons, termLessonsKey } from './term_lessons.ts';

/** Brings the lessons into the calendar, and lets them remind. */
export function startLessons(services: Services, courses: CourseManager): void {
  const lessons = new TermLessons(courses, services.get(statutoryDayTableKey), [
    services.get(timeZoneHelperKey).changes,
  ]);
  services.provide(termLessonsKey, lessons);
  // The details are looked up when a lesson is opened, not now, so they may be provided later.
  // Until then opening does nothing.
  const items = new LessonItemSource(courses, lessons, (key, options) =>
    services.find(lessonDetailsKey)?.open(key, options),
  );
  services.get(agendaItemsKey).addSource(items);
  const calendars = services.get(calendarAccountManagerKey);
  services.get(notificationManagerKey).addSource(new LessonReminders({ courses, lessons, calendars }));
  services.get(changeEffectsKey).join({
    queue: async changes => {
      // A group of changes counts once, however many courses it saves. Deletions alone do not
      // count, as they bring no new reminder.
      const isSaved = changes.some(({ kind, operation }) => kind === 'course' && operation !== 'delete');
      if (isSaved) services.get(backgroundRingingKey).reminderSaved();
    },
  });
}
