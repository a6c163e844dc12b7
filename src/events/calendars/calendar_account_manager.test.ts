/*
 * Runs CalendarAccountManager against a test device with a real accounts.db and real secrets. A
 * test may first write rows as they were once stored, then starts the manager, changes something
 * and often restarts, so that what is checked comes from storage and not from memory. A shared
 * list records what the manager queues for the cloud. The later tests break something on purpose:
 * a file, a write or a connection.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startTestHost } from '../../../host/testing/test_host.ts';
import { type ChangeEffects, noEffects, type RecordChange } from '../../app_state/effects.ts';
import { nextTurn } from '../../base/async/in_turns.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { SqlRow } from '../../platform/sqlite.ts';
import { accountSchema } from './account_database.ts';
import { CalendarAccount } from './calendar_account.ts';
import { CalendarAccountManager } from './calendar_account_manager.ts';
import { CalendarCategory } from './calendar_category.ts';

/**
 * Both are made anew before each test. Reopening replaces the device, so helpers must read this
 * variable when they are called and not keep an older one.
 */
let device: TestDevice;
let queued: string[];

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  device = await createTestDevice();
  queued = [];
});
afterEach(async () => {
  // This also gives the shared effects object its own queue back after a test has spied on it.
  vi.restoreAllMocks();
  await device.dispose();
});

/**
 * Notes each change as one line of text. The name is there only for a category; another record
 * would show as false.
 */
const effects: ChangeEffects = {
  ...noEffects,
  async queue(changes: readonly RecordChange[]) {
    for (const { kind, operation, record } of changes) {
      queued.push(`${kind} ${operation} ${record instanceof CalendarCategory && record.name}`);
    }
  },
};

async function start(): Promise<CalendarAccountManager> {
  const calendars = new CalendarAccountManager(device, effects);
  await calendars.load();
  return calendars;
}

/**
 * Reopens the device and loads with a new manager, which knows only what was stored.
 */
async function restart(): Promise<CalendarAccountManager> {
  device = await device.reopen();
  return start();
}

function openDatabase() {
  return device.databases.open('accounts.db', accountSchema);
}

/** Writes rows as an earlier version has left them. */
async function storeRows(...rows: readonly SqlRow[]): Promise<void> {
  const database = await openDatabase();
  for (const row of rows) {
    // An array put into a template is joined by commas, so the names id and type give "(id,type)
    // VALUES (?,?)".
    const names = Object.keys(row);
    await database.execute(
      `INSERT INTO accounts (${names}) VALUES (${names.map(() => '?')})`,
      Object.values(row),
    );
  }
  await database.close();
}

async function storedRow(id: string): Promise<SqlRow | undefined> {
  const database = await openDatabase();
  const [row] = await database.query('SELECT * FROM accounts WHERE id = ?', [id]);
  await database.close();
  return row;
}

/**
 * The defaults come before the spread, so a case can override each of them. Calling it with
 * isEnabled 0, for example, replaces the 1.
 */
function accountRow(id: string, calendars: readonly object[], type = 'CalendarAccountType.local'): SqlRow {
  const list = calendars.map(calendar => ({ name: '', accountId: id, isEnabled: 1, ...calendar }));
  return { id, type, displayName: id, calendars: JSON.stringify(list) };
}

const idsOf = (calendars: CalendarAccountManager, accountId: string) =>
  calendars.findAccount(accountId)?.calendars.map(({ id }) => id);

test('everybody starts with the same calendars', async () => {
  const calendars = await start();
  const shown = calendars.accounts.map(({ displayName, calendars: list }) => [
    displayName,
    list.map(({ name, isEnabled }) => (isEnabled ? name : `(${name})`)).join(' '),
  ]);
  // Parentheses stand for calendars that are switched off, which at the start are the two for
  // holidays and solar terms.
  expect(shown).toEqual([
    ['我的日历', '默认 工作 个人 家庭'],
    ['专题日历', '待办事项 生日 纪念日 倒数日 (节日) (节气) 便签 追踪 课程表'],
    ['其他订阅', ''],
  ]);
  const again = await restart();
  expect(again.accounts).toEqual(calendars.accounts);
});

