import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { CloudDevice } from '../../tests/harness/cloud_device.ts';
import { TestService } from '../../tests/servers/test_service.ts';
import { defaultAccountId } from '../events/calendars/built_in_calendars.ts';
import { calendarAccountManagerKey } from '../events/calendars/calendar_account_manager.ts';
import type { CategoryChanges } from '../events/calendars/calendar_category.ts';
import { calendarDeleter } from '../events/calendars/calendar_deleter.ts';
import { CalendarEvent } from '../events/model/calendar_event.ts';
import { TodoItem } from '../events/model/todo_item.ts';
import { eventManagerKey } from '../events/store/event_manager.ts';
import { todoAccountStoreKey } from '../todos/store/todo_account_store.ts';
import { defaultTodoAccountId } from '../todos/store/todo_list.ts';
import { todoTagManagerKey } from '../todos/store/todo_tag_manager.ts';

type Work = (device: CloudDevice) => Promise<unknown>;

let service: TestService;
const devices: CloudDevice[] = [];
let accounts = 0;

beforeAll(async () => {
  service = await TestService.start();
});
afterAll(() => service[Symbol.asyncDispose]());
beforeEach(() => void vi.spyOn(console, 'info').mockReturnValue());
afterEach(async () => {
  for (const device of devices.splice(0)) await device[Symbol.asyncDispose]();
});

async function startDevice(): Promise<CloudDevice> {
  const device = await CloudDevice.start(service);
  devices.push(device);
  return device;
}

async function signUp(): Promise<readonly [string, string]> {
  const account = [`user${++accounts}@example.com`, 'secret'] as const;
  await service.signUp(...account);
  return account;
}

/** Lets the devices sync until each has what the others have sent. */
async function settle(...together: readonly CloudDevice[]): Promise<void> {
  for (let round = 0; round < 3; round++) for (const device of together) await device.settle();
}

const listsOf = ({ services }: CloudDevice) => services.get(todoAccountStoreKey);
const tagsOf = ({ services }: CloudDevice) => services.get(todoTagManagerKey);
const calendarsOf = ({ services }: CloudDevice) => services.get(calendarAccountManagerKey);
const listId = (id: string) => ({ accountId: defaultTodoAccountId, id });

const renameList =
  (id: string, name: string): Work =>
  device =>
    listsOf(device).saveLists([listId(id)], list => list.copyWith({ name, color: 1 }));
const deleteList =
  (id: string): Work =>
  device =>
    listsOf(device).deleteList(listId(id));
const turnLists: Work = device => {
  const lists = listsOf(device).allTodoLists;
  return listsOf(device).saveLists(lists, list => list.copyWith({ sortOrder: 9 - list.sortOrder }));
};
const changeCalendar =
  (id: string, changes: CategoryChanges): Work =>
  device => {
    device.device.clock.advance(1);
    const meant = calendarsOf(device).allCalendarCategories.filter(category => category.id === id);
    return calendarsOf(device).updateCategoriesAndSync(meant, category => category.copyWith(changes));
  };
const addTodo =
  (id: string, fields: Partial<TodoItem>): Work =>
  ({ todos }) =>
    todos.addTodo(new TodoItem({ id, title: id, ...fields }));
const addEvent =
  (id: string, categoryId: string): Work =>
  ({ services }) =>
    services.get(eventManagerKey).addEvent(new CalendarEvent({ id, title: id, categoryId }));

const namesOf = (records: readonly { readonly name: string }[]) => records.map(({ name }) => name).join(' ');

/** Lists, tags and calendars, with what is in them. */
function shownOn(device: CloudDevice) {
  const { todos } = device;
  const events = device.services.get(eventManagerKey);
  const calendars = calendarsOf(device).findAccount(defaultAccountId)?.calendars ?? [];
  return {
    lists: namesOf(listsOf(device).allTodoLists),
    tags: namesOf(tagsOf(device).tags),
    calendars: namesOf(calendars),
    todos: todos.todos
      .map(({ id, listId: at, tagIds }) =>
        [
          id,
          listsOf(device).findTodoList(at)?.name,
          ...tagIds.map(tag => tagsOf(device).findTag(tag)?.name),
        ].join(' '),
      )
      .sort(),
    events: events.events.map(({ id, categoryId }) => {
      const calendar = calendarsOf(device).findCalendarCategory(categoryId);
      return `${id} ${calendar?.name}`;
    }),
  };
}

test('what an account has made of them holds, whatever a new device has done with its own', async () => {
  const [anna, a, b] = [await signUp(), await startDevice(), await startDevice()];
  await a.signIn(...anna);
  await renameList('work', '公司')(a);
  await tagsOf(a).updateTag('default_tag_work', tag => tag.copyWith({ name: '项目' }));
  await changeCalendar('default_category_work', { name: '客户' })(a);
  await changeCalendar('default_category_birthday', { color: 1 })(a);
  await settle(a);

  await turnLists(b);
  await addTodo('plan', { listId: 'work', tagIds: ['default_tag_work'] })(b);
  await addEvent('meeting', 'default_category_work')(b);
  await changeCalendar('default_category_birthday', { isEnabled: false })(b);
  await b.signIn(...anna);
  await settle(b, a);
  for (const device of [a, b]) {
    expect(shownOn(device)).toEqual({
      lists: '个人 公司 收集箱',
      tags: '项目 个人 家庭',
      calendars: '默认 客户 个人 家庭',
      todos: ['plan 公司 项目'],
      events: ['meeting 客户'],
    });
    const birthdays = calendarsOf(device).findCalendarCategory('default_category_birthday');
    expect(birthdays).toMatchObject({ color: 1, isEnabled: false });
  }
});

