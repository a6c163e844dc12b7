/*
 * Tests the account store together with its database file. Tests change lists through the store
 * and often start again on the same device, which shows what was really written. Queued changes
 * are caught as short texts, and each start empties them. Raw SQL brings in what the store would
 * not write itself, such as damaged rows or a trigger that makes saving fail.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { type ChangeEffects, noEffects } from '../../app_state/effects.ts';
import type { SqlValue } from '../../platform/sqlite.ts';
import { todoAccountSchema } from './todo_account_database.ts';
import { TodoAccountStore } from './todo_account_store.ts';
import { TodoList } from './todo_list.ts';

let device: TestDevice;
let queued: string[];

beforeEach(async () => {
  // Some tests read damaged rows on purpose, which logs errors.
  vi.spyOn(console, 'error').mockReturnValue();
  device = await createTestDevice();
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.dispose();
});

const effects: ChangeEffects = {
  ...noEffects,
  // Notes lists only, as operation and name, in the order in which they are queued.
  async queue(changes) {
    for (const { operation, record } of changes) {
      if (record instanceof TodoList) queued.push(`${operation} ${record.name}`);
    }
  },
};

async function start(): Promise<TodoAccountStore> {
  // Emptied before loading, so anything that loading queued would show up as well.
  queued = [];
  const accounts = new TodoAccountStore(device, effects);
  await accounts.load();
  return accounts;
}

async function restart(): Promise<TodoAccountStore> {
  // The variable is replaced too, so that afterEach disposes of the device now in use.
  device = await device.reopen();
  return start();
}

/**
 * Opens the file and closes it again for each statement, so a test can look into it while a store
 * is in use.
 */
async function run(sql: string, values: readonly SqlValue[] = []) {
  const database = await device.databases.open('todo_accounts.db', todoAccountSchema);
  const { rows } = await database.execute(sql, values);
  await database.close();
  return rows;
}

function storeAccount(id: string, lists: unknown): Promise<unknown> {
  // Type 0 is the first account type, local.
  const sql = 'INSERT INTO accounts (id, type, displayName, lists) VALUES (?, 0, ?, ?)';
  return run(sql, [id, '我的待办', JSON.stringify(lists)]);
}

const own = { accountId: 'default_todo_account' };
const namesOf = (accounts: TodoAccountStore) => accounts.allTodoLists.map(({ name }) => name).join(' ');

test('everybody starts with the same lists', async () => {
  const accounts = await start();
  expect(namesOf(accounts)).toBe('收集箱 工作 个人');
  expect((await restart()).accounts).toEqual(accounts.accounts);
});

test('what the user changes lasts and goes to the cloud; what came from there does not go back', async () => {
  const accounts = await start();
  const travel = new TodoList({ name: '旅行', color: 0xfff44336 });
  expect(await accounts.addList(travel)).toBe(true);
  // A list that is already there and a list of an unknown account are both refused, and neither
  // reaches the queue.
  expect(await accounts.addList(travel)).toBe(false);
  expect(await accounts.addList(travel.copyWith({ accountId: 'gone' }))).toBe(false);
  const work = { ...own, id: 'work' };
  // The three calls do not wait for each other. Name and colour must both last, so each call has
  // to build on the result of the one before.
  await Promise.all([
    accounts.saveLists([work, travel], list => list.copyWith({ name: `${list.name}!` })),
    accounts.saveLists([work], list => list.copyWith({ color: 0xff000000 })),
    accounts.saveLists([work], list => list),
  ]);
  // One entry comes from adding, two from the renaming and one from the colour. The third call
  // returns the same list and queues nothing. All say create, as none of the lists has a remote id
  // yet.
  expect(queued).toEqual(['create 旅行', 'create 工作!', 'create 旅行!', 'create 工作!']);
  await accounts.saveLists([work], list => list.copyWith({ remoteId: '7' }), { sync: false, touch: false });
  expect(queued).toHaveLength(4);

  const again = await restart();
  expect(namesOf(again)).toBe('收集箱 工作! 个人 旅行!');
  // A starter that the user has changed is no system list any more.
  expect(again.findTodoList('work')).toMatchObject({ isSystem: false, color: 0xff000000, remoteId: '7' });
});

