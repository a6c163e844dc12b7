/*
 * Describes the app's data as flat texts and tells what changed between two such descriptions.
 * stored gathers the managers' contents into one map by id, and changesBetween compares a map from
 * before an action with one from after it. Empty values are dropped throughout, so a field that is
 * missing and one that is empty count as the same. Changes to one day of a series, or from one day
 * on, are stored as separate items, and changesBetween joins them to their series again.
 */
import { deviceKey } from '../../src/app_state/device_services.ts';
import type { Services } from '../../src/app_state/services.ts';
import type { DateTime } from '../../src/base/time/date_time.ts';
import { microsPerMinute } from '../../src/base/time/duration.ts';
import { clockText } from '../../src/calendar_core/days/date_texts.ts';
import { courseManagerKey } from '../../src/courses/data/course_manager.ts';
import { termLessonsKey } from '../../src/courses/lessons_of_days/term_lessons.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { TodoItem } from '../../src/events/model/todo_item.ts';
import type { AgendaItem } from '../../src/events/range/item_source.ts';
import { eventManagerKey } from '../../src/events/store/event_manager.ts';
import { describeRecurrenceRule } from '../../src/events/texts/repeat_text.ts';
import type { Note } from '../../src/notes/store/note.ts';
import { noteManagerKey } from '../../src/notes/store/note_manager.ts';
import { specialDayFieldsOf } from '../../src/special_days/form/special_day_fields.ts';
import { todoManagerKey } from '../../src/todos/changes/todo_manager.ts';
import { recordManagerKey } from '../../src/trackers/data/record_manager.ts';
import type { TrackerRecord } from '../../src/trackers/data/tracker_record.ts';
import type { Changes, Fields } from './conversation.ts';

export interface StoredItem {
  readonly title: string;
  readonly fields: Fields;
  readonly item?: AgendaItem;
}

export const specialKinds = ['birthday', 'anniversary', 'countdown'] as const;
/**
 * Lessons are worked out from the timetable, so stored looks at a limited span from today on. A
 * change to a lesson beyond it does not show.
 */
const daysOfLessons = 14;

export function stored(services: Services): ReadonlyMap<string, StoredItem> {
  const all = new Map<string, StoredItem>();
  for (const event of services.get(eventManagerKey).events) all.set(event.id, storedItem(services, event));
  for (const todo of services.get(todoManagerKey).todos) all.set(todo.id, storedItem(services, todo));
  for (const note of services.get(noteManagerKey).notes)
    all.set(`note ${note.id}`, storedNote(services, note));
  for (const record of services.get(recordManagerKey).records)
    all.set(`record ${record.id}`, storedRecord(services, record));
  const { today } = services.get(deviceKey).clock;
  for (const term of services.get(courseManagerKey).timetables) {
    const lessons = services.get(termLessonsKey).lessonsBetween(term, today, today.addDays(daysOfLessons));
    for (const lesson of lessons) {
      const at = timeText(services, lesson.start, lesson.end, false);
      // The last part of the key gives the day, and its first five characters are cut: 2026-01-07
      // becomes 01-07. Each lesson is thus an entry of its own, named like a single day of a
      // series.
      const [day = ''] = lesson.key.split(':').slice(-1);
      const fields = set({ kind: 'lesson', at, place: lesson.location });
      all.set(lesson.key, { title: `${lesson.course.name}@${day.slice(5)}`, fields });
    }
  }
  return all;
}

export function storedItem(services: Services, item: AgendaItem): StoredItem {
  const { title, description, location, allDay, recurrence, reminders } = item;
  const shared = { text: description ?? '', place: location ?? '' };
  const type = item.specialData?.type ?? 'none';
  // Birthdays, anniversaries and countdowns are events too, but their date comes from the special
  // day's fields, which know the lunar calendar. They are described without repeat and reminders.
  if (item instanceof CalendarEvent && type !== 'none') {
    const { year } = services.get(deviceKey).clock.today;
    const { date } = specialDayFieldsOf(item, year);
    const day = date ? `${padded(date.month)}-${padded(date.day)}` : '';
    // The year is written only if there is one and it is not the current year. In 2026 a birthday
    // of 1990 reads 1990-01-07, and one with the year 0 reads 01-07.
    const own = date?.year && date.year !== year ? `${date.year}-` : '';
    const at = (date?.isLunar ? '农历' : '') + own + day;
    return { title, item, fields: set({ kind: type, at, ...shared }) };
  }
  const start = item.deviceStart();
  // Relative reminders become minutes before the start, so one that comes 10 minutes after it
  // reads -10. One at a fixed time is written as date and clock time.
  const remind = (reminders ?? []).map(({ trigger: { type, offset, absoluteTime } }) =>
    absoluteTime
      ? timeText(services, absoluteTime, null, false)
      : String((type === 'afterStart' ? -offset : offset) / microsPerMinute),
  );
  const isTodo = item instanceof TodoItem;
  const doneUntil = isTodo && recurrence ? item.repeatOffsetDate : null;
  const fields = {
    kind: isTodo ? 'todo' : 'event',
    at: timeText(services, start, item.deviceEnd(), allDay),
    repeat: recurrence ? describeRecurrenceRule(recurrence, item) : '',
    skip: (item.exDates ?? []).map(date => dayText(services, date)).join(' '),
    remind: remind.join(' '),
    ...shared,
    ...(isTodo && {
      done: doneUntil ? dayText(services, doneUntil) : item.isCompleted ? 'yes' : '',
      priority: item.priority === 'none' ? '' : item.priority,
      steps: item.checklist.map(({ content }) => content).join('、'),
    }),
  };
  return { title, item, fields: set(fields) };
}

