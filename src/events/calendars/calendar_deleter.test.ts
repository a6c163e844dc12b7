import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { type ChangeEffects, noEffects } from '../../app_state/effects.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { CalendarAccount } from './calendar_account.ts';
import { CalendarAccountManager } from './calendar_account_manager.ts';
import { CalendarCategory } from './calendar_category.ts';
import { CalendarDeleter } from './calendar_deleter.ts';
import type { CategoryEvents } from './category_events.ts';

let device: TestDevice;
let calendars: CalendarAccountManager;
let deleter: CalendarDeleter;
/** What has happened, in its order. */
let steps: string[];
let events: CalendarEvent[];

/**
 * Deleting and moving assign a new array, so a list handed out earlier by `eventsOfCategory` stays
 * as it was. Moves are not written to `steps`; a test that needs their place in the order must spy
 * on them.
 */
const store: CategoryEvents = {
  async whenLoaded() {},
  eventsOfCategory: categoryId => events.filter(event => event.categoryId === categoryId),
  async deleteEventsOfCategory(categoryId, isMeant = () => true) {
    // Written even when no event matches, so a second sweep over an emptied calendar shows up as a
    // second step.
    steps.push(`delete events of ${categoryId}`);
    // An event stays if it is in another calendar or is not meant; without `isMeant`, all in the
    // calendar go.
    events = events.filter(event => event.categoryId !== categoryId || !isMeant(event));
  },
  async moveEventsToCategory(fromId, toId, isMeant = () => true) {
    events = events.map(event =>
      event.categoryId === fromId && isMeant(event) ? event.copyWith({ categoryId: toId }) : event,
    );
  },
};

const effects: ChangeEffects = {
  ...noEffects,
  async queue(changes) {
    for (const { operation, record, deletedEventRemoteIds = [] } of changes) {
      const { id, ctag } = record as CalendarCategory;
      // Empty parts are dropped: a calendar without a `ctag` and with one deleted event '7' gives
      // 'queue delete default_category_work 7', without a double space.
      steps.push([`queue ${operation} ${id}`, ctag, ...deletedEventRemoteIds].filter(Boolean).join(' '));
    }
  },
  async cancelCalendarSyncTasks(accountId, categoryIds) {
    steps.push(`cancel ${accountId} ${categoryIds}`);
  },
};

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  device = await createTestDevice();
  // The manager and the deleter share `effects`, so what either of them queues lands in the same
  // `steps`.
  calendars = new CalendarAccountManager(device, effects);
  deleter = new CalendarDeleter(calendars, store, effects);
  steps = [];
  events = [];
  await calendars.load();
});
afterEach(async () => {
  // `store` and `effects` outlive a test, so a spy left on them would reach into the next one.
  vi.restoreAllMocks();
  await device.dispose();
});

const signIn = (id: number) => device.preferences.write({ auth_user_info: JSON.stringify({ id }) });
const isThere = (id: string) => calendars.findCalendarCategory(id) !== null;

/**
 * Events with these fields count as known to the cloud. Those created without them are treated as
 * unsynced, which decides whether they are deleted, moved or queued one by one.
 */
const synced = { remoteId: '7', syncStatus: 'synced' } as const;

async function addCalendar(id: string, name: string, remoteId = ''): Promise<void> {
  await calendars.addCategory(new CalendarCategory({ id, name, remoteId, accountId: 'default_account' }));
  // Forgets what adding the calendar has queued, so that `steps` begins with the deletion.
  steps = [];
}

/**
 * The three lists that remember deletions, in the order names, cloud ids, starter ids; null where
 * a list was not written.
 */
function deletedLists() {
  const read = (list: string) => device.preferences.getStrings(`deleted_calendar_category_${list}_v1`);
  return [read('names'), read('remote_ids'), read('stable_ids')];
}

test('a deleted starter takes its events along, here and in the cloud, and does not come back', async () => {
  await signIn(42);
  events = [
    new CalendarEvent({ categoryId: 'default_category_work', ...synced }),
    new CalendarEvent({ id: 'new', categoryId: 'default_category_work' }),
    new CalendarEvent({}),
  ];
  // Stands in for the last sweep of `deleteCategory`, to show that it comes after the calendar is
  // gone and the starter's id is queued.
  vi.spyOn(store, 'moveEventsToCategory').mockImplementationOnce(
    async () => void steps.push('move late events'),
  );
  // The second call starts before the first has ended and gets the same promise: both are true,
  // yet each step appears once.
  const deletions = [1, 2].map(() => deleter.deleteCalendarCategory('default_category_work'));
  expect(await Promise.all(deletions)).toEqual([true, true]);
  expect(steps).toEqual([
    // The cloud may have got this event already, or have it in another calendar.
    'queue delete new',
    'queue delete default_category_work 7',
    'delete events of default_category_work',
    'queue create default_category_none {"version":1,"deletedMutableStarterIds":["default_category_work"]}',
    'move late events',
  ]);
  expect(deletedLists()).toEqual([
    ['user:42::default_account::工作'],
    null,
    ['user:42::default_account::default_category_work'],
  ]);
  // The event left is the third, which was created without the calendar's id.
  expect([isThere('default_category_work'), events.length]).toEqual([false, 1]);
  expect(await deleter.deleteCalendarCategory('default_category_work')).toBe(false);
  // This calendar exists, so the refusal comes from `isDeletable`, not from a failed search as in
  // the line above.
  expect(await deleter.deleteCalendarCategory('default_category_none')).toBe(false);
});