test('the lists below a deleted one move up, by whichever id they name it', async () => {
  const accounts = await start();
  // The two children name the same parent, one by its id and one by its cloud id.
  const lists = [
    { id: 'top' },
    { id: 'middle', cloudId: 'cloud-middle', parentId: 'top' },
    { id: 'child', parentId: 'middle' },
    { id: 'other child', parentId: 'cloud-middle' },
    { id: 'grandchild', parentId: 'child' },
  ];
  for (const list of lists) await accounts.addList(new TodoList({ ...list, name: list.id, color: 0 }));
  queued = [];
  expect(await accounts.deleteList({ ...own, id: 'middle' })).toBe(true);
  // The children now hang below top and are queued as changed. The grandchild keeps its parent and
  // is not queued.
  expect(queued).toEqual(['delete middle', 'create child', 'create other child']);
  await accounts.deleteList({ ...own, id: 'top' });
  expect(await accounts.deleteList({ ...own, id: 'inbox' })).toBe(false);

  const again = await restart();
  // The first three lists are the starters. The children went from middle to top and, once top was
  // deleted too, to no parent.
  expect(again.allTodoLists.map(({ id, parentId }) => [id, parentId]).slice(3)).toEqual([
    ['child', null],
    ['other child', null],
    ['grandchild', 'child'],
  ]);
});

test('a change that cannot be stored changes nothing', async () => {
  const accounts = await start();
  const before = accounts.accounts;
  // Aborts any update of an account row, so saving fails in the database after the store has
  // worked out the change.
  await run(`CREATE TRIGGER full BEFORE UPDATE ON accounts BEGIN SELECT RAISE(ABORT, 'full'); END`);
  const work = { ...own, id: 'work' };
  await expect(accounts.saveLists([work], list => list.copyWith({ name: '客户' }))).rejects.toThrow('full');
  await expect(accounts.deleteList(work)).rejects.toThrow('full');
  // The lists in memory must not run ahead of the file when writing fails.
  expect(accounts.accounts).toEqual(before);
});

test('a list that cannot be read stays where it is, and a lost inbox comes back', async () => {
  // The first list lacks just a colour and can be read. The second has no name either and cannot.
  await storeAccount('default_todo_account', [{ id: 'home', name: '家里' }, { id: 'damaged' }]);
  await storeAccount('outlook', [{ accountId: 'outlook', id: 'inbox', name: '任务' }]);
  const accounts = await start();
  // Only the inbox is added, at the front. The other starters may have been deleted and stay away.
  expect(accounts.findTodoAccount('default_todo_account')?.lists.map(({ name }) => name)).toEqual([
    '收集箱',
    '家里',
  ]);
  expect(accounts.findTodoList('home')).toMatchObject({ ...own, color: 0xff2196f3, syncStatus: 'pending' });
  await accounts.saveLists([{ ...own, id: 'home' }], list => list.copyWith({ name: '家' }));
  // The inbox is protected in the default account only, so a list with the same id elsewhere can
  // go.
  expect(await accounts.deleteList({ accountId: 'outlook', id: 'inbox' })).toBe(true);
  const [row] = await run(`SELECT lists FROM accounts WHERE id = 'default_todo_account'`);
  // The damaged list has outlasted the save and stands behind the readable ones.
  expect(JSON.parse(String(row?.lists))).toMatchObject([{ id: 'inbox' }, { name: '家' }, { id: 'damaged' }]);
});

test('an account that cannot be read stays as it is beside what the user does then', async () => {
  await storeAccount('default_todo_account', null);
  // Cuts the JSON off in the middle, so the account as a whole cannot be read, not just one of its
  // lists.
  await run(`UPDATE accounts SET lists = '[{'`);
  const accounts = await start();
  expect(namesOf(accounts)).toBe('收集箱 工作 个人');
  // Loading shows the starters but writes nothing: the damaged row is still the only one.
  expect(await run('SELECT lists FROM accounts')).toEqual([{ lists: '[{' }]);
  await accounts.addList(new TodoList({ name: '旅行', color: 0 }));
  // A second save shows that room is made once and the new account is then updated as usual.
  await accounts.addList(new TodoList({ name: '读书', color: 0 }));
  expect(namesOf(await start())).toBe('收集箱 工作 个人 旅行 读书');
  // The damaged text still exists exactly once, beside the new account. As ids are unique, it must
  // now stand under another one.
  expect(await run(`SELECT id FROM accounts WHERE lists = '[{'`)).toHaveLength(1);
});
