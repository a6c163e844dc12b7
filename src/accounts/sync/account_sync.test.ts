/*
 * Runs AccountSync, pullWhenSwitchedOn and RefreshSchedule against fake servers and a clock that
 * moves only when a test moves it. The two fake clients write each request into `asked`, then let
 * `atServer` delay it, fail it or change something in the middle of it. A test sets `atServer` or
 * `isPaused`, starts a fetch, and compares `asked` and `marks` with what it expects. `beforeEach`
 * builds this shared state anew, so no day, mark or request carries over from one test to the
 * next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { noEffects } from '../../app_state/effects.ts';
import { CalendarMoveLock } from '../../cloud/calendar_move_lock.ts';
import { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { CalendarAccountManager } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { SyncMarks } from '../../events/calendars/sync_marks.ts';
import { HttpError } from '../../platform/http.ts';
import { AccountSync } from './account_sync.ts';
import type { SyncRun } from './outside_client.ts';
import { RefreshSchedule } from './refresh_schedule.ts';
import { pullWhenSwitchedOn } from './switched_on.ts';

const minute = 60_000;

let device: TestDevice;
let calendars: CalendarAccountManager;
let sync: AccountSync;
let marks: SyncMarks;
let isPaused: boolean;
/** What the servers were asked, in this order. */
let asked: string[];
/** What happens at a server before it answers. */
let atServer: (name: string) => unknown;

beforeEach(async () => {
  for (const level of ['info', 'warn'] as const) vi.spyOn(console, level).mockReturnValue();
  device = await createTestDevice();
  calendars = new CalendarAccountManager(device, noEffects);
  await calendars.load();
  marks = new SyncMarks();
  const moves = new CalendarMoveLock();
  const { clock, preferences } = device;
  // `isPaused` is passed as a function that reads the variable at each call, so a test can flip it
  // while a fetch is under way.
  sync = new AccountSync({ calendars, marks, moves, clock, preferences, isPaused: () => isPaused });
  isPaused = false;
  asked = [];
  atServer = () => {};
  const ask = async (name: string, { force, shouldStop }: SyncRun) => {
    // Noted before `atServer` runs, so a request that fails or never ends is still counted.
    asked.push(force ? `${name}, all` : name);
    await atServer(name);
    // False when the run was told to stop while the server was busy, so that the pull does not
    // count as done.
    return !shouldStop();
  };
  // Without `refreshCalendars`, AccountSync pulls the calendars of such an account itself.
  sync.addClient('subscription', async () => ({ pullEvents: ({ name }, _, run) => ask(name, run) }));
  sync.addClient('caldav', async () => ({
    pullEvents: ({ name }, _, run) => ask(name, run),
    async refreshCalendars(account, run) {
      await ask(account.id, run);
      // Goes back through `sync`, where calendars that are switched off are passed over before the
      // server is asked. One follows the other, so the order in `asked` is fixed within an
      // account.
      for (const category of account.calendars) await sync.pullCategoryEvents(category, run);
    },
  }));
});
afterEach(() => device.dispose());

async function addAccount(id: string, ...names: readonly string[]): Promise<CalendarAccount> {
  const categories = names.map(name => new CalendarCategory({ id: name, name, accountId: id }));
  await calendars.addAccount(
    new CalendarAccount({ id, type: 'caldav', displayName: id, calendars: categories }),
  );
  return find(id);
}

function find(id: string): CalendarAccount {
  const account = calendars.findAccount(id);
  if (!account) throw new Error(`No account ${id}`);
  return account;
}

/**
 * Looks through the calendars of all accounts, so a name must be unique within a test.
 */
const switchTo = (isEnabled: boolean, ...names: readonly string[]) =>
  calendars.updateCategoriesAndSync(
    calendars.allCalendarCategories.filter(({ name }) => names.includes(name)),
    category => category.copyWith({ isEnabled }),
  );
/** Waits until all that was begun has ended, in the background too. */
const settle = () => new Promise(resolve => setTimeout(resolve));

