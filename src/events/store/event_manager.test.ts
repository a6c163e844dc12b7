/*
 * Checks that the event manager keeps memory, the file and the effects of a change in step, from
 * single edits to imports, sync answers and mass deletions. Each test opens the events on a fresh
 * device. `restart` reopens that device with a new manager, so what is found afterwards has come
 * from storage. Effects arrive in `log` as short texts for reminders, the sending queue and usage
 * reports; tests compare it whole or by prefix, and empty it where earlier steps would blur the
 * result.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { noEffects } from '../../app_state/effects.ts';
import type { CalendarAccountType } from '../../app_state/enumerations.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { CalendarAccount } from '../calendars/calendar_account.ts';
import { CalendarAccountManager } from '../calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../calendars/calendar_category.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { AnniversaryMilestones } from '../special_days/anniversary_milestones.ts';
import { EventDatabase } from './event_database.ts';
import type { EventManager } from './event_manager.ts';
import { openEvents } from './fixtures/test_events.ts';
import { MissingCalendarError } from './missing_calendar_error.ts';

let device: TestDevice;
let events: EventManager;
let log: string[];

beforeEach(async () => {
  device = await createTestDevice();
  await start();
});
afterEach(() => device.dispose());

async function start(): Promise<void> {
  // Replaces `log` too, so after a restart it holds nothing from before.
  ({ events, log } = await openEvents(device));
}

async function restart(): Promise<void> {
  // The reopened device must be in place before `start`, which opens the events from it, and it is
  // the one disposed at the end.
  device = await device.reopen();
  await start();
}

const categoryId = 'default_category_work';
/**
 * A weekly series whose second day, 27 June, is excluded.
 */
const meeting = new CalendarEvent({
  id: 'meeting',
  categoryId,
  title: '周会',
  description: '带电脑',
  start: DateTime.wall(2025, 6, 20, 10),
  end: DateTime.wall(2025, 6, 20, 11),
  recurrence: new RecurrenceRule({ frequency: 'weekly' }),
  exDates: [DateTime.wall(2025, 6, 27, 10)],
  recurrenceIdDate: DateTime.wall(2025, 6, 20),
});

test('a change lasts, also where it cleared something', async () => {
  await events.addEvent(meeting);
  await restart();
  // Adding sets both times and the mark for sending; every other field must come back as it was
  // given.
  expect(events.getEvent('meeting')?.toDbMap()).toEqual(
    meeting
      .copyWith({ createdAt: device.clock.now, updatedAt: device.clock.now, needsCloudSync: true })
      .toDbMap(),
  );

  device.clock.advance(60_000);
  // In `copyWith` null clears a field, while one that is left out, such as the title, keeps its
  // value.
  await events.saveEvent('meeting', event =>
    event.copyWith({ description: null, recurrence: null, exDates: null }),
  );
  await restart();
  expect(events.getEvent('meeting')).toMatchObject({
    title: '周会',
    description: null,
    recurrence: null,
    exDates: null,
    updatedAt: device.clock.now,
  });

  await events.deleteEvent('meeting');
  await restart();
  expect(events.events).toEqual([]);
});

test('changes made at the same time all start from what is stored', async () => {
  await events.addEvent(meeting);
  // Both calls are made before either is done. If they started from the same copy, the second
  // would wipe out the star of the first.
  await Promise.all([
    events.saveEvent('meeting', event => event.copyWith({ star: true })),
    events.saveEvent('meeting', event => event.copyWith({ title: '例会' })),
  ]);
  expect(events.getEvent('meeting')).toMatchObject({ star: true, title: '例会' });
  expect(await events.saveEvent('unknown', event => event)).toBeNull();
});

test('before the window goes, all changes made so far are stored', async () => {
  // Not awaited here, so that the waiting falls to `finishWrites`.
  void events.addEvent(meeting);
  await events.finishWrites();
  expect(events.events).toHaveLength(1);
});

