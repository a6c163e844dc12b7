/*
 * Exercises the state behind the accounts list against real services started on a test device, so
 * that a switch goes through the manager, the filter and the storage before it is read back. The
 * shared variables are filled anew before each test and belong to one start of the services. A
 * test that reopens the device or takes another one has to replace them before it uses the
 * helpers, which read `calendars` and `list` when called.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../../host/testing/test_device.ts';
import { accountSyncKey } from '../../../accounts/sync/account_sync.ts';
import { startServices } from '../../../app/start/fixtures/start_services.ts';
import type { Services } from '../../../app_state/services.ts';
import { allAbilities } from '../../../platform/device.ts';
import { SqlError } from '../../../platform/sqlite.ts';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../../ui_common/feedback/toast_center.ts';
import { CalendarAccount } from '../calendar_account.ts';
import { type CalendarAccountManager, calendarAccountManagerKey } from '../calendar_account_manager.ts';
import { calendarActionsKey } from '../calendar_actions.ts';
import { CalendarCategory } from '../calendar_category.ts';
import { calendarDeleter } from '../calendar_deleter.ts';
import { calendarSubscriptionsKey } from '../calendar_subscriptions.ts';
import { type CategoryFilter, categoryFilterKey } from '../category_filter.ts';
import { syncMarksKey } from '../sync_marks.ts';
import { CalendarAccountsListState } from './calendar_accounts_list.ts';
import { deleteCalendarAccount } from './delete_calendar_account.ts';
import { calendarMenuItems } from './show_calendar_menu.tsx';

const [work, family] = ['default_category_work', 'default_category_family'];

let device: TestDevice;
let services: Services;
let calendars: CalendarAccountManager;
let filter: CategoryFilter;
let list: CalendarAccountsListState;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice();
  await start();
});
// The mocks go first, so that the device is disposed of with the real methods back in place.
afterEach(async () => {
  vi.restoreAllMocks();
  await device.dispose();
});

/**
 * Has to run again after a reopen, because the old services, and the list built on them, belong to
 * the device before it. The callback is empty as no component draws this list.
 */
async function start(): Promise<void> {
  services = await startServices(device);
  calendars = services.get(calendarAccountManagerKey);
  filter = services.get(categoryFilterKey);
  list = new CalendarAccountsListState({ services, showBuiltInAccounts: true });
  list.attach(() => {});
}

/**
 * Looks the calendar up on each call, since a change makes a copy and an object kept from before
 * would show the old values. An unknown id throws here instead of failing later as a null.
 */
function find(id: string): CalendarCategory {
  const category = calendars.findCalendarCategory(id);
  if (!category) throw new Error(`No calendar ${id}`);
  return category;
}

const isShown = (id: string) => list.isShown(find(id));
const addCalendar = (values: ConstructorParameters<typeof CalendarCategory>[0]) =>
  calendars.addCategory(new CalendarCategory(values));
const addAccount = (id: string) =>
  calendars.addAccount(new CalendarAccount({ id, type: 'caldav', displayName: id }));

test('a linked account is listed also without calendars, the one of subscriptions only with them', async () => {
  await addAccount('nas');
  // Builds a new state for each set of options. It needs no `attach`, because `accounts` is worked
  // out whenever it is read.
  const idsOf = (options: object) =>
    new CalendarAccountsListState({ services, ...options }).accounts.map(({ id }) => id);
  expect(idsOf({ showBuiltInAccounts: true })).toEqual(['default_account', 'special_account', 'nas']);
  expect(idsOf({})).toEqual(['nas']);
  // The first calendar is what brings the subscription account in. It comes before `nas`, though
  // that was added earlier: the order is the manager's.
  await addCalendar({ name: '赛程', accountId: 'subscription_account' });
  expect(idsOf({})).toEqual(['subscription_account', 'nas']);
});