test('for whoever is signed out, only the default calendar remembers deleted starters', async () => {
  await addCalendar('x', '旅行', '9');
  for (const id of ['x', 'default_category_work', 'default_category_family'])
    await deleter.deleteCalendarCategory(id);
  // The user's own calendar is remembered by name and cloud id. The two starters leave nothing in
  // the lists; their ids are in the marker below, 'family' first although 'work' was deleted
  // before it.
  expect(deletedLists()).toEqual([['default_account::旅行'], ['default_account::9'], null]);
  const marker =
    '{"version":1,"deletedMutableStarterIds":["default_category_family","default_category_work"]}';
  expect(calendars.findCalendarCategory('default_category_none')?.ctag).toBe(marker);
});

test('a start ends a deletion that waits for the cloud, but deletes nothing for its name, and nothing that exists here only', async () => {
  await signIn(42);
  await addCalendar('deleted', '旅行', '9');
  await deleter.deleteCalendarCategory('deleted');
  await addCalendar('same name', '旅行');
  await addCalendar('tickets', '抢票');
  // With an empty name, what ties it to the deleted calendar is the cloud id '9'.
  const returned = new CalendarCategory({
    id: 'returned',
    name: '',
    remoteId: '9',
    accountId: 'default_account',
  });
  const comeBack = (id: string) =>
    calendars.updateAccount('default_account', account =>
      account.copyWith({ calendars: [...account.calendars, returned.copyWith({ id })] }),
    );
  await comeBack('returned');
  await comeBack('returned with news');
  await comeBack('in use');
  events = [
    new CalendarEvent({ categoryId: 'returned', ...synced }),
    new CalendarEvent({ categoryId: 'returned with news' }),
    new CalendarEvent({ categoryId: 'in use', ...synced }),
  ];
  // A deletion counts as queued for the two 'returned' ids. 'in use' has a cloud id and none
  // queued, so its marks are cleared and it stays.
  await deleter.cleanupCategories(id => id.startsWith('returned'));
  const left = ['same name', 'tickets', 'returned', 'returned with news', 'in use'].filter(isThere);
  expect(left).toEqual(['same name', 'tickets', 'in use']);
  // The synced event of 'returned' went with it, while the unsynced one of 'returned with news'
  // was moved to the default calendar first.
  expect(events.map(({ categoryId }) => categoryId)).toEqual(['default_category_none', 'in use']);
});

test('a starter that came twice becomes one, with all events and the cloud id', async () => {
  // 'x' comes after the starter of the same name, and `joinStarters` keeps the first it meets.
  // That one has no cloud id yet, so it takes over '9'.
  await calendars.updateAccount('default_account', account =>
    account.copyWith({
      calendars: [
        ...account.calendars,
        new CalendarCategory({ id: 'x', name: '工作', isSystem: true, remoteId: '9', accountId: account.id }),
      ],
    }),
  );
  events = [new CalendarEvent({ categoryId: 'x' })];
  await deleter.cleanupCategories(() => true);
  expect(isThere('x')).toBe(false);
  expect(calendars.findCalendarCategory('default_category_work')?.remoteId).toBe('9');
  expect(events[0]?.categoryId).toBe('default_category_work');
});

test('a deletion that cannot be queued deletes nothing, at the next start neither', async () => {
  await addCalendar('x', '旅行', '9');
  events = [new CalendarEvent({ categoryId: 'x', ...synced })];
  // Queuing fails before any event is deleted, and `queueDeletion` then takes back its mark.
  // Without that, the cleanup below would find 'x' marked and delete it after all.
  vi.spyOn(effects, 'queue').mockRejectedValueOnce(new Error('disk full'));
  await expect(deleter.deleteCalendarCategory('x')).rejects.toThrow('disk full');
  await deleter.cleanupCategories(() => true);
  expect([isThere('x'), events.length]).toEqual([true, 1]);
});

test.each([
  ['default_account', ['default_category_none']],
  ['subscription_account', []],
])('what comes into a calendar of %s while it goes is in %s', async (accountId, categoryIds) => {
  await calendars.addCategory(new CalendarCategory({ id: 'x', name: '旅行', accountId }));
  // The first sweep leaves an event that arrived late. The second sweep then moves it to the
  // default calendar for a built-in account, or deletes it for any other.
  vi.spyOn(store, 'deleteEventsOfCategory').mockImplementationOnce(async categoryId => {
    events = [new CalendarEvent({ categoryId })];
  });
  await deleter.deleteCalendarCategory('x');
  expect(events.map(({ categoryId }) => categoryId)).toEqual(categoryIds);
});

