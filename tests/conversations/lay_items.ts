/*
 * Fills the app's stores with the items that a conversation starts from, each described by short
 * texts. layItems picks the manager by kind and waits for each item before it lays the next, which
 * lets later lessons find a term that an earlier one saved. The notation of times, reminders and
 * values matches what stored_data.ts reads back. Dates without a year are taken in the year of the
 * device's clock, so that clock must be set beforehand.
 */
import { deviceKey } from '../../src/app_state/device_services.ts';
import type { Services } from '../../src/app_state/services.ts';
import { DateTime } from '../../src/base/time/date_time.ts';
import { microsPerMinute } from '../../src/base/time/duration.ts';
import { RecurrenceRule } from '../../src/calendar_core/recurrence/recurrence_rule.ts';
import { Course, CourseMeeting } from '../../src/courses/data/course.ts';
import { courseManagerKey } from '../../src/courses/data/course_manager.ts';
import { Timetable } from '../../src/courses/data/timetable.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../src/events/model/event_reminder.ts';
import { TodoItem } from '../../src/events/model/todo_item.ts';
import { eventManagerKey } from '../../src/events/store/event_manager.ts';
import { Note } from '../../src/notes/store/note.ts';
import { noteManagerKey } from '../../src/notes/store/note_manager.ts';
import { plainTextToNoteHtml } from '../../src/richtext/import/markdown_to_note_html.ts';
import { newSpecialDay } from '../../src/special_days/form/special_day_event.ts';
import type { SpecialDayKind } from '../../src/special_days/form/special_day_kind.ts';
import { todoManagerKey } from '../../src/todos/changes/todo_manager.ts';
import { recordManagerKey } from '../../src/trackers/data/record_manager.ts';
import { recordTimeOf, TrackerRecord } from '../../src/trackers/data/tracker_record.ts';
import type { Fields } from './conversation.ts';
import { specialKinds } from './stored_data.ts';

/**
 * The words that an item's repeat may have. With another word, or none, the lookup gives undefined
 * and the item does not repeat.
 */
const rules: Readonly<Record<string, RecurrenceRule>> = {
  每天: new RecurrenceRule({ frequency: 'daily' }),
  每周: new RecurrenceRule({ frequency: 'weekly' }),
  工作日: new RecurrenceRule({ frequency: 'weekly', byWeekdays: ['mo', 'tu', 'we', 'th', 'fr'] }),
  每月: new RecurrenceRule({ frequency: 'monthly' }),
  每年: new RecurrenceRule({ frequency: 'yearly' }),
};

export async function layItems(services: Services, items: readonly Fields[]): Promise<void> {
  const { today } = services.get(deviceKey).clock;
  for (const { kind = 'event', title = '', at = '', text = '', ...item } of items) {
    // An item whose time has no colon lasts all day: 01-07 does, 01-07 10:00 does not.
    const [start, end] = readTime(at, today);
    const shared = {
      ...{ title, start, end, allDay: !at.includes(':'), location: item.place, description: text || null },
      recurrence: rules[item.repeat ?? ''],
      reminders: item.remind?.split(' ').map(minutes => {
        // The numbers are minutes before the start, separated by spaces, and the trigger counts in
        // microseconds. So "10 30" gives two reminders.
        const trigger = ReminderTrigger.relative('beforeStart', Number(minutes) * microsPerMinute);
        return new EventReminder({ trigger });
      }),
    };
    if (kind === 'event') await services.get(eventManagerKey).addEvent(new CalendarEvent(shared));
    else if (kind === 'todo') {
      const { done, priority } = item;
      const isCompleted = done === 'yes';
      const repeatOffsetDate = isCompleted ? null : readTime(done ?? '', today)[0];
      const level = priority === 'high' || priority === 'medium' || priority === 'low' ? priority : 'none';
      const todo = new TodoItem({ ...shared, isCompleted, repeatOffsetDate, priority: level });
      await services.get(todoManagerKey).addTodo(todo);
    } else if (kind === 'note') {
      const content = plainTextToNoteHtml(text);
      await services.get(noteManagerKey).createNote(new Note({ title, content, tag: item.tag ?? '' }));
    } else if (kind === 'record') {
      // Splits a value into its number and its unit: 120/80mmHg becomes 120/80 and mmHg. Either
      // part may be empty.
      const [, value = '', unit = ''] = /^([\d./]*)(.*)$/.exec(item.value ?? '') ?? [];
      // A record without a time of its own is dated today.
      const time = recordTimeOf(start ?? today);
      await services
        .get(recordManagerKey)
        .createRecord(new TrackerRecord({ name: title, value, unit, desc: text, ...time }));
    } else if (kind === 'lesson') await layCourse(services, title, item);
    else await laySpecialDay(services, kind as SpecialDayKind, title, at);
  }
}