test('what cannot be stored fails and changes nothing', async () => {
  const storage = new EventDatabase(device.databases);
  ({ events, log } = await openEvents(device, storage));
  await events.addEvent(meeting);
  // Drops the entries of the first event, so that the failing change alone would show up.
  log.length = 0;

  // Only the next write fails; later ones reach the file again.
  vi.spyOn(storage, 'write').mockRejectedValueOnce(new Error('disk full'));
  const changed = events.change(edit => {
    edit.saveEvent('meeting', event => event.copyWith({ title: '例会' }));
    edit.addEvent(new CalendarEvent({ id: 'other' }));
  });
  await expect(changed).rejects.toThrow('disk full');
  // Memory follows after the write, so neither the new title nor the event `other` may appear.
  expect(events.events.map(({ title }) => title)).toEqual(['周会']);
  expect(log).toEqual([]);

  // A failed change must not hold up those that come after it.
  await events.saveEvent('meeting', event => event.copyWith({ title: '例会' }));
  expect(events.getEvent('meeting')?.title).toBe('例会');
});

test('a draft is only in memory until it is saved', async () => {
  await events.addEvent(new CalendarEvent({ id: 'draft', categoryId, isDraft: true }));
  expect(events.getEvent('draft')?.syncStatus).toBe('localOnly');
  // Drafts are left out of the lasting changes, so nothing is stored, queued, planned or counted.
  expect(log).toEqual([]);
  await restart();
  expect(events.events).toEqual([]);

  await events.addEvent(new CalendarEvent({ id: 'draft', categoryId, isDraft: true }));
  // Saving ends the draft. As it was never stored, it goes out as a creation and not as an update.
  await events.saveEvent('draft', event => event.copyWith({ title: '面试' }));
  // The cloud does not have the calendar yet either.
  expect(log).toEqual([
    'reminders draft',
    `queue create ${categoryId}`,
    'queue create draft',
    'usage create_event',
  ]);
  await restart();
  expect(events.getEvent('draft')).toMatchObject({ title: '面试', isDraft: false, syncStatus: 'pending' });
});

// Each row gives the kind of account, settings of its calendar, and whether changes are sent.
test.each<[CalendarAccountType | 'cloud', { isWritable?: boolean }, boolean]>([
  ['cloud', {}, true],
  ['local', {}, false],
  ['subscription', {}, false],
  ['caldav', {}, true],
  ['caldav', { isWritable: false }, false],
  ['google', {}, true],
])('events of a calendar are sent where it belongs: %s %j', async (type, calendar, isSent) => {
  const id = type === 'cloud' ? categoryId : 'outside';
  if (type !== 'cloud') {
    const category = new CalendarCategory({ id, name: '外部', accountId: 'account', ...calendar });
    const account = new CalendarAccount({ id: 'account', type, displayName: '', calendars: [category] });
    await new CalendarAccountManager(device, noEffects).addAccount(account);
    // Opens the events again now that the account is stored; an event in a calendar that is not
    // known would be refused.
    await start();
  }
  await events.addEvent(new CalendarEvent({ id: 'event', categoryId: id, syncStatus: 'synced' }));
  // The event arrives as synced. Only where the calendar sends changes does adding it set the mark
  // for sending.
  expect(events.getEvent('event')?.syncStatus).toBe(isSent ? 'pending' : 'synced');
  await events.saveEvent('event', event => event.copyWith({ star: true }));
  await events.deleteEvent('event');
  // Matches entries of the event alone, since the queue may also hold the creation of its
  // calendar.
  const sent = log.filter(entry => /^queue .* event$/.test(entry));
  expect(sent).toEqual(isSent ? ['queue create event', 'queue update event', 'queue delete event'] : []);
});