test('what is saved into a calendar while a deletion from elsewhere is carried out stays', async () => {
  await addCalendar('x', '旅行', '9');
  const category = calendars.findCalendarCategory('x') as CalendarCategory;
  events = [new CalendarEvent({ categoryId: 'x', ...synced })];
  // `requireStored` runs after `deleteAllSent` has moved the unsynced events, so this one misses
  // that move. The deletion spares it because `syncToServer` is off, and the last sweep brings it
  // to the default calendar.
  vi.spyOn(calendars, 'requireStored').mockImplementationOnce(async () => {
    events.push(new CalendarEvent({ categoryId: 'x' }));
  });
  await deleter.deleteAllSent(category, { syncToServer: false });
  expect(events.map(({ categoryId }) => categoryId)).toEqual(['default_category_none']);
});

test('events stay while their calendars cannot be read', async () => {
  const database = await device.openFile('accounts.db');
  await database.execute("UPDATE accounts SET calendars = 'damaged' WHERE id = 'default_account'");
  vi.spyOn(console, 'error').mockReturnValue();
  // The accounts were already loaded before the test, so the damaged row is noticed only by
  // loading again.
  await calendars.load();
  events = [new CalendarEvent({ categoryId: 'default_category_work' })];
  await expect(deleter.deleteCalendarCategory('default_category_work')).rejects.toThrow('default_account');
  // No steps: the error comes before anything is queued or deleted.
  expect([steps, events.length]).toEqual([[], 1]);
});

test('before the cloud hears of a deletion, it has happened here', async () => {
  await addCalendar('x', '旅行', '9');
  const category = calendars.findCalendarCategory('x') as CalendarCategory;
  // Nothing has marked 'x' as deleted yet, so it stays.
  await deleter.ensureLocalCategoryDeletion(category);
  expect(isThere('x')).toBe(true);

  await calendars.deletedCategories.rememberDeletedCategory(category);
  // Cloud id '10' is not the stored '9', so this deletion is taken to mean another calendar,
  // despite the mark.
  await deleter.ensureLocalCategoryDeletion(category.copyWith({ remoteId: '10' }));
  expect(isThere('x')).toBe(true);
  await deleter.ensureLocalCategoryDeletion(category);
  expect([isThere('x'), steps]).toEqual([false, ['delete events of x']]);

  await addCalendar('x', '旅行', '9');
  // Not awaited on purpose: the running deletion is registered before the call returns, so the
  // next line finds it and waits for it.
  void deleter.deleteCalendarCategory('x');
  await deleter.ensureLocalCategoryDeletion(category);
  expect(isThere('x')).toBe(false);
});

test('the events of a calendar that several accounts show go with the last of them', async () => {
  for (const accountId of ['hers', 'his', 'ours']) {
    const family = new CalendarCategory({ id: 'google:family', name: '家庭', accountId });
    await calendars.addAccount(
      new CalendarAccount({ id: accountId, type: 'google', displayName: '', calendars: [family] }),
    );
  }
  events = [new CalendarEvent({ categoryId: 'google:family', ...synced })];
  // Two other accounts still show the calendar, so its events stay; after 'his' is gone, 'ours'
  // still does.
  await deleter.deleteCalendarCategory('google:family', { accountId: 'hers' });
  await deleter.deleteAccount('his');
  expect(events).toHaveLength(1);
  await deleter.deleteAccount('ours');
  expect(events).toEqual([]);
});

test('an account goes with its events, and a sync that ends late does not bring it back', async () => {
  const categories = ['a', 'b'].map(id => new CalendarCategory({ id, name: id, accountId: 'nas' }));
  const nas = new CalendarAccount({ id: 'nas', type: 'caldav', displayName: 'NAS', calendars: categories });
  await calendars.addAccount(nas);
  events = categories.map(({ id }) => new CalendarEvent({ categoryId: id, ...synced }));
  await deleter.deleteCalendarCategory('a');
  // The second deletion is the sweep for late events, which runs for accounts that are not built
  // in, too.
  expect(steps).toEqual(['cancel nas a', 'delete events of a', 'delete events of a']);
  steps = [];
  expect(deletedLists()).toEqual([null, null, null]);

  const deletion = deleter.deleteAccount('nas');
  // Plays the late sync: `nas` is the account as it was at first, with 'a' still in it. The
  // deletion has already settled on 'b' and removes the account at its end.
  await calendars.updateAccount('nas', () => nas);
  // The second deletion of 'nas' returns at once because the first is under way, and a preset
  // account is refused.
  await Promise.all([deletion, deleter.deleteAccount('nas'), deleter.deleteAccount('default_account')]);
  expect(steps).toEqual(['cancel nas b', 'delete events of b']);
  expect(calendars.accounts.map(({ id }) => id)).toEqual([
    'default_account',
    'special_account',
    'subscription_account',
  ]);
  expect(events).toEqual([]);
});
