/*
 * Builds a list of changes to events, to single days of repeating ones and to their reminders, and
 * describes all events as lines that can be compared. Even the random content of a new event is
 * drawn through `pick`, so that `pick` alone decides what comes out. Events and days are chosen
 * while the list is built, but the edits get the stored event or occurrence when they run. The
 * lines leave out or reorder what may differ without a difference for the user.
 */
import { DateTime } from '../../src/base/time/date_time.ts';
import { microsPerMinute } from '../../src/base/time/duration.ts';
import { recurrenceExpanderKey } from '../../src/calendar_core/recurrence/recurrence_expander.ts';
import { defaultAccountId } from '../../src/events/calendars/built_in_calendars.ts';
import { calendarAccountManagerKey } from '../../src/events/calendars/calendar_account_manager.ts';
import { RandomEvents } from '../../src/events/cloud/fixtures/random_event.ts';
import { cloudRecurrenceOf } from '../../src/events/cloud/repeat_fields.ts';
import type { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../src/events/model/event_reminder.ts';
import { seriesNeedsOf } from '../../src/events/operations/series_needs.ts';
import { deleteFromEventSeries, editEventSeries } from '../../src/events/series/edit_event_series.ts';
import { daysOfSeries } from '../../src/events/series/series_days.ts';
import { isCelebratedOnce } from '../../src/events/special_days/anniversary_milestones.ts';
import { eventManagerKey } from '../../src/events/store/event_manager.ts';
import type { CloudDevice } from './cloud_device.ts';
import type { RandomChange, RandomWork } from './random_work.ts';

/**
 * Hides TypeScript's own `Pick` in this module.
 */
type Pick = <T>(choices: readonly T[]) => T | undefined;

/**
 * From 0 to 0.999, never 1, as `Math.random` would give them. A choice among these makes a source
 * of random numbers out of `pick`.
 */
const thousandths = Array.from({ length: 1000 }, (_, number) => number / 1000);
const texts = ['title', 'description', 'location'] as const;

/** Works on events of all kinds, their days and reminders. */
export const randomEvents: RandomWork = { changes: changesOfEvents, shownOn: eventsOn, files: ['events.db'] };

/** What a user may do with events now. `value` is the id of a new one, and what it is called. */
function changesOfEvents(device: CloudDevice, value: string, pick: Pick): readonly RandomChange[] {
  const { services } = device;
  const events = services.get(eventManagerKey);
  const calendars = services.get(calendarAccountManagerKey).findAccount(defaultAccountId)?.calendars ?? [];
  const categoryId = pick(calendars)?.id;
  const any = new RandomEvents(() => pick(thousandths) ?? 0).event(value);
  // An event that belongs to no calendar gets one of the default account; others keep the category
  // they were made with.
  const added = any.categoryId === 'default_category_none' ? any.copyWith({ categoryId }) : any;
  const addition = { text: `adds ${value}`, run: () => events.addEvent(added), created: value };
  const event = pick(events.events);
  // With no event yet, all other changes would lack something to work on.
  if (!event) return [addition];
  const { id } = event;
  const change = (text: string, changed: (stored: CalendarEvent) => CalendarEvent): RandomChange => ({
    text: `${text} of ${id}`,
    // Hands over a function rather than a finished event, so the change applies to what is stored
    // when it runs.
    run: () => events.saveEvent(id, changed),
  });
  const field = pick(texts) ?? 'title';
  const minutes = pick([0, 5, 30, 1440]) ?? 0;
  const days = pick([1, 3, 40]) ?? 1;
  // The offset is in microseconds and counts back from the start: 0 is the start itself, 1440
  // minutes a day before.
  const reminder = new EventReminder({
    trigger: ReminderTrigger.relative('beforeStart', minutes * microsPerMinute),
  });
  // Entries that stand twice get double weight when one is drawn evenly. Start and end move by the
  // same number of days, which keeps the length of the event. Taking a reminder removes the first
  // one. Changes to single days are offered only for events that repeat.
  return [
    addition,
    addition,
    change(`changes the ${field}`, stored => stored.copyWith({ [field]: value })),
    change(`changes the ${field}`, stored => stored.copyWith({ [field]: value })),
    change('changes the date', stored =>
      stored.copyWith({ start: stored.start?.addDays(days), end: stored.end?.addDays(days) }),
    ),
    change('adds a reminder', stored =>
      isCelebratedOnce(stored)
        ? stored
        : stored.copyWith({ reminders: [...(stored.reminders ?? []), reminder] }),
    ),
    change('takes a reminder', stored => stored.copyWith({ reminders: stored.reminders?.slice(1) })),
    ...(event.recurrence ? changesOfDays(device, event, value, pick) : []),
    { text: `deletes ${id}`, run: () => events.deleteEvent(id), deleted: id },
  ];
}

function changesOfDays(
  { services }: CloudDevice,
  event: CalendarEvent,
  title: string,
  pick: Pick,
): readonly RandomChange[] {
  const events = services.get(eventManagerKey);
  const needs = seriesNeedsOf(services);
  // An event without a start still needs a date from which its days can be searched.
  const from = event.start ?? DateTime.wall(2025, 1, 1);
  // Takes one of the first six days found within 400 days of the start, which keeps the choice
  // small for a series without end. If none is found, the start stands in.
  const date = pick(daysOfSeries(needs.expander, event, from, from.addDays(400)).slice(0, 6)) ?? from;
  // Half of the choices are a single day, a quarter each the days from there on and the whole
  // series.
  const scope = pick(['single', 'single', 'future', 'all'] as const) ?? 'single';
  const day = { seriesId: event.id, date, scope };
  const text = `${scope} ${date.formatDateKey()} of ${event.id}`;
  // 0 is among them on purpose of the draw: such a move goes through the whole edit of the series
  // while the dates stay as they are.
  const days = pick([0, 1, 7]) ?? 0;
  const change = (what: string, changed: (occurrence: CalendarEvent) => CalendarEvent): RandomChange => ({
    text: `${what} ${text}`,
    run: () => events.change(edit => editEventSeries(edit, needs, day, changed)),
    // When its last day goes, the series goes too.
    deleted: event.id,
  });
  return [
    {
      text: `deletes ${text}`,
      run: () => events.change(edit => deleteFromEventSeries(edit, needs, day)),
      deleted: event.id,
    },
    change('renames', occurrence => occurrence.copyWith({ title })),
    change('moves', occurrence =>
      occurrence.copyWith({ start: occurrence.start?.addDays(days), end: occurrence.end?.addDays(days) }),
    ),
  ];
}

/** All that the user can see of events. */
function eventsOn({ services }: CloudDevice): readonly string[] {
  const calendars = services.get(calendarAccountManagerKey);
  const expander = services.get(recurrenceExpanderKey);
  return services.get(eventManagerKey).events.map(event => {
    // Takes out what needs a form of its own below, and the two times of saving and syncing, which
    // are not printed at all. What remains in `fields` is compared as it is, except `recurrence`,
    // which the cloud's rule replaces in the line.
    const { id, updatedAt, lastSyncAttempt, categoryId, exDates, reminders, ...fields } = event.toDbMap();
    // A day that two devices have changed alone has two ids.
    const name = event.recurrenceId === '' ? id : event.icsUid;
    // Where a rule has two ends, the cloud keeps the first.
    const rule = cloudRecurrenceOf(event, expander);
    // The calendar is shown by name, and as `nothing` if the event points to one that cannot be
    // found.
    const home = calendars.findCalendarCategory(event.categoryId)?.name ?? 'nothing';
    // Sorted as text, here and for the reminders, so that the same entries in another order give
    // the same line.
    const days = (event.exDates ?? []).map(day => day.formatDateKey()).sort();
    const times = (event.reminders ?? []).map(reminder => JSON.stringify(reminder)).sort();
    return `event ${name}: in ${home} without ${days} ringing ${times} ${JSON.stringify({ ...fields, recurrence: rule })}`;
  });
}
