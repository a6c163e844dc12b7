/*
 * Queues three changes to one weekly event without awaiting each in turn, then checks their
 * results together. The first makes a day an event of its own, so the deletion after it has to
 * find an event that was not stored when the changes were requested.
 */
import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { noEffects } from '../../app_state/effects.ts';
import { CalendarAccountManager } from '../calendars/calendar_account_manager.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { openEvents } from '../store/fixtures/test_events.ts';
import { deleteFromEventSeries, editEventSeries } from './edit_event_series.ts';
import { at, ruleOf, seriesContext } from './fixtures/series.ts';

test('a series takes along the day that was changed while its deletion waited', async () => {
  await using device = await createTestDevice();
  const calendars = new CalendarAccountManager(device, noEffects);
  const { events } = await openEvents(device);
  // Passes the store, not its current list: applyTo reads the list only when a change runs, and so
  // sees the detached 10 March.
  const needs = { ...seriesContext, events, calendars };
  await events.addEvent(
    new CalendarEvent({
      id: 'weekly',
      categoryId: 'default_category_work',
      start: at('2025-03-03T09:00'),
      recurrence: ruleOf({ frequency: 'weekly' }),
    }),
  );
  const day = (date: string) => ({ seriesId: 'weekly', date: at(date) });
  const changes = [
    events.change(edit =>
      editEventSeries(edit, needs, { ...day('2025-03-10'), scope: 'single' }, event =>
        event.copyWith({ title: 'Guests' }),
      ),
    ),
    events.change(edit => {
      deleteFromEventSeries(edit, needs, { ...day('2025-03-17'), scope: 'single' });
      // Works on the series as the line above left it, because applyTo lays the edit's pending
      // changes over the stored events.
      return deleteFromEventSeries(edit, needs, { ...day('2025-03-03'), scope: 'all' });
    }),
    events.change(edit => deleteFromEventSeries(edit, needs, { ...day('2025-03-24'), scope: 'single' })),
  ];
  // The last is false because getEvent no longer finds the series.
  expect(await Promise.all(changes)).toEqual([true, true, false]);
  // Empty only if the "Guests" day went too.
  expect(events.events).toEqual([]);
});