test('what the user changes is stored and goes to the cloud, and lists hear of it once', async () => {
  const calendars = await start();
  const travel = new CalendarCategory({ name: '旅行', accountId: 'default_account' });
  const work = calendars.findCalendarCategory('default_category_work') as CalendarCategory;
  expect(await calendars.addCategory(travel)).toBe(true);
  // There is no account with this id, so the calendar is refused, and the queue checked below has
  // no entry for it.
  expect(await calendars.addCategory(travel.copyWith({ accountId: 'gone' }))).toBe(false);

  const { value } = calendars.revision;
  const family = calendars.findCalendarCategory('default_category_family');
  await Promise.all([
    calendars.updateCategoriesAndSync([work, travel], category => category.copyWith({ isEnabled: false })),
    calendars.updateCategoriesAndSync([work], category => category.copyWith({ name: '客户' })),
  ]);
  // One step for each call, although the first call changes two calendars.
  expect(calendars.revision.value).toBe(value + 2);
  // The same object as before: it may be on its way to the cloud.
  expect(calendars.findCalendarCategory('default_category_family')).toBe(family);
  // The first line is from addCategory. The next two are from the first update in the order of its
  // list, and the last is from the second update.
  expect(queued).toEqual([
    'category create 旅行',
    'category create 工作',
    'category create 旅行',
    'category create 客户',
  ]);
  // Both updates started from the same old object, yet the switch and the name are both kept: each
  // function receives the calendar as stored by then, not the one passed in.
  expect((await restart()).findCalendarCategory(work.id)).toMatchObject({
    name: '客户',
    isEnabled: false,
    isSystem: true,
  });
  expect((await restart()).findCalendarCategory(travel.id)).toMatchObject({ isEnabled: false });
});

test('a calendar that two accounts show has one switch and one colour', async () => {
  const calendars = await start();
  // Same id in both accounts, but a different name, so that a mix-up of the two would show.
  const teamOf = (accountId: string) => new CalendarCategory({ id: 'team', name: accountId, accountId });
  const [own, shared] = [teamOf('own'), teamOf('shared')];
  for (const team of [own, shared]) {
    const { accountId: id } = team;
    await calendars.addAccount(
      new CalendarAccount({ id, type: 'caldav', displayName: id, calendars: [team] }),
    );
  }
  const changes = { isEnabled: false, color: 0xff000000 };
  await calendars.updateCategoriesAndSync([shared], team => team.copyWith(changes));
  // Found without an account id, this is the one in the account added first. It took over switch
  // and colour from the other but kept its name.
  expect(calendars.findCalendarCategory('team')).toMatchObject({ name: 'own', ...changes });
  await calendars.updateCategoriesAndSync([own], team => team.copyWith({ isEnabled: true }));
  expect(calendars.findCalendarCategory('team', 'shared')).toMatchObject({ isEnabled: true });
});

test('a new calendar that is stored counts, also when its way to the cloud fails', async () => {
  const calendars = await start();
  // Only the queue fails, and only once. The calendar is already stored by then, so reporting
  // failure would be wrong.
  vi.spyOn(effects, 'queue').mockRejectedValueOnce(new Error('disk full'));
  expect(
    await calendars.addCategory(new CalendarCategory({ name: '旅行', accountId: 'default_account' })),
  ).toBe(true);
});

