/*
 * Checks the lessons of random terms against a second, deliberately simple count. For each seed a
 * term with its courses and adjustments is saved, and the count is compared with the timetable,
 * the calendar, the next lesson and the planned reminders. The count shares no code with
 * TermLessons, so a mistake there does not repeat itself here. Times are turned into text to the
 * minute before comparing, which keeps zones and kinds of objects out of it. One device and its
 * services serve all seeds, so the old terms are deleted before the next is saved.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { builtInWorkStateSnapshot } from '../../calendar_core/days/built_in_work_state.ts';
import { compactDateKey } from '../../calendar_core/days/calendar_dates.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { ringingsOf } from '../../platform/planned_days.ts';
import { notificationManagerKey } from '../../reminders/plan/notification_manager.ts';
import { courseManagerKey } from '../data/course_manager.ts';
import { type RandomTerm, randomTerm } from '../data/fixtures/random_term.ts';
import { nextLesson } from '../lessons/next_lesson.ts';
import { termLessonsKey } from './term_lessons.ts';

/** A lesson with its times by the clocks of the term. */
interface CountedLesson {
  readonly title: string;
  readonly date: DateTime;
  readonly period: number;
  /**
   * Start and end are null together, when the lesson has no usable hours. Such a lesson belongs in
   * the timetable but neither in the calendar nor among the reminders.
   */
  readonly start: DateTime | null;
  readonly end: DateTime | null;
  readonly reminders: readonly DateTime[];
}

/** Counts the lessons day by day, as one would on paper. */
function countLessons({ term, courses, adjustments }: RandomTerm): readonly CountedLesson[] {
  const lessons: CountedLesson[] = [];
  let week = 1;
  for (let day = term.termStart; !day.isAfter(term.termEnd); day = day.addDays(1)) {
    // A new week begins on the term's first weekday, not every seven days from its start. With
    // weeks from Monday and a start on Thursday, week 1 has four days. The start itself is left
    // out, or a term starting on Monday would begin with week 2.
    if (day !== term.termStart && day.weekday === term.weekStart) week++;
    if (week > term.totalWeeks) break;
    const isDayOff = builtInWorkStateSnapshot.days.get(compactDateKey(day)) === '休';
    for (const course of courses) {
      for (const meeting of course.meetings) {
        // Weeks count from 1 and the mask from 0. Weekday and week are judged by the day of the
        // rule, even where the lesson is moved elsewhere.
        if (!course.enabled || meeting.weekday !== day.weekday || meeting.weekMask[week - 1] !== '1')
          continue;
        // Where several adjustments name the same lesson, the last in the list holds.
        const change = adjustments.findLast(
          ({ courseUuid, meetingUuid, originalDate }) =>
            courseUuid === course.uuid && meetingUuid === meeting.uuid && originalDate.isSameDay(day),
        );
        // A day off removes a lesson only when nothing was decided about it: any adjustment other
        // than a cancellation keeps it.
        if (change?.action === 'cancel' || (!change && isDayOff && course.skipHolidays)) continue;
        const date = change?.targetDate ?? day;
        const period = change?.targetStartPeriod ?? meeting.startPeriod;
        const endPeriod = change?.targetEndPeriod ?? meeting.endPeriod;
        // A period that the term does not have gives an empty text and so null. The hour is set on
        // the date the lesson is moved to.
        const timeOf = (text = '') => {
          const [hour = 0, minute = 0] = text.split(':').map(Number);
          return text === '' ? null : date.with({ hour, minute });
        };
        const [start, end] = [
          timeOf(term.periods[period - 1]?.start),
          timeOf(term.periods[endPeriod - 1]?.end),
        ];
        // Hours that end before or when they begin count as none, and both ends are dropped.
        const isTimed = start !== null && end !== null && start.isBefore(end);
        const own = term.reminderMinutesBefore;
        const minutes = own < 0 ? course.remindersMinutesBefore : [own];
        lessons.push({
          ...{ title: course.name, date, period },
          start: isTimed ? start : null,
          end: isTimed ? end : null,
          reminders:
            isTimed && change?.keepReminders !== false
              ? minutes.map(lead => start.add(-lead * microsPerMinute))
              : [],
        });
      }
    }
  }
  return lessons.sort((a, b) => (rankOf(a) < rankOf(b) ? -1 : 1));
}