test('what came from elsewhere is stored as it is and not sent back', async () => {
  // Without `sync` no marks are set and nothing is queued; without `touch` the time of change
  // stays that of the pulled event.
  const fromCloud = { sync: false, touch: false };
  const pulled = meeting.copyWith({ remoteId: '17', syncStatus: 'synced', updatedAt: DateTime.wall(2025) });
  await events.addEvent(pulled, fromCloud);
  await events.saveEvent('meeting', event => event.copyWith({ title: '例会' }), fromCloud);
  expect(events.findByRemoteId(' 17 ')).toMatchObject({
    title: '例会',
    syncStatus: 'synced',
    needsCloudSync: false,
    updatedAt: DateTime.wall(2025),
  });
  await events.deleteEvent('meeting', { sync: false });
  // Adding, saving and deleting each plan reminders anew, even though nothing is queued or
  // counted.
  expect(log).toEqual(['reminders meeting', 'reminders meeting', 'reminders meeting']);
});

test('an answer of the server leaves alone what has changed since it was asked', async () => {
  await events.addEvent(meeting);
  const sent = events.getEvent('meeting') ?? meeting;
  // Built from the event as it was sent, so it still carries the old title.
  const answer = sent.copyWith({ remoteId: '17', syncStatus: 'synced', needsCloudSync: false });
  device.clock.advance(1000);
  await events.saveEvent('meeting', event => event.copyWith({ title: '例会' }));
  // The second answer belongs to no stored event. It is passed over and must not create one.
  await events.applySyncStates([answer, answer.copyWith({ id: 'deleted meanwhile' })]);
  await restart();
  expect(events.events).toHaveLength(1);
  // The remote id is taken over, but the event stays pending, because the new title has not been
  // sent yet.
  expect(events.findByRemoteId('17')).toMatchObject({
    title: '例会',
    syncStatus: 'pending',
    needsCloudSync: true,
  });

  const upToDate = events.getEvent('meeting') ?? meeting;
  // This answer is based on the event as it is now, so its state is accepted.
  await events.applySyncStates([upToDate.copyWith({ syncStatus: 'synced', needsCloudSync: false })]);
  expect(events.getEvent('meeting')).toMatchObject({ syncStatus: 'synced', needsCloudSync: false });
});

test('copies with one remote id are told apart by their calendar', async () => {
  const otherId = 'default_category_family';
  const copy = (id: string, category: string) =>
    new CalendarEvent({ id, categoryId: category, remoteId: 'uid-1' });
  await events.addEventList([copy('a', categoryId), copy('b', otherId)], { sync: false });
  expect(events.findByRemoteId('uid-1')?.id).toBe('b');
  // The index by remote id points to `b`, so `a` is found by going through the events of its
  // calendar.
  expect(events.findByRemoteIdInCategory(' uid-1 ', categoryId)?.id).toBe('a');
  // An empty id must find nothing, or it would match events that have no remote id.
  expect(events.findByRemoteIdInCategory('', categoryId)).toBeNull();
  await events.moveEventsToCategory(categoryId, otherId);
  expect(events.eventsOfCategory(categoryId)).toEqual([]);
  await events.deleteEventsOfCategory(otherId);
  // Both copies were in the second calendar after the move. Deleting them must clear the index by
  // remote id as well.
  expect([events.events, events.findByRemoteId('uid-1')]).toEqual([[], null]);
});

test('an import is one change, and repeating it makes no second event anywhere', async () => {
  const imported = Array.from({ length: 700 }, (_, number) => new CalendarEvent({ id: `event-${number}` }));
  // Has the id of a computed milestone, which `addEvent` leaves out. The count of 700 further down
  // would give it away.
  const milestone = new CalendarEvent({ id: 'a__2025-06-20__milestone_100' });
  await events.addEventList([...imported, milestone], { categoryId });
  // 700 events in one change plan reminders once.
  expect(log.filter(entry => entry.startsWith('reminders'))).toHaveLength(1);
  expect(log.filter(entry => entry.startsWith('queue create event'))).toHaveLength(700);

  await restart();
  // Stands for an answer of the server that gives the first event its remote id.
  await events.applySyncStates(events.events.slice(0, 1).map(event => event.copyWith({ remoteId: '17' })));
  await events.addEventList(imported, { categoryId });
  // The log is new since the restart and so covers the second import alone: replaced events are
  // not sent again.
  expect(log.filter(entry => entry.startsWith('queue'))).toEqual([]);
  expect(events.eventsOfCategory(categoryId)).toHaveLength(700);
  // The imported copy has no remote id, so the stored one must outlast the replacement.
  expect(events.findByRemoteId('17')?.id).toBe('event-0');
});

