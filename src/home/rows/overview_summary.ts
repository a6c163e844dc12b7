import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { ServiceKey, type Services } from '../../app_state/services.ts';
import type { Listenable } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { lastCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { holidayManagerKey } from '../../calendar_core/festivals/holiday_manager.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { timeZoneHelperKey } from '../../calendar_core/time/time_zone_helper.ts';
import { courseManagerKey } from '../../courses/data/course_manager.ts';
import { termLessonsKey } from '../../courses/lessons_of_days/term_lessons.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { noteManagerKey } from '../../notes/store/note_manager.ts';
import { specialDayChanges } from '../../special_days/events/find_special_days.ts';
import { dayChangesKey } from '../../storage/day_changes.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import { buildAgendaRows, buildUpcomingRows, upcomingDays } from './agenda_rows.ts';
import { type ComingRows, keepComingRows } from './coming_rows.ts';
import { buildCourseSummary, type CourseSummary } from './course_summary.ts';
import { buildFestivalRows, buildImportantDayRows } from './important_day_rows.ts';
import { keepRows } from './keep_rows.ts';
import { buildNoteRows } from './note_rows.ts';
import { KeptPart, type PartNeeds, SummaryFailure, type SummaryPart } from './summary_part.ts';
import type { SummaryRow } from './summary_row.ts';
import { buildTodoFocusRows } from './todo_rows.ts';
import { buildTrackerRows } from './tracker_rows.ts';

type SummaryRows = SummaryPart<readonly SummaryRow[]>;

/**
 * What the cards of both boards list. Each part can be listened to by itself, so that a change draws only the cards
 * that show it: `useNotifier(summary.todos)`.
 */
export interface OverviewSummary {
  /** Events and todos of today and the next six days. */
  readonly agenda: SummaryPart<ComingRows>;
  /** All open todos, what matters most first. */
  readonly todos: SummaryRows;
  /** Festivals, solar terms, birthdays, anniversaries and countdowns of a year; what is over stands last. */
  readonly importantDays: SummaryRows;
  /** The festivals and solar terms among the important days. */
  readonly festivals: SummaryRows;
  /** The next items within 30 days. */
  readonly upcoming: SummaryRows;
  readonly notes: SummaryRows;
  readonly trackers: SummaryRows;
  readonly courses: SummaryPart<CourseSummary>;
  readonly failure: SummaryFailure;
}

export const overviewSummaryKey = new ServiceKey<OverviewSummary>('overviewSummary');

type RowsNeeds<Inputs extends readonly unknown[]> = Omit<
  PartNeeds<Inputs, readonly SummaryRow[]>,
  'clock' | 'keep' | 'failure'
> &
  Partial<Pick<PartNeeds<Inputs, readonly SummaryRow[]>, 'keep'>>;

/** The summary that all cards share. It is made for the first card that is drawn, since the first page has none. */
export function overviewSummaryOf(services: Services): OverviewSummary {
  const known = services.find(overviewSummaryKey);
  if (known) return known;
  const { app } = services;
  const summary = createOverviewSummary(app);
  app.provide(overviewSummaryKey, summary);
  return summary;
}

function createOverviewSummary(services: Services): OverviewSummary {
  const { clock } = services.get(deviceKey);
  const { days, minutes } = services.get(tickerKey);
  const agenda = services.get(agendaItemsKey);
  const holidays = services.get(holidayManagerKey);
  const expander = services.get(recurrenceExpanderKey);
  const statutoryDays = services.get(statutoryDayTableKey);
  const events = services.get(eventManagerKey);
  const todos = services.get(todoManagerKey);
  const notes = services.get(noteManagerKey);
  const trackers = services.get(recordManagerKey);
  const courses = services.get(courseManagerKey);
  const lessons = services.get(termLessonsKey);

  const failure = new SummaryFailure();
  const rowsPart = <Inputs extends readonly unknown[]>(needs: RowsNeeds<Inputs>) =>
    new KeptPart<Inputs, readonly SummaryRow[]>({ clock, failure, keep: keepRows, ...needs });
  // Two parts ask this same question, so that its answer is worked out once.
  const comingEntries = () => {
    const { today } = clock;
    return agenda.placedEntriesOfRange(today.addDays(-1), today.addDays(upcomingDays - 1), { isView: true });
  };
  // Parts with this input are made again each minute, so that what is over goes.
  const minute = () => Math.floor(clock.instant / 60_000) * 60_000;
  const festivals = rowsPart({
    stores: [],
    changes: [days, holidays.revision],
    inputs: () => [holidays.calendar] as const,
    build: (today, [calendar]) => buildFestivalRows(today, calendar),
  });
  return {
    failure,
    agenda: new KeptPart({
      ...{ clock, failure, keep: keepComingRows, stores: [events, todos] },
      changes: [comingChanges(services), minutes],
      inputs: () => [comingEntries(), minute()] as const,
      build: (_, [placed, now]) =>
        buildAgendaRows(services, DateTime.fromInstant(now).toDeviceTime(), placed),
      isShownEarly: ({ rows }) => rows.length > 0,
    }),
    upcoming: rowsPart({
      stores: [events, todos, notes, trackers, courses],
      changes: [comingChanges(services)],
      inputs: () => [comingEntries()] as const,
      build: (today, [placed]) => buildUpcomingRows(services, today, placed),
      isShownEarly: rows => rows.length > 0,
    }),
    todos: rowsPart({
      stores: [todos],
      changes: [todos.changes, days, statutoryDays.revision, services.get(timeZoneHelperKey).changes],
      inputs: () => [todos.sortedTodos()] as const,
      build: (today, [openTodos]) => buildTodoFocusRows(today, openTodos, todos.nextOccurrence),
      // There may be thousands of todos, so their rows are kept where they are made.
      keep: (_, rows) => rows,
    }),
    festivals,
    importantDays: rowsPart({
      stores: [events],
      changes: [specialDayChanges(services)],
      // Countdowns may count working days.
      inputs: () => [events.events, festivals.value, statutoryDays.revision.value] as const,
      build: (today, [stored, festivalRows]) =>
        buildImportantDayRows(today, stored, festivalRows ?? [], expander),
    }),
    notes: rowsPart({
      stores: [notes],
      changes: [notes.revision],
      inputs: () => [notes.notes] as const,
      build: (_, [stored]) => buildNoteRows(stored),
    }),
    trackers: rowsPart({
      stores: [trackers],
      changes: [trackers.revision, days],
      inputs: () => [trackers.revision.value] as const,
      build: today => buildTrackerRows(today, trackers),
    }),
    courses: new KeptPart({
      ...{ clock, failure, keep: keepComingRows<CourseSummary>, stores: [courses] },
      changes: [lessons.revision, minutes],
      inputs: () => {
        const terms = courses.termsMeant();
        // At the school it may be another day than here.
        const day = terms[0] && courses.courseLocalToday(terms[0]);
        return [terms, day ? lessons.lessonsOfTerms(terms, day, day.addDays(1)) : null, minute()] as const;
      },
      build: (_, [terms, ofTwoDays, now]) => buildCourseSummary(terms, ofTwoDays ?? [], now),
    }),
  };
}

/** Changes of days from yesterday on. What was over before shows on no card. */
function comingChanges(services: Services): Listenable {
  const { clock } = services.get(deviceKey);
  const lastDay = DateTime.wall(lastCalendarYear, 12, 31);
  const changes = () => services.get(dayChangesKey).ofDays(clock.today.addDays(-1), lastDay);
  return { listen: listener => changes().listen(listener) };
}
