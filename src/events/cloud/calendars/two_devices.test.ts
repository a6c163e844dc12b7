/*
 * Runs two real devices of one account against one service and checks that they end with the same
 * calendars and events. Small builders such as `add`, `change`, `remove` and `plan` return work
 * that is then run on a chosen device; `settle` lets the devices exchange it, and `shownOn` turns
 * the result into short texts. The devices are shared by all tests, so the order of the tests
 * matters: later ones expect the calendars that earlier ones have left.
 */
import { beforeAll, expect, test } from 'vitest';
import { CloudDevice } from '../../../../tests/harness/cloud_device.ts';
import { workApart } from '../../../../tests/harness/pairs.ts';
import { anna, startTwoDevices } from '../../../../tests/harness/two_devices.ts';
import type { Changes } from '../../../base/record/record_fields.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { RecurrenceRule } from '../../../calendar_core/recurrence/recurrence_rule.ts';
import { defaultAccountId, isBuiltInAccountId } from '../../calendars/built_in_calendars.ts';
import { calendarAccountManagerKey } from '../../calendars/calendar_account_manager.ts';
import { CalendarCategory, type CategoryChanges } from '../../calendars/calendar_category.ts';
import { calendarDeleter } from '../../calendars/calendar_deleter.ts';
import { CalendarEvent, type EventFields } from '../../model/calendar_event.ts';
import { changeEventDay } from '../../operations/save_event.ts';
import { eventManagerKey } from '../../store/event_manager.ts';

/**
 * Indexing may give undefined as far as the types know, which is why the builders below have `=
 * ''` for their ids.
 */
const [work, personal, family] = ['work', 'personal', 'family'].map(name => `default_category_${name}`);

const devices = await startTwoDevices();
const { service, a, b } = devices;
beforeAll(() => settle(a, b));

/**
 * One round is not enough: a device sees only what the others have already sent, and what it does
 * in answer, such as moving events or sending a calendar again, needs further rounds to get back.
 */
async function settle(...devices: readonly CloudDevice[]) {
  for (let round = 0; round < 4; round++) for (const device of devices) await device.catchUp();
}

const calendarsOf = ({ services }: CloudDevice) => services.get(calendarAccountManagerKey);
const add =
  (id: string, name = id) =>
  (device: CloudDevice) =>
    calendarsOf(device).addCategory(new CalendarCategory({ id, name, accountId: defaultAccountId }));
const change =
  (id = '', changes: CategoryChanges) =>
  (device: CloudDevice) => {
    const meant = calendarsOf(device).allCalendarCategories.filter(category => category.id === id);
    // The clock moves on first, so the change has a later time than what was done before it.
    device.device.clock.advance(1);
    return calendarsOf(device).updateCategoriesAndSync(meant, category => category.copyWith(changes));
  };
const remove =
  (id = '') =>
  (device: CloudDevice) =>
    calendarDeleter(device.services).deleteCalendarCategory(id);
const plan =
  (id: string, categoryId = '') =>
  (device: CloudDevice) =>
    device.services.get(eventManagerKey).addEvent(new CalendarEvent({ id, title: id, categoryId }));

/** The calendars of the user with what is in them, in their order. */
function shownOn(device: CloudDevice): readonly string[] {
  // A calendar becomes its name followed by the ids of its events, such as '环岛 hotel'; an empty
  // one is its name alone.
  const events = device.services.get(eventManagerKey);
  const calendars = calendarsOf(device).findAccount(defaultAccountId)?.calendars ?? [];
  return calendars.map(({ id, name }) =>
    [name, ...events.eventsOfCategory(id).map(event => event.id)].join(' '),
  );
}

type Work = (device: CloudDevice) => Promise<unknown>;

// Each goes on from what the former has left.
test.each<[string, readonly Work[], readonly Work[], readonly Work[], string]>([
  [
    'different things of one calendar were changed: both hold',
    [add('trip', '旅行'), plan('hotel', 'trip')],
    [change('trip', { name: '环岛' })],
    [change('trip', { color: 0xff4caf50 }), add('tickets', '抢票')],
    '默认, 工作, 个人, 家庭, 环岛 hotel, 抢票',
  ],
  [
    'it was deleted: only what nobody else had of it stays',
    [],
    [remove('trip')],
    [plan('diving', 'trip'), change('trip', { name: '潜水' })],
    '默认 diving, 工作, 个人, 家庭, 抢票',
  ],
  [
    'each has deleted another one that came with the app',
    [],
    [remove(personal)],
    [remove(family)],
    '默认 diving, 工作, 抢票',
  ],
  [
    'one that came with the app was deleted, and holds what nobody else had',
    [plan('old', work)],
    [remove(work)],
    [plan('meeting', work)],
    '默认 diving, 工作 meeting, 抢票',
  ],
])('%s', async (_, before, onA, onB, shown) => {
  // What `before` makes on `a` is settled first, so both devices and the cloud know it. In the
  // second case that makes 'hotel' go with its calendar.
  for (const work of before) await work(a);
  await settle(a, b);
  for (const work of onA) await work(a);
  // Nothing is exchanged between the work on `a` and on `b`, so neither knows of the other's. That
  // is how 'diving' survives the deletion of 'trip': it was still unsent, and moves to the first
  // calendar. 'meeting' keeps its starter alive instead.
  for (const work of onB) await work(b);
  await settle(a, b);
  expect([shownOn(a), shownOn(b)]).toEqual([shown.split(', '), shown.split(', ')]);
  const [here, there] = [a, b].map(device =>
    calendarsOf(device).allCalendarCategories.filter(({ accountId }) => isBuiltInAccountId(accountId)),
  );
  // Calendars without a remoteId are only on one device and may differ, so they are left out of
  // the comparison.
  const inCloud = (calendars: readonly CalendarCategory[] = []) =>
    calendars.filter(({ remoteId }) => remoteId !== '');
  expect(inCloud(there)).toEqual(inCloud(here));
});