test('the queue knows of a change before the next one begins, which may be a pull', async () => {
  const calendars = new CalendarAccountManager(device, {
    ...effects,
    async queue(changes) {
      // Delays the entry by a turn. A manager that did not wait for the queue would start the next
      // change before the entry is there.
      await nextTurn();
      await effects.queue(changes);
    },
  });
  // Nothing was loaded yet: the manager has the built-in calendars from the beginning.
  const [category] = calendars.allCalendarCategories;
  if (!category) throw new Error('There is none');
  // Not awaited, so that the next change is requested while this one is still under way.
  const renamed = calendars.updateCategoriesAndSync([category], stored => stored.copyWith({ name: '旅行' }));
  await calendars.changeCategories(stored => {
    expect(queued).toEqual(['category create 旅行']);
    return stored;
  });
  await renamed;
});

test('passwords and tokens lie with the secrets only, also those of older rows', async () => {
  const expiry = '2026-01-01T00:00:00.000Z';
  const tokens = {
    password: 'open-sesame',
    token: 'access-1',
    refreshToken: 'refresh-1',
    tokenExpiredAt: expiry,
  };
  // The names are long, 2400 characters for 'old' and 800 for each of the others, which makes the
  // rows bulky. SQLite can leave the bytes of replaced rows in the file, and the raw search at the
  // end would find them.
  const rows = ['old', 'b', 'c', 'd'].map(id => accountRow(id, [{ id, name: id.repeat(800) }]));
  await storeRows(...rows.map(row => ({ ...row, ...tokens })));
  let calendars = await start();
  await calendars.addAccount(
    new CalendarAccount({ id: 'new', type: 'caldav', displayName: 'NAS', password: 'new-secret' }),
  );
  // Changes one token only; the password and the refresh token from the old row must survive it.
  await calendars.updateAccount('old', account => account.copyWith({ token: 'access-2' }));
  calendars = await restart();
  expect(calendars.findAccount('old')).toMatchObject({
    password: 'open-sesame',
    token: 'access-2',
    refreshToken: 'refresh-1',
    tokenExpiredAt: DateTime.parse(expiry),
  });
  expect(calendars.findAccount('new')).toMatchObject({ password: 'new-secret', token: '' });

  await calendars.removeAccount('new');
  expect(await device.secrets.read('calendar_account:new:password')).toBeNull();
  device.databases.closeAll();
  const file = await readFile(join(device.dataFolder, 'accounts.db'), 'latin1');
  // Proves that stored text can be found in this way at all. Without it, the next check would also
  // pass on an empty file.
  expect(file).toContain('default_category_none');
  expect(file).not.toMatch(/open-sesame|access-|refresh-1|new-secret/);
});

test('older accounts are completed, and what the user did with them stays', async () => {
  await storeRows(
    accountRow('default_account', [
      { id: 'x', name: '抢票' },
      { id: 'default_category_family', name: '家', isSystem: 1 },
      { id: 'default_category_birthday', name: '寿星', isEnabled: 0 },
    ]),
    accountRow('nas', [{ id: 'default_category_birthday' }, { id: 'y' }], 'CalendarAccountType.caldav'),
  );
  const calendars = await start();
  // Only the default starter is put back. Work and personal stay away, as the user may have
  // deleted them, and the birthday calendar has moved out.
  expect(idsOf(calendars, 'default_account')).toEqual([
    'x',
    'default_category_family',
    'default_category_none',
  ]);
  expect(calendars.findCalendarCategory('x')).toMatchObject({ isDeletable: true, isWritable: true });
  // The birthday calendar that was moved here and the eight that were missing.
  expect(idsOf(calendars, 'special_account')).toHaveLength(9);

  // The move changes account and flags, while the user's name and switch stay.
  const birthdays = { accountId: 'special_account', name: '寿星', isEnabled: false, isWritable: false };
  expect(calendars.findCalendarCategory('default_category_birthday')).toMatchObject(birthdays);
  // The same id in a linked account is a calendar of that account and is left where it is.
  expect(calendars.findCalendarCategory('default_category_birthday', 'nas')).toMatchObject({
    accountId: 'nas',
  });
  expect(calendars.findCalendarCategory('y')).toMatchObject({ accountId: 'nas' });
  expect(calendars.findCalendarCategory('y', 'gone')).toBeNull();
  expect((await restart()).accounts).toEqual(calendars.accounts);
});