export function storedNote(services: Services, { title, plainText, tag, isStar, date }: Note): StoredItem {
  const at = date ? dayText(services, date) : '';
  return { title, fields: set({ kind: 'note', text: plainText, tag, star: isStar ? 'yes' : '', at }) };
}

export function storedRecord(
  services: Services,
  { name, value, unit, type, desc, time }: TrackerRecord,
): StoredItem {
  const at = timeText(services, time, null, false);
  // Value and unit are joined, as in the notation that layItems splits.
  return { title: name, fields: set({ kind: 'record', value: value + unit, type, text: desc, at }) };
}

/**
 * Drops empty values. Comparisons rely on this, as does any reader that fills in a default for a
 * missing field.
 */
function set(fields: Fields): Fields {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== ''));
}

function timeText(services: Services, start: DateTime | null, end: DateTime | null, allDay: boolean): string {
  if (!start) return '';
  const from = dayText(services, start);
  const isOneDay = !end || end.isSameDay(start);
  // An all-day item of several days reads 01-07~01-09, and one of a single day just 01-07.
  if (allDay) return isOneDay ? from : `${from}~${dayText(services, end)}`;
  const first = `${from} ${clockText(start)}`;
  // An end equal to the start adds nothing, so such an item reads 01-07 10:00, the same as one
  // without an end.
  if (!end || (isOneDay && clockText(end) === clockText(start))) return first;
  // Within a day only the clock time follows, as in 01-07 10:00-11:30. Past midnight the day is
  // repeated: 01-07 22:00~01-08 01:00.
  return isOneDay ? `${first}-${clockText(end)}` : `${first}~${dayText(services, end)} ${clockText(end)}`;
}

/** A date as 01-07, or 2026-12-31 in another year than this one. */
export function dayText(services: Services, date: DateTime): string {
  const { today } = services.get(deviceKey).clock;
  return date.formatDateKey().slice(date.year === today.year ? 5 : 0);
}

function padded(number: number): string {
  return String(number).padStart(2, '0');
}

// What has become of each item.

export function changesBetween(
  before: ReadonlyMap<string, StoredItem>,
  after: ReadonlyMap<string, StoredItem>,
): Changes {
  const changes: Record<string, Fields | null> = {};
  // Items with new ids. The loop below takes out those that belong to a change of a series, and
  // what remains at the end is really new.
  const added = [...after].filter(([id]) => !before.has(id)).map(([, item]) => item);
  const name = (title: string) => {
    let own = title;
    // A name that is taken gets a number, so a second 开会 becomes 开会 (2) and does not overwrite the
    // first. The judge ignores that number.
    for (let count = 2; own in changes; count++) own = `${title} (${count})`;
    return own;
  };
  for (const [id, old] of before) {
    const now = after.get(id);
    if (!now) {
      changes[name(old.title)] = null;
      continue;
    }
    // New skipped days are reported under names of their own, so skip is kept apart from the other
    // changes.
    const { skip = '', ...others } = changedFields(old, now);
    // A day that was changed on its own is an item beside its series.
    const days = skip.split(' ').filter(day => day !== '' && !old.fields.skip?.includes(day));
    for (const day of days) {
      // An added item stands for the day if it has the title of the series or starts on that day.
      // That way a renamed or a moved day is still found.
      const own = added.findIndex(item => item.title === old.title || item.fields.at?.startsWith(day));
      const [taken] = own < 0 ? [] : added.splice(own, 1);
      // Builds the item as the series had it on that day, so that only real differences remain. A
      // series at 01-01 10:00-11:00 gives 01-07 10:00-11:00 for the day 01-07, and moving that day
      // to the afternoon changes at alone.
      const series = { ...old.fields, at: old.fields.at?.replace(/^\S+/, day) ?? '', repeat: '', skip: '' };
      const known = { title: old.title, fields: set(series) };
      // A skipped day without an item in its place was cancelled, hence null.
      changes[name(`${old.title}@${day}`)] = taken ? changedFields(known, taken) : null;
    }
    // A series that goes on otherwise from a day on is a new one behind the old one.
    const next = others.repeat ? added.findIndex(item => item.fields.repeat && item.title === old.title) : -1;
    const [following] = next < 0 ? [] : added.splice(next, 1);
    // The repeat text is the old one with an end added, and no new series follows, so the rest of
    // the series was deleted.
    const hasEnded = !following && others.repeat?.startsWith(`${old.fields.repeat}，直到`);
    if (hasEnded) changes[name(`${old.title}@后`)] = null;
    else if (following) changes[name(`${old.title}@后`)] = changedFields(old, following);
    else if (Object.keys(others).length > 0) changes[name(old.title)] = others;
  }
  for (const { title, fields } of added) changes[name(`+${title}`)] = fields;
  return changes;
}

export function changedFields(old: StoredItem, now: StoredItem): Fields {
  // The title is compared like a field, so a new name shows up as a change of title.
  const [a, b]: [Fields, Fields] = [
    { title: old.title, ...old.fields },
    { title: now.title, ...now.fields },
  ];
  // The names of both sides are needed: a field that was removed exists only in the old one and is
  // reported as an empty text. If place is gone and at is unchanged, the result is place with an
  // empty value.
  const names = new Set([...Object.keys(a), ...Object.keys(b)]);
  return Object.fromEntries([...names].flatMap(key => (a[key] === b[key] ? [] : [[key, b[key] ?? '']])));
}