test('where other servers are out of reach, none is offered, and subscriptions stay unseen and as they are', async () => {
  // `await using` disposes of this second device when the test ends, while `afterEach` still takes
  // care of the first. `list` stays with the first device, so the test builds its own state below.
  await using phone = await createTestDevice({ abilities: { ...allAbilities, otherServers: false } });
  services = await startServices(phone);
  calendars = services.get(calendarAccountManagerKey);
  const feed = { accountId: 'subscription_account', calendarUrl: 'https://example.com/a.ics' };
  await addCalendar({ ...feed, id: 'matches', name: '赛程' });
  // The pull runs while the feed is stored, so that the last expectation also covers what a sync
  // does to it.
  await services.get(accountSyncKey).pullOtherAccounts();
  const { accounts } = new CalendarAccountsListState({ services, showBuiltInAccounts: true });
  expect(accounts.map(({ id }) => id)).toEqual(['default_account', 'special_account']);
  expect(services.get(calendarActionsKey).addAccount).toBeUndefined();
  expect(services.find(calendarSubscriptionsKey)).toBeNull();
  expect(find('matches').calendarUrl).toBe(feed.calendarUrl);
});

test('a singled out calendar is seen for the moment, however it is switched', async () => {
  await list.toggleCalendar(find(family));
  filter.toggle(family);
  // The family calendar is switched off but in the filter, so it is shown and not left out. The
  // work calendar is left out because the filter holds something else.
  expect([isShown(family), list.isLeftOut(find(family)), list.isLeftOut(find(work))]).toEqual([
    true,
    false,
    true,
  ]);
  // The filter goes from family to both, then to work alone. Family is now neither switched on nor
  // singled out, so it is hidden.
  filter.toggle(work);
  filter.toggle(family);
  expect([isShown(family), [...filter.value]]).toEqual([false, [work]]);

  // Family is singled out again just before the reopen. Its being switched off is stored and
  // survives, whereas the filter starts empty.
  filter.toggle(family);
  device = await device.reopen();
  await start();
  expect([isShown(family), isShown(work), filter.value.size]).toEqual([false, true, 0]);
});

test('what is switched off or gone is not singled out any more', async () => {
  filter.toggle(work);
  filter.toggle(family);
  // Work counts as shown, so this press switches it off, and once that is stored its id leaves the
  // filter. Family stays in it until the calendar itself is deleted.
  await list.toggleCalendar(find(work));
  expect([isShown(work), [...filter.value]]).toEqual([false, [family]]);
  await calendarDeleter(services).deleteCalendarCategory(family);
  expect(filter.value.size).toBe(0);
});

test('the switch of an account shows all of its calendars, then none, and 撤销 those that were chosen', async () => {
  const account = () => {
    const found = calendars.findAccount('default_account');
    if (!found) throw new Error('No account');
    return found;
  };
  // With work off the account's box is half ticked, which gives the first null. The first press
  // then shows all and remembers the calendars shown before it, that is, all but work. The second
  // press hides all and hands that choice to the toast, so taking it back brings family back and
  // leaves work off.
  await list.toggleCalendar(find(work));
  const states = [list.accountCalendarsCheckState(account())];
  for (const _ of ['on', 'off']) {
    await list.toggleAccountCalendars(account());
    states.push(list.accountCalendarsCheckState(account()));
  }
  const { toast } = services.get(toastCenterKey);
  // The number is left open, so that the test does not depend on how many calendars the account
  // has.
  expect(toast.value?.text).toMatch(/^已隐藏 \d+ 个日历，提醒也不再响$/);
  toast.value?.action?.run();
  // The action is not awaited above, so the state is polled until the calendars are back.
  await expect.poll(() => list.accountCalendarsCheckState(account())).toBe(null);
  expect([isShown(work), isShown(family)]).toEqual([false, true]);
  expect(states).toEqual([null, true, false]);
});

