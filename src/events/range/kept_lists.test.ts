/*
 * Compares a long-lived agenda, which keeps its lists between questions, with one opened afresh
 * after each random change. Both read the same event store, but only the kept one has to be told
 * about changes. A difference therefore means that a change was not reported, or that a kept list
 * outlived it.
 */
import { afterEach, expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { randomFrom } from '../../../tests/harness/random.ts';
import type { FrequencyType } from '../../app_state/enumerations.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone, setDeviceTimeZone } from '../../base/time/device_zone.ts';
import { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { deleteFromEventSeries, editEventSeries } from '../series/edit_event_series.ts';
import type { SeriesScope } from '../series/series_item.ts';
import { DetachedEvents } from '../store/detached_events.ts';
import { EventItemSource } from './event_item_source.ts';
import { createAgenda } from './fixtures/create_agenda.ts';

const initialZone = deviceTimeZone();
// The zone belongs to the whole process, so a test that changed it would otherwise affect the
// next.
afterEach(() => setDeviceTimeZone(initialZone));

test.each([1, 2, 3])('after any changes, what is kept shows what a new start would show (%i)', async seed => {
  // All choices come from the seed, so a failing run can be repeated.
  const random = randomFrom(seed);
  const pick = <Value>(values: readonly [Value, ...Value[]]) =>
    values[Math.floor(random() * values.length)] ?? values[0];
  const clock = new ManualClock(DateTime.wall(2024, 3, 8, 9).instant);
  const calendars = { findCalendarCategory: () => null, findAccount: () => null };
  const events = new DetachedEvents(calendars, clock);
  const open = () => {
    const opened = createAgenda([], clock);
    opened.agenda.addSource(new EventItemSource(events));
    return opened;
  };
  const kept = open();
  // This must be in place before the first event is added, or the kept agenda would miss changes.
  events.changes.beforePages(days => kept.changes.report(days));
  const needs = { events, calendars, expander: kept.expander, statutoryDays: new StatutoryDayTable() };

  // Day numbers run from 1 to 180 and carry over into later months, up to 28 June, which matches
  // the six months compared below.
  const randomDay = () => DateTime.wall(2024, 1, 1 + Math.floor(random() * 180), pick([0, 9, 23]));
  const addEvent = () => {
    const start = randomDay();
    // Null stands twice among six values, so about a third of the events do not repeat.
    const frequency = pick<FrequencyType | null>([null, null, 'daily', 'weekly', 'monthly', 'yearly']);
    return events.addEvent(
      new CalendarEvent({
        title: `${random()}`,
        start,
        end: start.addDays(pick([0, 0, 1, 40])),
        allDay: random() < 0.3,
        recurrence: frequency && new RecurrenceRule({ frequency, count: pick([null, 5]) }),
      }),
    );
  };
  // Changes or deletes the first entry of a random day, for that day alone, from it on, or for the
  // whole series. If no stored event is found there, the round passes without a change.
  const changeDay = async () => {
    const day = randomDay();
    const item = events.getEvent(kept.agenda.viewEntriesOfRange(day, day)[0]?.id ?? '');
    if (!item?.start) return;
    const shown = {
      seriesId: events.seriesIdOf(item.id),
      date: item.start,
      scope: pick<SeriesScope>(['single', 'future', 'all']),
    };
    const fields = pick([null, { start: randomDay() }, { startTimezone: 'America/New_York' }]);
    await events.change(edit =>
      fields
        ? editEventSeries(edit, needs, shown, event => event.copyWith(fields))
        : deleteFromEventSeries(edit, needs, shown),
    );
  };
  // A new zone moves events without touching the store, so the kept agenda has to be notified
  // separately. The same goes for calendars.
  const changeZone = () => {
    setDeviceTimeZone(findZone(pick(['Asia/Shanghai', 'Pacific/Auckland'])) ?? initialZone);
    kept.otherChange.notify();
  };
  const changeCalendar = () => {
    kept.calendars.set('default_category_none', { isEnabled: random() < 0.8, color: random() });
    kept.otherChange.notify();
  };

  for (let count = 0; count < 30; count++) await addEvent();
  for (let round = 0; round < 100; round++) {
    // `changeDay` is listed three times, so about half of the rounds edit or delete.
    await pick<() => unknown>([addEvent, changeDay, changeDay, changeDay, changeZone, changeCalendar])();
    const fresh = open();
    // A fresh agenda has its own calendars. Without this copy, colours and hidden calendars would
    // differ for no fault of the kept lists.
    for (const [id, calendar] of kept.calendars) fresh.calendars.set(id, calendar);
    const first = DateTime.wall(2024, pick([1, 2, 3, 4, 5, 6]));
    const [shown, expected] = [kept, fresh].map(({ agenda }) =>
      JSON.stringify(agenda.viewEntriesOfRange(first, first.addDays(30))),
    );
    expect(shown).toBe(expected);
  }
});
