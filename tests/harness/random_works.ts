import { randomCalendars } from './random_calendars.ts';
import { randomCourses } from './random_courses.ts';
import { randomEvents } from './random_events.ts';
import { randomLabels } from './random_labels.ts';
import { randomNotes } from './random_notes.ts';
import { randomPeriods } from './random_periods.ts';
import { randomShifts } from './random_shifts.ts';
import { randomTrackers } from './random_trackers.ts';
import type { RandomWork } from './random_work.ts';

/** All kinds of work, by the word that `node scripts/run.mjs cloud_runs 100 1 WORD` takes. */
export const randomWorks: Readonly<Record<string, RandomWork>> = {
  calendars: randomCalendars,
  courses: randomCourses,
  events: randomEvents,
  labels: randomLabels,
  notes: randomNotes,
  periods: randomPeriods,
  trackers: randomTrackers,
  shifts: randomShifts,
};