test('a mass deletion that is called off keeps what it has done so far', async () => {
  await events.addEventList([meeting, meeting.copyWith({ id: 'lunch' }), meeting.copyWith({ id: 'party' })]);
  let asked = 0;
  const ids = ['meeting', 'unknown', 'lunch', 'party'];
  // Asked before each id, unknown ones included: no for `meeting` and `unknown`, yes for `lunch`.
  // One event is deleted by then.
  const deletion = events.deleteEvents(ids, { isCancelled: () => ++asked > 2 });
  // The error comes after the change is stored, so the deletion of `meeting` survives the restart.
  await expect(deletion).rejects.toThrow('账号已变化，清理进度已保留');
  await restart();
  expect(events.events.map(({ id }) => id)).toEqual(['lunch', 'party']);
  // The same list can be run again, as ids that are gone are skipped.
  await events.deleteEvents(ids);
  expect(events.events).toEqual([]);
});

test('nothing is saved into a calendar that was deleted meanwhile', async () => {
  await events.addEvent(meeting);
  // The check for missing calendars runs before anything is written, so the event stays in its old
  // calendar.
  const moved = events.saveEvent('meeting', event => event.copyWith({ categoryId: 'deleted' }));
  await expect(moved).rejects.toThrow(MissingCalendarError);
  await expect(events.addEvent(new CalendarEvent({ categoryId: 'deleted' }))).rejects.toThrow();
  expect(events.events.map(event => event.categoryId)).toEqual([categoryId]);
});

test('the id of a shown day deletes its series, unless that day is stored itself', async () => {
  // Carries the id of the occurrence on 4 July, two weeks after the start, but is stored as an
  // event of its own.
  const changedDay = new CalendarEvent({ id: 'meeting__2025-07-04', title: '改期' });
  await events.addEventList([meeting, changedDay]);
  await events.deleteEvent('meeting__2025-07-04');
  expect(events.events.map(({ id }) => id)).toEqual(['meeting']);
  // With the stored day gone, the same id stands for an occurrence, and the series is deleted.
  await events.deleteEvent('meeting__2025-07-04');
  expect(events.events).toEqual([]);
});

test('a deleted milestone leaves its anniversary in place', async () => {
  const milestones = new AnniversaryMilestones({
    enabled: true,
    nodes: [
      { days: 100, label: '百日' },
      { days: 1000, label: '千日' },
    ],
  });
  const specialData = new SpecialDateData({ type: 'anniversary', anniversary: milestones.toJson() });
  const start = DateTime.wall(2025, 1, 1);
  await events.addEvent(new CalendarEvent({ id: 'wedding', start, allDay: true, specialData }));

  // The id is made of the anniversary, the day and the count: 1 January plus 100 days is 11 April
  // 2025, plus 1000 days is 28 September 2027.
  await events.deleteEvent('wedding__2025-04-11__milestone_100');
  expect(events.getEvent('wedding__2025-04-11__milestone_100')).toBeNull();
  expect(events.getEvent('wedding__2027-09-28__milestone_1000')?.title).toContain('千日');
  // Taking out the last milestone also switches milestones off.
  await events.deleteEvent('wedding__2027-09-28__milestone_1000');
  expect(AnniversaryMilestones.fromItem(events.getEvent('wedding'))).toMatchObject({
    enabled: false,
    nodes: [],
  });
});

test('all reminders are planned some time after the start', async () => {
  await events.addEventList([meeting, meeting.copyWith({ id: 'deleted' })]);
  await restart();
  // The ids are gathered when the delay is over, so an event deleted before that is no longer
  // planned.
  await events.deleteEvent('deleted', { sync: false });
  log.length = 0;
  // The delay is 6000 ms: nothing happens after 5999, and the next millisecond brings the plan.
  device.clock.advance(5999);
  expect(log).toEqual([]);
  device.clock.advance(1);
  expect(log).toEqual(['reminders meeting']);
});