test('a press shows at once, a second one right after it does nothing', async () => {
  const first = list.toggleCalendar(find(work));
  // Only 50 of the 100 milliseconds have passed, so the second press on work is dropped. Family
  // has no earlier press and the pause counts for each calendar alone, so its switch goes through.
  device.clock.advance(50);
  const others = [list.toggleCalendar(find(work)), list.toggleCalendar(find(family))];
  // Nothing is stored yet: the list already shows the user's choice, while the calendar itself
  // still says enabled.
  expect([isShown(work), find(work).isEnabled]).toEqual([false, true]);
  await Promise.all([first, ...others]);
  expect([find(work).isEnabled, find(family).isEnabled]).toEqual([false, false]);
  // Now 100 milliseconds have passed since the first press, which is just enough. The dropped
  // press did not start the pause anew; otherwise only 50 would count.
  device.clock.advance(50);
  await list.toggleCalendar(find(work));
  expect(find(work).isEnabled).toBe(true);
});

test('what cannot be stored is shown as it was', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // Fails just the next attempt to store. The ids leave the filter only after a successful store,
  // so work must still be singled out afterwards, and the choice that was waiting is given up.
  vi.spyOn(calendars, 'updateCategoriesAndSync').mockRejectedValueOnce(new SqlError('full', 'disk full'));
  filter.toggle(work);
  await list.toggleCalendar(find(work));
  expect([isShown(work), filter.value.has(work)]).toEqual([true, true]);
});

test('an account that is being fetched says how far', async () => {
  await addAccount('nas');
  const account = calendars.findAccount('nas') as CalendarAccount;
  const marks = services.get(syncMarksKey);
  marks.setAccountSyncing('nas', true);
  marks.setAccountSyncProgress('nas', 2, 5);
  expect([list.isAccountSyncing(account), list.noteOf(account)]).toEqual([true, '同步 2/5']);
  // `noteOf` looks at the progress first, so the empty note shows that ending the sync has cleared
  // the 2 of 5 as well.
  marks.setAccountSyncing('nas', false);
  expect([list.isAccountSyncing(account), list.noteOf(account)]).toEqual([false, '']);
});

test('an account that could not be deleted is still there, and can be deleted again', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await addAccount('nas');
  // Only the first removal is rejected. The spy then falls through to the real method, which lets
  // the second attempt succeed with the same account object.
  vi.spyOn(calendars, 'removeAccount').mockRejectedValueOnce(new Error('?'));
  const presenter = services.get(presenterKey);
  vi.spyOn(presenter, 'showDeleteConfirmDialog').mockResolvedValue(true);
  const account = calendars.findAccount('nas') as CalendarAccount;
  await deleteCalendarAccount(services, account);
  expect(services.get(toastCenterKey).toast.value?.text).toBe('删除账号失败，请稍后重试。');
  expect(calendars.findAccount('nas')).toBe(account);
  await deleteCalendarAccount(services, account);
  expect(calendars.findAccount('nas')).toBeNull();
});

test('the menu offers what can be done with a calendar', async () => {
  await addAccount('nas');
  await addCalendar({ id: 'team', name: '团队', accountId: 'nas' });
  await addCalendar({ id: 'matches', name: '赛程', accountId: 'subscription_account', isWritable: false });
  // Builds the labels anew on each call, so that they follow the filter and the actions as they
  // are at that moment.
  const labelsOf = (id: string) => {
    const account = calendars.findAccount(find(id).accountId);
    return account && calendarMenuItems(services, find(id), account).map(({ label }) => label);
  };
  expect(labelsOf(work)).toEqual(['仅显示此日历', '编辑', '删除']);

  const action = async () => {};
  // Puts the actions into the object that the services already share, so no restart is needed. The
  // expectation above has to come before this, as it covers a menu without them.
  Object.assign(services.get(calendarActionsKey), {
    updateCalendar: action,
    importInto: action,
    exportCalendar: action,
  });
  // The first label follows the filter: with nothing singled out it offers to show this calendar
  // alone, with `team` in it `team` can be taken out and the others added.
  filter.toggle('team');
  expect(labelsOf('team')).toEqual(['移除显示', '更新', '编辑', '导入', '导出']);
  expect(labelsOf('matches')).toEqual(['加入显示', '更新', '编辑', '删除', '导出']);
  expect(labelsOf('default_category_none')).toEqual(['加入显示', '编辑', '导入', '导出']);
  expect(labelsOf('default_category_todo')).toEqual(['加入显示', '导出']);
});