test.each([
  ['of today', (_: CloudDevice) => {}],
  // Earlier versions told the cloud of todos in a list or tag, but not always of that itself.
  [
    'before',
    (device: CloudDevice) => {
      Object.assign(listsOf(device), { markListsUsed: async () => {} });
      Object.assign(tagsOf(device), { markTagsUsed: async () => {} });
    },
  ],
])(
  'a list that was deleted on a new device stays where a version %s has something in it',
  async (_, prepare) => {
    const [anna, a, b, c] = [await signUp(), await startDevice(), await startDevice(), await startDevice()];
    prepare(a);
    await a.signIn(...anna);
    await addTodo('plan', { listId: 'work', tagIds: ['default_tag_work'] })(a);
    await settle(a);
    for (const id of ['work', 'personal']) {
      await deleteList(id)(b);
      await tagsOf(b).deleteTag(`default_tag_${id}`);
    }
    await b.signIn(...anna);
    await settle(b, a);
    await c.signIn(...anna);
    await settle(c);
    for (const device of [a, b, c]) {
      expect(shownOn(device)).toMatchObject({
        lists: '收集箱 工作',
        tags: '工作 家庭',
        todos: ['plan 工作 工作'],
      });
    }
  },
);

test('what an account has deleted comes back only for something that is in it, or with another name', async () => {
  const [anna, a, b] = [await signUp(), await startDevice(), await startDevice()];
  await a.signIn(...anna);
  for (const id of ['work', 'personal']) await deleteList(id)(a);
  for (const id of ['work', 'personal']) await tagsOf(a).deleteTag(`default_tag_${id}`);
  // The cloud has known this calendar.
  await changeCalendar('default_category_family', { name: '老家' })(a);
  await settle(a);
  for (const id of ['work', 'personal', 'family'])
    await calendarDeleter(a.services).deleteCalendarCategory(`default_category_${id}`);
  await settle(a);
  await turnLists(b);
  await addTodo('plan', { listId: 'work', tagIds: ['default_tag_work'] })(b);
  await addEvent('meeting', 'default_category_work')(b);
  await changeCalendar('default_category_personal', { name: '读书' })(b);
  await changeCalendar('default_category_family', { name: '孩子' })(b);
  await b.signIn(...anna);
  await settle(b, a);
  for (const device of [a, b]) {
    expect(shownOn(device)).toMatchObject({
      lists: '工作 收集箱',
      tags: '工作 家庭',
      calendars: '默认 工作 读书 孩子',
      todos: ['plan 工作 工作'],
      events: ['meeting 工作'],
    });
  }
});

test('the default calendar has one colour, whichever version each device began with', async () => {
  const [anna, a, b] = [await signUp(), await startDevice(), await startDevice()];
  await calendarsOf(a).changeCategories(stored =>
    stored.map(category => (category.name === '默认' ? category.copyWith({ color: 0xff9e9e9e }) : category)),
  );
  const colors = () =>
    [a, b].map(device => calendarsOf(device).findCalendarCategory('default_category_none')?.color);
  for (const device of [a, b]) await device.signIn(...anna);
  await settle(a, b);
  expect(colors()).toEqual([0xff3f51b5, 0xff3f51b5]);
  await changeCalendar('default_category_none', { color: 0xff9e9e9e })(b);
  await settle(b, a);
  expect(colors()).toEqual([0xff9e9e9e, 0xff9e9e9e]);
});

test('the next account finds them as on a new device', async () => {
  const [anna, ben] = [await signUp(), await signUp()];
  const [a, b] = [await startDevice(), await startDevice()];
  await a.signIn(...anna);
  await renameList('work', '公司')(a);
  await deleteList('personal')(a);
  await tagsOf(a).deleteTag('default_tag_family');
  await addTodo('plan', { listId: 'work', tagIds: ['default_tag_work'] })(a);
  await changeCalendar('default_category_work', { name: '客户' })(a);
  await changeCalendar('default_category_birthday', { color: 1 })(a);
  await calendarDeleter(a.services).deleteCalendarCategory('default_category_family');
  await settle(a);
  expect(await a.users.signOut()).toBe(true);
  const fresh = shownOn(b);
  expect(shownOn(a)).toEqual(fresh);
  expect(calendarsOf(a).findCalendarCategory('default_category_birthday')?.color).not.toBe(1);

  await b.signIn(...ben);
  await addTodo('run', { listId: 'personal', tagIds: ['default_tag_family'] })(b);
  await settle(b);
  await a.signIn(...ben);
  await settle(a, b);
  for (const device of [a, b]) expect(shownOn(device)).toEqual({ ...fresh, todos: ['run 个人 家庭'] });
});

test('a calendar that was deleted once and is used again stays, with its events', async () => {
  const [anna, a, b] = [await signUp(), await startDevice(), await startDevice()];
  for (const device of [a, b]) await device.signIn(...anna);
  await addEvent('old', 'default_category_work')(a);
  await settle(a, b);
  await calendarDeleter(a.services).deleteCalendarCategory('default_category_work');
  await settle(a, b);
  expect(await a.users.signOut()).toBe(true);
  await addEvent('new', 'default_category_work')(a);
  await a.signIn(...anna);
  await settle(a, b);
  await addEvent('hers', 'default_category_work')(b);
  await settle(b, a);
  await a.kill();
  await settle(a, b);
  for (const device of [a, b]) {
    expect(shownOn(device).events.sort()).toEqual(['hers 工作', 'new 工作']);
  }
});
