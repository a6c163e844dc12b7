import { afterEach, beforeEach, expect, test } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { noEffects } from '../../app_state/effects.ts';
import { AppSettings } from '../../app_state/settings/app_settings.ts';
import { TodoAccountStore } from '../store/todo_account_store.ts';
import { TodoTagManager } from '../store/todo_tag_manager.ts';
import { CurrentTodoFilter } from './current_todo_filter.ts';
import { describeTodoFilter } from './describe_todo_filter.ts';

let device: TestDevice;
let settings: AppSettings;
let accounts: TodoAccountStore;
let tags: TodoTagManager;
let filter: CurrentTodoFilter;

/**
 * The filter is created before the stores load, so it also has to cope with lists and tags that
 * are not there yet.
 */
async function start(): Promise<void> {
  settings = new AppSettings(device.preferences, device.clock);
  accounts = new TodoAccountStore(device, noEffects);
  tags = new TodoTagManager(device, noEffects);
  filter = new CurrentTodoFilter(settings, accounts, tags);
  await Promise.all([accounts.load(), tags.load()]);
}

beforeEach(async () => {
  device = await createTestDevice();
  await start();
});
afterEach(() => device.dispose());

const describe = (keyword = '') => describeTodoFilter(filter.value, keyword, { accounts, tags });

test('the filter says in one line what it shows', () => {
  expect(describe()).toBe('全部');
  filter.change(current => current.copyWith({ quickFilterId: 'star', listId: 'work' }));
  filter.change(current => current.copyWith({ tagIds: ['default_tag_work'] }));
  expect(describe('合同')).toBe('星标 · 清单:工作 · 标签:工作 · 关键字:"合同"');
  filter.change(current => current.copyWith({ listId: null, matchMode: 'any' }));
  // Selects all the starting tags. The text names the first two and gives the total of three; the
  // mode 'any' joins them with 或.
  filter.change(current => current.copyWith({ tagIds: tags.tags.map(({ id }) => id) }));
  expect(describe()).toBe('星标 · 标签:工作 或 个人 等3个 · 包含任一');
});

test('it outlasts the app, and is told only when it has changed', async () => {
  let changes = 0;
  filter.listen(() => changes++);
  const choice = {
    quickFilterId: 'today',
    listId: 'work',
    tagIds: ['default_tag_work'],
    matchMode: 'any',
  } as const;
  filter.change(current => current.copyWith(choice));
  // The same choice again gives an equal filter, so the listener must not be called a second time.
  filter.change(current => current.copyWith(choice));
  expect(changes).toBe(1);
  // Writes the settings out before the device is reopened, since the new objects know only what
  // was stored.
  await settings.saveAllSettings();
  device = await device.reopen();
  await start();
  expect(filter.value).toMatchObject(choice);
});

test('a deleted list or tag leaves it', async () => {
  filter.change(current =>
    current.copyWith({ listId: 'work', tagIds: ['default_tag_work', 'default_tag_family'] }),
  );
  // Neither deletion touches the filter directly; it reacts to the stores' revisions. The tag that
  // still exists must stay selected.
  await accounts.deleteList({ accountId: 'default_todo_account', id: 'work' });
  await tags.deleteTag('default_tag_work');
  expect(filter.value).toMatchObject({ listId: null, tagIds: ['default_tag_family'] });
});