test('an account is fetched once at a time; only what is more than that comes after it', async () => {
  const nas = await addAccount('nas', 'team');
  const runs = [sync.syncAccountOnce(nas), sync.syncAccountOnce(nas)];
  for (const _ of [1, 2]) runs.push(sync.syncAccountOnce(nas, { force: true }));
  // This plain request adds no third run: the two plain ones before it share the first, the two
  // forced ones share the second.
  runs.push(sync.syncAccountOnce(nas));
  // Still early enough although the runs were begun above: `syncAccount` awaits its client before
  // it asks anything.
  atServer = () => expect(marks.isAccountSyncing('nas')).toBe(true);
  await Promise.all(runs);
  expect(asked).toEqual(['nas', 'team', 'nas, all', 'team, all']);

  atServer = () => {
    throw new Error('unreachable');
  };
  const failed = await Promise.allSettled([sync.syncAccountOnce(nas), sync.syncAccountOnce(nas)]);
  expect(failed.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  atServer = () => {};
  await sync.syncAccountOnce(nas);
  // Seven is four from before, one for the failure that both callers shared, and two for the new
  // run. Had the failed run been kept, the last call could not have fetched anything.
  expect([asked.length, marks.isAccountSyncing('nas')]).toEqual([7, false]);
});

test('all accounts are fetched but those that are switched off or gone, whatever one of them does', async () => {
  for (const id of ['nas', 'office', 'old', 'school']) await addAccount(id, `${id} 1`, `${id} 2`);
  // Nobody could fetch this account when it was linked.
  await addAccount('new');
  await switchTo(false, 'old 1', 'old 2', 'school 1');
  atServer = async name => {
    if (name === 'nas') throw new Error('unreachable');
    if (name === 'office') await calendars.removeAccount('office');
  };
  // The second call gets the promise of the first, so no name turns up twice.
  await Promise.all([sync.pullOtherAccounts(), sync.pullOtherAccounts()]);
  // Sorted, because accounts are fetched side by side. `nas` fails before its calendars, those of
  // `office` are skipped once the account is removed, and `old` has nothing switched on.
  expect(asked.toSorted()).toEqual(['nas, all', 'new, all', 'office, all', 'school 2, all', 'school, all']);

  // Once a day all of an account is fetched, where that has not failed.
  atServer = () => {};
  asked = [];
  await sync.pullOtherAccounts();
  // `nas` is asked for everything again because its failure left no full day noted. `new` and
  // `school` had theirs today, so a plain fetch is enough.
  expect(asked.toSorted()).toEqual(['nas 1, all', 'nas 2, all', 'nas, all', 'new', 'school', 'school 2']);

  // An account that does not answer holds up no other.
  asked = [];
  atServer = name => (name === 'nas' ? new Promise(() => {}) : null);
  // Not awaited: the request to `nas` never ends, and so neither does this promise.
  void sync.pullOtherAccounts();
  await vi.waitFor(() => expect(asked).toContain('school 2'));
});

test('who is out of reach for more than a day is marked, with the last day in step', async () => {
  await addAccount('nas', 'team');
  // Read before the clock moves, since the later failure must name the day of the last success.
  const lastDay = device.clock.today.date;
  const stateAfter = async (hours: number, error: Error | null) => {
    device.clock.advance(hours * 60 * minute);
    atServer = () => {
      if (error) throw error;
    };
    await sync.pullOtherAccounts();
    return marks.accountProblem(find('nas'));
  };
  const away = new HttpError('unreachable', 'No route');
  expect(await stateAfter(0, null)).toBeNull();
  expect(await stateAfter(23, away)).toBeNull();
  // The hours add up: 23 after the last success is still within a day, 23 + 3 = 26 is not.
  // `mayPass` is set because this client has no `isRefusal` to call the error final.
  expect(await stateAfter(3, away)).toMatchObject({ lastDay, mayPass: true });
  expect(await stateAfter(1, null)).toBeNull();
});

test('a sign-out stops what is being fetched, and all of it comes later', async () => {
  await addAccount('nas', 'team');
  atServer = () => {
    isPaused = true;
  };
  await sync.pullOtherAccounts();
  // The pause begins while `nas` is answering, so `team` is stopped before its server is asked.
  expect(asked).toEqual(['nas, all']);
  isPaused = false;
  atServer = () => {};
  await sync.pullOtherAccounts();
  // The second run is forced again: a run that was stopped does not note the day as fetched in
  // full.
  expect(asked).toEqual(['nas, all', 'nas, all', 'team, all']);
});

test('accounts are fetched at start, every 15 minutes, and when somebody comes back', () => {
  const { clock } = device;
  const pullOtherAccounts = vi.fn(async () => {});
  const schedule = new RefreshSchedule(pullOtherAccounts, clock);
  const countAfter = (change: () => void) => {
    // Clears earlier calls, so each count covers just the step passed in.
    pullOtherAccounts.mockClear();
    change();
    return pullOtherAccounts.mock.calls.length;
  };
  expect(countAfter(() => schedule.start())).toBe(1);
  expect(countAfter(() => clock.advance(14 * minute))).toBe(0);
  // 14 + 16 = 30 minutes since the start, so the turns at 15 and at 30 both fall into this step.
  expect(countAfter(() => clock.advance(16 * minute))).toBe(2);
  expect(countAfter(() => schedule.back(4 * minute))).toBe(0);
  clock.advance(2 * minute);
  expect(countAfter(() => schedule.back(6 * minute))).toBe(1);
  // The machine sleeps: no timer runs.
  clock.instant += 60 * minute;
  const wake = () => {
    clock.advance(minute);
    schedule.back(60 * minute);
  };
  // Time moving on and somebody coming back follow each other directly here, and together they may
  // cause one fetch, not two.
  expect(countAfter(wake)).toBe(1);
});

test('what is switched on is fetched soon, unless it is off again by then', async () => {
  await addAccount('nas', 'a', 'b', 'c');
  // Done before `pullWhenSwitchedOn` is called, so that the calendars begin switched off.
  await switchTo(false, 'a', 'b');
  pullWhenSwitchedOn(calendars, sync, device.clock);
  await addAccount('new', 'd');
  await switchTo(true, 'a');
  device.clock.advance(1_900);
  await switchTo(true, 'b');
  await switchTo(false, 'a');
  device.clock.advance(1_900);
  expect(asked).toEqual([]);
  // `b` came on at 1,900 ms, and 1,900 + 100 more make its 2,000. `a` was on from 0 to 1,900 ms
  // and is off by now, and `d` came with its account, so neither is fetched.
  device.clock.advance(100);
  // Moving the clock only sets the fetch going; its awaits need a real turn of the event loop
  // before `asked` can be read.
  await settle();
  expect(asked).toEqual(['b, all']);

  // Another device has subscribed to the first of these; the second was subscribed to here, and has its events.
  const feedOf = (id: string, remoteId: string) =>
    new CalendarCategory({ id, name: id, accountId: 'subscription_account', remoteId });
  // Both are added in one change, so a single wait of 2,000 ms covers them.
  await calendars.changeCategories(stored => [...stored, feedOf('theirs', '7'), feedOf('ours', '')]);
  device.clock.advance(2_000);
  await settle();
  expect(asked).toEqual(['b, all', 'theirs, all']);
});
