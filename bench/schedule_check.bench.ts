/*
 * Measures the check of a year's schedule for duplicates and clashes, with 10,000 events and then
 * with 1,000 copies added. Beside the time of a whole check it prints the longest pause that the
 * check causes for a frame.
 */
import { createTestDevice } from '../host/testing/test_device.ts';
import { startServices } from '../src/app/start/fixtures/start_services.ts';
import { DateTime } from '../src/base/time/date_time.ts';
import { analyzeSchedule } from '../src/calendar_ui/check/analyze_schedule.ts';
import { manyEvents } from '../src/events/store/fixtures/many_events.ts';
import { type Bench, longestPause, printMedian } from './harness.ts';

const range = { start: DateTime.wall(2029), end: DateTime.wall(2030) };

/** Every tenth of the first 3,000 repeats. */
const events = manyEvents(10_000).map((event, number) =>
  number < 3000 ? event : event.copyWith({ recurrence: null }),
);
/**
 * The copies differ from their originals in id and category, so that title and time still agree.
 */
const copies = manyEvents(1000).map(event =>
  event.copyWith({ id: `copy of ${event.id}`, categoryId: 'default_category_none' }),
);

export const bench: Bench = async measure => {
  console.info = () => {};
  await using device = await createTestDevice();
  const services = await startServices(device);
  for (const [name, checked] of [
    ['10,000 events, 300 of them series', events],
    ['1,000 of them entered twice', [...events, ...copies]],
  ] as const) {
    const check = () => analyzeSchedule(services, checked, range);
    // This run lies outside the measurement; it supplies the counts for the label and the line
    // below.
    const { analyzedCount, duplicateGroups, conflictGroups } = await check();
    await measure(`366 days with ${name}: ${analyzedCount} appointments checked`, check, 5);
    console.log(`${' '.repeat(23)}${duplicateGroups.length} duplicates, ${conflictGroups.length} clashes`);
    // A single value is its own median, so this prints the one pause as it is.
    printMedian('the longest that a frame waited for it', [await longestPause(check)]);
  }
};