/** Reads the start and end of an item: 01-07, 01-07 10:00, 01-07 10:00-11:30, 01-07~01-09. */
function readTime(at: string, today: DateTime): readonly [DateTime | null, DateTime | null] {
  // The day is matched lazily, so it stops before a clock time or a ~. For 01-07 10:00-11:30 the
  // parts are 01-07, 10:00 and 11:30, and for 01-07~01-09 they are two days without clock times.
  const [, day = '', clock = '', endClock = '', endDay = ''] =
    /^(\S+?)(?: (\d\d:\d\d)(?:-(\d\d:\d\d))?)?(?:~(\S+))?$/.exec(at) ?? [];
  // Five characters are a month and a day, so with today in 2026 the text 01-07 becomes
  // 2026-01-07. A longer date keeps its own year.
  const full = (date: string) => (date.length === 5 ? `${today.year}-${date}` : date);
  const start = DateTime.parse([full(day), clock].filter(Boolean).join(' '));
  // An end day wins over a clock time. Without either the item ends when it starts: 01-07 10:00
  // also ends at 10:00, and 01-07 ends on the same day.
  const end = endDay ? full(endDay) : `${full(day)} ${endClock || clock}`.trim();
  return [start, start && DateTime.parse(end)];
}

async function laySpecialDay(
  services: Services,
  kind: SpecialDayKind,
  name: string,
  at: string,
): Promise<void> {
  const { today } = services.get(deviceKey).clock;
  const [, lunar, year, month, day] = /^(农历)?(?:(\d{4})-)?(\d\d)-(\d\d)$/.exec(at) ?? [];
  // A birthday may leave its year out and then gets 0, while the other kinds fall in the current
  // year.
  const ownYear = kind === 'birthday' ? 0 : today.year;
  const date = { year: year ? Number(year) : ownYear, month: Number(month), day: Number(day) };
  const fields = { name, date: { ...date, isLunar: lunar !== undefined, isLeapMonth: false } };
  // layItems passes on whatever kind it does not know, so this is where a misspelt one is caught.
  // It then throws with the item's details instead of starting without the item.
  const event = specialKinds.includes(kind) ? newSpecialDay(kind, fields, today) : null;
  if (!event) throw new Error(`${kind} ${name} ${at}`);
  await services.get(eventManagerKey).addEvent(event);
}

/** Adds a course to a term that began weeks ago. `at`: the weekday and the periods, such as 4 1-2. */
async function layCourse(
  services: Services,
  name: string,
  { days = '', place, teacher, term: termName = '本学期' }: Fields,
): Promise<void> {
  const courses = services.get(courseManagerKey);
  const { today } = services.get(deviceKey).clock;
  // Goes back to weekday 1 of this week and then five weeks more. On weekday 3 that is 1 - 3 - 35
  // = -37 days, which puts today in the sixth of the 20 weeks.
  const termStart = today.addDays(1 - today.weekday - 35);
  // Lessons that name the same term share one timetable, found by its name, which also serves as
  // its id.
  const term =
    courses.timetableById(termName) ??
    new Timetable({ uuid: termName, name: termName, termStart, totalWeeks: 20 });
  const meetings = days.split(',').map((day, index) => {
    // "4 1-2" is weekday 4, periods 1 to 2. In "4 3" the end is missing and becomes the start, so
    // the lesson takes one period.
    const [weekday = 1, startPeriod = 1, endPeriod = startPeriod] = day.split(/[ -]/).map(Number);
    return new CourseMeeting({ uuid: `${index}`, weekday, startPeriod, endPeriod, weekMask: '1'.repeat(20) });
  });
  // The term is part of the id, so courses of the same name in two terms stay apart.
  const course = new Course({
    uuid: `${termName} ${name}`,
    timetableUuid: term.uuid,
    name,
    teacher,
    defaultLocation: place,
    meetings,
  });
  // The course refers to its term by id, so both are saved in one call, and the term is selected
  // only once it is stored. With several terms, the one laid last ends up selected.
  await courses.saveTogether([term, course]);
  await courses.selectTimetable(term.uuid);
}