test('what cannot be read costs only itself and is never written over', async () => {
  // No account type has this text, so the row as a whole cannot be read.
  const newer = accountRow('default_account', [{ id: 'mine' }], 'CalendarAccountType.hologram');
  await storeRows(
    newer,
    accountRow('nas', [{ id: 'x' }, { id: 'y', syncStatus: 9 }], 'CalendarAccountType.caldav'),
  );
  const calendars = await start();
  expect(calendars.accounts.map(({ id }) => id)).toEqual([
    'default_account',
    'special_account',
    'subscription_account',
    'nas',
  ]);
  // Once for the account of unknown type and once for the calendar with the unreadable status.
  expect(console.error).toHaveBeenCalledTimes(2);

  const added = new CalendarCategory({ name: '旅行', accountId: 'default_account' });
  // The default account shown here only fills the place of the unread row. Storing it would
  // overwrite that row, so the change is rejected with the account's id in the message.
  await expect(calendars.addCategory(added)).rejects.toThrow('default_account');
  expect(await storedRow('default_account')).toMatchObject(newer);

  await calendars.addCategory(added.copyWith({ id: 'z', accountId: 'nas' }));
  // The unreadable 'y' is not shown, but it is written back with the others when the row is stored
  // again.
  expect(idsOf(calendars, 'nas')).toEqual(['x', 'z']);
  expect((await storedRow('nas'))?.calendars).toContain('"syncStatus":9');
});

test('nothing is written into a file that cannot be opened', async () => {
  // Leaves the file at version 99, which the manager's own schema does not accept.
  const newer = await device.databases.open('accounts.db', { version: 99, async upgrade() {} });
  await newer.close();
  const calendars = new CalendarAccountManager(device, effects);
  await expect(calendars.load()).rejects.toThrow();
  // Even so, the built-in calendars can be found, so there is something to show.
  expect([calendars.isLoaded, calendars.findCalendarCategory('default_category_none')?.name]).toEqual([
    false,
    '默认',
  ]);
  await expect(calendars.updateAccount('default_account', account => account)).rejects.toThrow();
});

test('a connection that breaks off costs no change', async () => {
  await using host = await startTestHost();
  const window = await host.openWindow();
  const calendars = new CalendarAccountManager(window, effects);
  await calendars.load();
  const { write } = window.secrets;
  vi.spyOn(window.secrets, 'write').mockImplementationOnce(async (key, value) => {
    // The secret is really stored before the connection ends, which puts the break in the middle
    // of addAccount. The call must nevertheless succeed.
    await write(key, value);
    window.disconnect();
  });
  await calendars.addAccount(
    new CalendarAccount({ id: 'nas', type: 'caldav', displayName: 'NAS', password: 'p' }),
  );
  // Reads everything again, so the account below comes from storage and not from what the manager
  // remembered.
  await calendars.load();
  expect(calendars.findAccount('nas')).toMatchObject({ displayName: 'NAS', password: 'p' });
});

test('a change that cannot be stored whole changes nothing', async () => {
  const calendars = await start();
  const { value } = calendars.revision;
  // The secret fails, so the row must not be stored either: an account without its password would
  // be half a change.
  vi.spyOn(device.secrets, 'write').mockRejectedValueOnce(new Error('disk full'));
  const account = new CalendarAccount({ id: 'nas', type: 'caldav', displayName: 'NAS', password: 'p' });
  await expect(calendars.addAccount(account)).rejects.toThrow('disk full');
  // Neither the list nor the revision has moved, so nobody is told of an account that does not
  // exist.
  expect([calendars.findAccount('nas'), calendars.revision.value]).toEqual([null, value]);
  expect(await storedRow('nas')).toBeUndefined();
  await expect(calendars.updateAccount('nas', stored => stored)).rejects.toThrow(
    'Account with id nas not found',
  );
});
