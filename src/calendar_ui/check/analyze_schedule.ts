/*
 * Finds clashes in a range of days by feeding events and lessons to one `ScheduleAnalysis`. The
 * events that count are put into a store of their own, and a temporary agenda expands them into
 * entries. The range is then walked in batches of `daysPerTurn` days, giving way before each one,
 * and the result is read after the last.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { nextTurn } from '../../base/async/in_turns.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { courseManagerKey } from '../../courses/data/course_manager.ts';
import { areOfTwoTerms, courseCategoryId } from '../../courses/lessons_of_days/lesson_item.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { AgendaItems, agendaItemsKey } from '../../events/range/agenda_items.ts';
import { EventItemSource } from '../../events/range/event_item_source.ts';
import { mayShow } from '../../events/range/occurrences.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { DetachedEvents } from '../../events/store/detached_events.ts';
import type { DateRange } from '../../month_grid/pickers/date_range_picker.ts';
import { type AuditedEvent, auditedEvent, auditedLesson } from './audited_event.ts';
import { type AuditResult, ScheduleAnalysis } from './schedule_analysis.ts';

/** Days that are worked out in one go. They take no longer than a frame, also where many events return daily. */
const daysPerTurn = 7;

/** The lessons of a range, which clash like any appointment. None while the timetable is hidden. */
export function lessonsBetween(services: Services, { start, end }: DateRange): readonly ViewEntry[] {
  const calendar = services.get(calendarAccountManagerKey).findCalendarCategory(courseCategoryId);
  const filter = { categoryIds: new Set([courseCategoryId]) };
  // A missing category, a disabled one and an absent agenda all give an empty list.
  return calendar?.isEnabled
    ? (services.find(agendaItemsKey)?.viewEntriesOfRange(start, end, filter) ?? [])
    : [];
}

/**
 * Checks the events that are in calendars which the user sees, and the lessons beside them. The window answers
 * meanwhile.
 */
export async function analyzeSchedule(
  services: Services,
  events: readonly CalendarEvent[],
  { start, end }: DateRange,
): Promise<AuditResult> {
  const { clock } = services.get(deviceKey);
  const calendars = services.get(calendarAccountManagerKey);
  const audited = new Map<string, AuditedEvent>();
  const days = { first: start.epochDay, last: end.epochDay };
  for (const event of events) {
    const found = mayShow(event, days) ? auditedEvent(calendars, event) : null;
    // Keyed by the event's id, which the loop uses to lead an entry back to its event. A repeated
    // id keeps the later one.
    if (found) audited.set(event.id, found);
  }
  const detached = new DetachedEvents(calendars, clock);
  detached.replaceAll([...audited.values()].map(({ event }) => event));
  const agenda = new AgendaItems({
    changes: detached.changes,
    otherChanges: [],
    calendars,
    settings: services.get(appSettingsKey),
    expander: services.get(recurrenceExpanderKey),
    clock,
  });
  agenda.addSource(new EventItemSource(detached));

  const lessons = lessonsBetween(services, { start, end });
  const analysis = new ScheduleAnalysis(areOfTwoTerms(services.find(courseManagerKey)));
  // Both ends are included. From 1 to 10 October the batches are 1 to 7 and 8 to 10, the second
  // being cut off at `end`.
  for (let day = start; !day.isAfter(end); day = day.addDays(daysPerTurn)) {
    await nextTurn();
    const lastDay = day.addDays(daysPerTurn - 1);
    const entries = agenda.viewEntriesOfRange(day, lastDay.isAfter(end) ? end : lastDay);
    // A long entry is found in several batches but must be added once. One from 6 to 9 October
    // counts in the first batch; in the second it starts two days before the 8th and is dropped.
    // The first batch also keeps what began before the range.
    const begun = day === start ? entries : entries.filter(entry => entry.start.daysSince(day) >= 0);
    const found = begun.flatMap(entry => {
      const event = audited.get(detached.seriesIdOf(entry.id));
      return event ? { entry, ...event } : [];
    });
    // Lessons were fetched once for the whole range, so their start decides which batch takes
    // them.
    const isBegun = (entry: ViewEntry) =>
      !entry.start.isBefore(day) && entry.start.daysSince(day) < daysPerTurn;
    analysis.add([...found, ...lessons.filter(isBegun).map(auditedLesson)]);
  }
  return analysis.result;
}
