/*
 * Takes a manager without storage through replacing, editing and deleting, and checks that its
 * lookups in memory follow.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { DetachedEvents } from './detached_events.ts';

test('events of a preview can be changed and replaced without a database', async () => {
  const calendars = { findCalendarCategory: () => null, findAccount: () => null };
  const events = new DetachedEvents(calendars, new ManualClock(0));
  events.replaceAll([new CalendarEvent({ id: 'a' }), new CalendarEvent({ id: 'b', remoteId: '1' })]);
  await events.saveEvent('a', event => event.copyWith({ title: '面试' }));
  await events.deleteEvent('b');
  expect(events.events.map(({ title }) => title)).toEqual(['面试']);
  events.replaceAll([]);
  // Replacing must clear the lookup by remote id as well as the one by id, or replaced events
  // could still be found.
  expect([events.getEvent('a'), events.findByRemoteId('1')]).toEqual([null, null]);
});