test('a new device gets what there is, and no second one of what it came with', async () => {
  await change(work, { name: '公司' })(a);
  await settle(a);
  await using c = await CloudDevice.start(service);
  // 'idea' is planned before the sign-in, in the starter that the new device brings itself. It
  // must end up in the renamed 公司 of the cloud and not in a second calendar.
  await plan('idea', work)(c);
  await c.signIn(...anna);
  await settle(c, a);
  // The order within 公司 differs: each device has its own event first. 个人 and 家庭 are missing
  // because they were deleted in an earlier test.
  expect(shownOn(c)).toEqual(['默认 diving', '公司 idea meeting', '抢票']);
  expect(shownOn(a)).toEqual(['默认 diving', '公司 meeting idea', '抢票']);
});

test('what was lost here has its name again, and keeps it elsewhere', async () => {
  await add('choir', '合唱团')(a);
  await plan('concert', 'choir')(a);
  await settle(a, b);
  const calendars = calendarsOf(b);
  // Filtering the stored list loses the calendar without noting a deletion, so the cloud still has
  // 'choir' while 'gone' was never there.
  await calendars.changeCategories(stored => stored.filter(({ id }) => id !== 'choir'));
  await calendars.recoverCategories(
    ['choir', 'gone'].map(
      id => new CalendarCategory({ id, name: '找回的日历', accountId: defaultAccountId }),
    ),
  );
  // 'choir' gets its real name back from the cloud. 'gone' is unknown there, so it goes up under
  // its placeholder name and reaches `a` too.
  await settle(b, a);
  for (const device of [a, b]) {
    expect(shownOn(device)).toContain('合唱团 concert');
    expect(shownOn(device)).toContain('找回的日历');
  }
});

test('the events of a calendar that was deleted here come with it when it is back', async () => {
  await add('ski')(a);
  await settle(a, b);
  const calendars = calendarsOf(b);
  const ski = calendars.findCalendarCategory('ski');
  if (!ski) throw new Error('It has not come');
  // The deletion is only remembered on `b` and not sent, so `a` still has the calendar and can
  // plan 'slope' in it.
  await calendars.deletedCategories.rememberDeletedCategory(ski);
  await calendars.changeCategories(stored => stored.filter(category => category !== ski));
  await plan('slope', 'ski')(a);
  await settle(a, b);
  // Renaming makes `a` send the calendar again, and with it back on `b` the event that had no
  // calendar there must appear.
  await change('ski', { name: 'snow' })(a);
  await settle(a, b);
  expect(shownOn(b)).toContain('snow slope');
});

test.each([0, 1])('with a calendar goes only what was seen in it, whoever sends first (%i)', async turn => {
  // Both runs use the same devices, so the number of the turn keeps their calendars and events
  // apart.
  const [gym, id] = [`gym${turn}`, (name: string) => `${name}${turn}`];
  const save = (name: string, changes: Changes<EventFields>) =>
    b.services.get(eventManagerKey).saveEvent(id(name), event => event.copyWith(changes));
  await add(gym)(a);
  for (const name of ['seen', 'left']) await plan(id(name), gym)(a);
  await plan(id('moved'))(a);
  const start = DateTime.wall(2025, 6, 6);
  const recurrence = new RecurrenceRule({ frequency: 'weekly' });
  const eventsOf = ({ services }: CloudDevice) => services.get(eventManagerKey);
  // The series has the calendar's name as its title, so what is left of it can be found below
  // whatever its id is.
  await eventsOf(a).addEvent(
    new CalendarEvent({ id: id('weekly'), title: gym, start, recurrence, categoryId: gym }),
  );
  await settle(a, b);
  // While `a` deletes the calendar, `b` adds an event, moves one in, moves one out and changes the
  // day 13 June of the series. Only 'seen' and the rest of the series were left untouched, so only
  // they may go.
  await workApart(devices, turn === 0 ? [a, b] : [b, a], async () => {
    await remove(gym)(a);
    await plan(id('new'), gym)(b);
    await save('moved', { categoryId: gym });
    await save('left', { categoryId: 'default_category_none' });
    const day = { seriesId: id('weekly'), date: start.addDays(7), scope: 'single' } as const;
    await changeEventDay(b.services, day, event => event.copyWith({ location: 'pool' }));
  });
  // This device starts with nothing of its own from the test, so it shows what the cloud itself
  // has kept.
  await using c = await CloudDevice.start(service);
  await c.signIn(...anna);
  await devices.settle(c);
  for (const device of [a, b, c]) {
    // The first calendar also holds events of earlier tests, such as 'diving'; the pattern keeps
    // only the names ending in this turn's number. They are sorted because the devices may list
    // them in different orders.
    const [first = ''] = shownOn(device);
    expect(
      first
        .split(' ')
        .filter(name => new RegExp(`^[a-z]+${turn}$`).test(name))
        .sort(),
    ).toEqual([id('left'), id('moved'), id('new')]);
    expect(shownOn(device).join()).not.toMatch(/gym|seen/);
    // Of the weekly series just the changed day stays, as a single event with its new place.
    const ofSeries = eventsOf(device).events.filter(({ title }) => title === gym);
    expect(ofSeries.map(({ location }) => location)).toEqual(['pool']);
  }
});