function rankOf({ date, period, start, title }: CountedLesson): string {
  // With equal date and period, 'x' sorts behind the digits of a time, so a lesson without hours
  // follows one that has them.
  return `${date.formatDateKey()} ${period} ${start?.toIso() ?? 'x'} ${title}`;
}

function textOf(title: string, ...times: readonly (DateTime | null)[]): string {
  // Wall time cut at 16 characters reads like 2025-06-18T10:00. A null time leaves an empty place,
  // so a lesson without hours differs from one with them.
  return [title, ...times.map(time => time?.asWall().toIso().slice(0, 16))].join(' ');
}

test('200 terms: timetable, calendar, next lesson and reminders name the lessons that a slow count finds', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice();
  const services = await startServices(device);
  const courses = services.get(courseManagerKey);
  const lessons = services.get(termLessonsKey);

  for (let seed = 0; seed < 200; seed++) {
    const records = randomTerm(seed);
    const { term } = records;
    const counted = countLessons(records);
    const timed = counted.filter(({ start }) => start !== null);
    for (const old of courses.timetables) await courses.deleteEntity(old.uuid);
    await courses.saveTogether([term, ...records.courses, ...records.adjustments]);

    // Adjustments may move lessons out of the term, so the range reaches beyond both of its ends.
    const [first, last] = [term.termStart.addDays(-20), term.termEnd.addDays(80)];
    // This list is compared unsorted, so the order of the timetable is tested along with its
    // lessons.
    const inTimetable = lessons.timetableForDay(first, last, term.uuid);
    expect(
      inTimetable.map(lesson =>
        textOf(lesson.course.name, lesson.date, lesson.hasTime ? lesson.start : null),
      ),
      `timetable ${seed}`,
    ).toEqual(counted.map(({ title, date, start }) => textOf(title, date, start)));

    // The count works with the clocks of the term, but the calendar shows device time. The reading
    // is taken as one in the term's zone and the instant is then read on the device.
    const here = (time: DateTime | null) =>
      time && DateTime.fromInstant(term.zone.instantOfReading(time.reading)).toDeviceTime();
    const onCalendar = services
      .get(agendaItemsKey)
      .viewEntriesOfRange(first, last)
      .filter(({ categoryId }) => categoryId === 'default_category_course');
    expect(
      onCalendar.map(({ title, start, end }) => textOf(title, start, end)).sort(),
      `calendar ${seed}`,
    ).toEqual(timed.map(({ title, start, end }) => textOf(title, here(start), here(end))).sort());

    // Spreads the moment over the first 40 days and all hours: seed 45 gives day 5 at 21:05. The
    // clock must be set before the next lesson is sought and the reminders are planned.
    const now = term.termStart.addDays(seed % 40).with({ hour: seed % 24, minute: 5 });
    device.clock.instant = term.zone.instantOfReading(now.reading);
    // A lesson that is still going on counts as next until it ends. One without hours counts for
    // the whole of its day.
    const next = counted.find(({ date, end }) => (end ? end.isAfter(now) : date.daysSince(now) >= 0));
    const found = nextLesson(
      (...days) => lessons.lessonsBetween(term, ...days),
      DateTime.inZone(device.clock.instant, term.zone),
      100,
    );
    expect(found && textOf(found.course.name, found.date), `next lesson ${seed}`).toBe(
      next ? textOf(next.title, next.date) : null,
    );

    await services.get(notificationManagerKey).rebuildLocalReminders();
    const planned = ringingsOf((await device.reminders.readPlan())?.reminders ?? []);
    expect(
      planned.map(({ title, time }) => textOf(title, DateTime.inZone(time, term.zone))).sort(),
      `reminders ${seed}`,
    ).toEqual(
      counted
        .flatMap(({ title, reminders }) =>
          reminders.filter(time => time.isAfter(now)).map(time => textOf(title, time)),
        )
        .sort(),
    );
    // Terms without a zone ring by the clock of the device, also after a flight.
    const isByDevice = term.timezone === 'system';
    expect(planned.every(({ reading }) => (reading !== null) === isByDevice)).toBe(true);
  }
});
