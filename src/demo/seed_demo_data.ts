import { deviceKey } from '../app_state/device_services.ts';
import type { Services } from '../app_state/services.ts';
import { DateTime } from '../base/time/date_time.ts';
import { courseManagerKey } from '../courses/data/course_manager.ts';
import { eventManagerKey } from '../events/store/event_manager.ts';
import { noteManagerKey } from '../notes/store/note_manager.ts';
import { todoManagerKey } from '../todos/changes/todo_manager.ts';
import { recordManagerKey } from '../trackers/data/record_manager.ts';
import { ensureDemoTimetables, isDemoTerm, seedDemoTimetables } from './courses/demo_timetables.ts';
import { DemoSeedClock } from './demo_seed_clock.ts';
import { seedDemoCalendarCategories } from './events/demo_calendars.ts';
import { isDemoEvent, seedDemoEvents } from './events/demo_events.ts';
import { isDemoNote, seedDemoNotes } from './notes/demo_notes.ts';
import { seedDemoTodoListsAndTags } from './todos/demo_lists_and_tags.ts';
import { isDemoTodo, seedDemoTodos } from './todos/demo_todos.ts';
import { isDemoRecord, seedDemoTrackers } from './trackers/demo_trackers.ts';

/**
 * The functions that store the examples, one for each kind of data, in the order in which they build on each other.
 * Each may run again over what it left, or half left, the last time.
 */
const seeds = [
  seedDemoCalendarCategories,
  seedDemoEvents,
  seedDemoTodoListsAndTags,
  seedDemoTodos,
  seedDemoNotes,
  seedDemoTrackers,
  seedDemoTimetables,
];

const seededOnKey = 'demo_seeded_on';

/**
 * Fills the folder of the demo with a year of examples around today. They stay where they are for the two weeks that
 * are full of them. When the demo is opened later, they move to the new day.
 */
export async function seedDemoData(services: Services): Promise<void> {
  const { preferences, clock } = services.get(deviceKey);
  const seededOn = DateTime.parse(preferences.getString(seededOnKey) ?? '');
  const { now } = clock;
  const seedClock = new DemoSeedClock(now);
  if (seededOn && isCurrent(seededOn, now.date)) {
    await ensureDemoTimetables(services, seedClock).catch(error =>
      console.error('演示课程表补种失败:', error),
    );
    return;
  }
  if (!seededOn && (await holdsOwnItems(services))) return;
  for (const seed of seeds) await seed(services, seedClock);
  await preferences.write({ [seededOnKey]: now.formatDateKey() });
}

function isCurrent(seededOn: DateTime, today: DateTime): boolean {
  const lastFullDay = new DemoSeedClock(seededOn).dayInWeek(1, 7);
  return !today.isBefore(seededOn) && !today.isAfter(lastFullDay);
}

/** Whether there is anything that is no example. A folder that the user works in may be opened as a demo by mistake. */
async function holdsOwnItems(services: Services): Promise<boolean> {
  const events = services.get(eventManagerKey);
  const todos = services.get(todoManagerKey);
  const notes = services.get(noteManagerKey);
  const trackers = services.get(recordManagerKey);
  const courses = services.get(courseManagerKey);
  await Promise.all([events, todos, notes, trackers, courses].map(store => store.whenLoaded()));
  const isAllDemo =
    events.events.every(isDemoEvent) &&
    todos.todos.every(isDemoTodo) &&
    notes.notes.every(isDemoNote) &&
    trackers.records.every(isDemoRecord) &&
    courses.timetables.every(isDemoTerm);
  return !isAllDemo;
}
