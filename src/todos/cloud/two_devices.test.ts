import { expect, test, vi } from 'vitest';
import { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { type PairKind, tryPairs, workApart } from '../../../tests/harness/pairs.ts';
import { anna, startTwoDevices } from '../../../tests/harness/two_devices.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import { type TodoFields, TodoItem } from '../../events/model/todo_item.ts';
import { notificationManagerKey } from '../../reminders/plan/notification_manager.ts';
import { seriesTick, withSeriesCompletedThrough } from '../actions/series_tick.ts';
import { orderWith, placeTodo } from '../by_hand/place_todo.ts';
import { deleteListAndMoveTodos } from '../lists/delete_todo_list.ts';
import { todoAccountStoreKey } from '../store/todo_account_store.ts';
import { TodoList } from '../store/todo_list.ts';
import { TodoTag } from '../store/todo_tag.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';
import { deleteTagEverywhere } from '../tags/delete_tag_everywhere.ts';

const devices = await startTwoDevices();
const { service, a, b, settle } = devices;

const listsOf = ({ services }: CloudDevice) => services.get(todoAccountStoreKey);
const tagsOf = ({ services }: CloudDevice) => services.get(todoTagManagerKey);

const entries = (...contents: string[]) => contents.map(content => new TodoChecklistItem({ content }));
const inTenMinutes = new EventReminder({
  trigger: ReminderTrigger.relative('beforeStart', 10 * microsPerMinute),
});

test('what is made on one device is on the other, with all that belongs to it', async () => {
  await listsOf(a).addList(new TodoList({ id: 'home', name: '家务', color: 0xff8d6e63 }));
  await listsOf(a).addList(new TodoList({ id: 'garden', name: '阳台', color: 0xff7cb342, parentId: 'home' }));
  await tagsOf(a).addTag(new TodoTag({ id: 'urgent', name: '加急', color: 0xffd81b60 }));
  const series = new TodoItem({
    ...{ id: 'flowers', title: '浇花', listId: 'garden', tagIds: ['urgent', 'default_tag_family'] },
    start: DateTime.wall(2025, 6, 16, 12),
    recurrence: new RecurrenceRule({ frequency: 'daily', skipHolidays: true }),
    ...{ reminders: [inTenMinutes], checklist: entries('茉莉', '薄荷') },
  });
  // The series starts at noon on 16 June and repeats daily. Completing it through the tick of 17
  // June leaves 18 June as the next occurrence, which is what b has to work out from the data it
  // received.
  await a.todos.addTodo(series);
  const tick = seriesTick(a.services.get(recurrenceExpanderKey), series, DateTime.wall(2025, 6, 17, 12));
  await a.todos.updateTodo('flowers', todo => withSeriesCompletedThrough(todo, tick?.day ?? null));
  await settle();

  const [here, there] = [a, b].map(({ todos }) => todos.getTodo('flowers'));
  expect(there).toEqual(here);
  expect(b.todos.nextOccurrence(there as TodoItem).date).toEqual(DateTime.wall(2025, 6, 18, 12));
  expect(listsOf(b).allTodoLists).toEqual(listsOf(a).allTodoLists);
  expect(listsOf(b).findTodoList('garden')).toMatchObject({ name: '阳台', parentId: 'home' });
  expect(tagsOf(b).tags).toEqual(tagsOf(a).tags);

  // The plan is rebuilt before the clock moves, so that the reminder is already in place when its
  // time passes. Ringing follows the clock asynchronously, hence the poll. The exact list also
  // proves that the series rings once, not twice, in these three hours.
  await b.services.get(notificationManagerKey).rebuildLocalReminders();
  b.device.clock.advance(3 * 3_600_000);
  await expect.poll(() => b.device.ringer.rung.map(({ reminder }) => reminder.title)).toEqual(['浇花']);
});

test('what was changed on both holds on both', async () => {
  const start = DateTime.wall(2025, 6, 20, 9);
  const shopping = { id: 'shopping', title: '买菜', start, checklist: entries('葱', '姜', '蒜') };
  await a.todos.addTodo(new TodoItem(shopping));
  await settle();
  // This edit and the next overlap on purpose. Here a changes title, dates and tags and appends 盐;
  // b changes priority, list and tags, removes 姜 and ticks 葱. No settle is awaited between them,
  // and neither edit may push out the other.
  await a.todos.updateTodo('shopping', todo =>
    todo.copyWith({
      ...{ title: '去超市', start: start.addDays(1), end: start.addDays(1), tagIds: ['urgent'] },
      checklist: [...todo.checklist, ...entries('盐')],
    }),
  );
  await b.todos.updateTodo('shopping', todo =>
    todo.copyWith({
      ...{ priority: 'high', listId: 'home', tagIds: ['default_tag_work'] },
      checklist: todo.checklist
        .filter(({ content }) => content !== '姜')
        .map(entry => entry.copyWith({ isCompleted: entry.content === '葱' })),
    }),
  );
  await settle();
  const both = [a, b].map(({ todos }) => todos.getTodo('shopping'));
  for (const todo of both) {
    expect(todo).toMatchObject({ title: '去超市', priority: 'high', listId: 'home', needsCloudSync: false });
    expect(todo?.start).toEqual(start.addDays(1));
    expect(new Set(todo?.tagIds)).toEqual(new Set(['urgent', 'default_tag_work']));
    const shown = todo?.checklist.map(({ content, isCompleted }) => `${content}${isCompleted ? '✓' : ''}`);
    // The checklist is merged entry by entry: from 葱, 姜, 蒜 the tick on 葱 and the removal of 姜 come
    // from b, the added 盐 from a. Taking either device's list as a whole would fail.
    expect(shown).toEqual(['葱✓', '蒜', '盐']);
  }
});

test('a deleted todo is not back since its list or tag was deleted elsewhere', async () => {
  await listsOf(a).addList(new TodoList({ id: 'camp', name: '露营', color: 1 }));
  await tagsOf(a).addTag(new TodoTag({ id: 'tent', name: '帐篷', color: 1 }));
  const names = ['filed', 'tagged', 'moved'];
  for (const id of names) {
    const listId = id === 'filed' ? 'camp' : 'inbox';
    await a.todos.addTodo(new TodoItem({ id, title: id, listId, tagIds: id === 'tagged' ? ['tent'] : [] }));
  }
  await settle();
  await workApart(devices, [a, b], async () => {
    for (const id of names) await a.todos.deleteTodo(id);
    await b.todos.updateTodo('moved', todo => todo.copyWith({ listId: 'work' }));
    const camp = listsOf(b).findTodoList('camp') as TodoList;
    await deleteListAndMoveTodos(b.services, camp, { targetId: 'inbox' });
    await deleteTagEverywhere(b.services, 'tent');
  });
  for (const { todos } of [a, b]) {
    expect(names.filter(id => todos.getTodo(id))).toEqual(['moved']);
  }
});

test.each([0, 1])(
  'a todo stays where it was put, also when its former list was deleted elsewhere (%i)',
  async turn => {
    const id = `pack${turn}`;
    await listsOf(a).addList(new TodoList({ id: `trip${turn}`, name: '远行', color: 1 }));
    await a.todos.addTodo(new TodoItem({ id, title: id, listId: `trip${turn}` }));
    await settle();
    // The turn swaps the order in which the devices are passed to workApart. The outcome must be
    // the same both times: b chose 'work' directly, while a's move to the inbox merely follows
    // from deleting the list.
    await workApart(devices, turn === 0 ? [a, b] : [b, a], async () => {
      const trip = listsOf(a).findTodoList(`trip${turn}`) as TodoList;
      await deleteListAndMoveTodos(a.services, trip, { targetId: 'inbox' });
      await b.todos.updateTodo(id, todo => todo.copyWith({ listId: 'work' }));
    });
    expect([a, b].map(({ todos }) => todos.getTodo(id)?.listId)).toEqual(['work', 'work']);
  },
);

test('what is done or deleted on one device does not ring on the other', async () => {
  const { now } = b.device.clock;
  const at = { start: now.addDays(1), reminders: [inTenMinutes] };
  for (const id of ['done', 'deleted', 'open']) await a.todos.addTodo(new TodoItem({ id, title: id, ...at }));
  await settle();
  await a.todos.updateTodo('done', todo => todo.copyWith({ isCompleted: true }));
  await a.todos.deleteTodo('deleted');
  await settle();
  expect(b.todos.getTodo('deleted')).toBeNull();
  // Empties the shared record in place, so that rings from earlier tests are not counted.
  b.device.ringer.rung.length = 0;
  b.device.clock.advance(86_400_000);
  // 浇花 is the daily series from the first test, which rings again within this day. The titles are
  // sorted because the order of ringing does not matter; what counts is that 'done' and 'deleted'
  // are missing.
  await vi.waitFor(() =>
    expect(b.device.ringer.rung.map(({ reminder }) => reminder.title).sort()).toEqual(['open', '浇花']),
  );
});

test('a list that was changed keeps its todos; from a deleted one they go to the inbox', async () => {
  await a.todos.addTodo(new TodoItem({ id: 'sweep', title: '扫地', listId: 'home', tagIds: ['urgent'] }));
  await settle();
  const home = listsOf(a).findTodoList('home') as TodoList;
  // A rename must arrive as a change of the same list. If it came across as a deletion and a new
  // list, 'sweep' would lose its place, which the check on listId below would show.
  await listsOf(a).saveLists([home], list => list.copyWith({ name: '家里' }));
  await settle();
  expect(listsOf(b).findTodoList('home')?.name).toBe('家里');
  expect(b.todos.getTodo('sweep')).toMatchObject({ listId: 'home', tagIds: ['urgent'] });

  await listsOf(a).deleteList(home);
  await tagsOf(a).deleteTag('urgent');
  await settle();
  expect(listsOf(b).findTodoList('home')).toBeNull();
  // Deleting a parent does not delete its child: 'garden' moves to the top level and keeps
  // 'flowers', which loses only the deleted tag.
  expect(listsOf(b).findTodoList('garden')?.parentId).toBeNull();
  expect(tagsOf(b).findTag('urgent')).toBeNull();
  expect(b.todos.getTodo('sweep')).toMatchObject({ listId: 'inbox', tagIds: [] });
  expect(b.todos.getTodo('flowers')).toMatchObject({ listId: 'garden', tagIds: ['default_tag_family'] });

  // A third device sees the same, though the cloud still has the todo as it was.
  await using c = await CloudDevice.start(service);
  // c starts without any of the earlier history and has to reach the same result from what the
  // service gives it. It is bound with await using, so it is disposed when the test ends and later
  // tests are back to two devices.
  await c.signIn(...anna);
  for (let round = 0; round < 3; round++) await c.catchUp();
  expect(c.todos.getTodo('sweep')).toMatchObject({ listId: 'inbox', tagIds: [] });
});

test('a deleted list that somebody still works with comes back with its todos', async () => {
  const list = new TodoList({ id: 'trip', name: '旅行', color: 0xff2196f3 });
  await listsOf(a).addList(list);
  await settle();
  await listsOf(a).deleteList(list);
  await b.todos.addTodo(new TodoItem({ id: 'tent', title: '带帐篷', listId: 'trip' }));
  await b.queue.persistAndProcess();
  await vi.waitFor(() => expect(b.todos.getTodo('tent')?.remoteId).not.toBe(''));
  for (let round = 0; round < 3; round++) await a.catchUp();
  expect(a.todos.getTodo('tent')?.listId).toBe('inbox');
  await listsOf(b).saveLists([list], stored => stored.copyWith({ name: '露营' }));
  await settle();
  for (const { todos } of [a, b]) expect(todos.getTodo('tent')?.listId).toBe('trip');
});

test('a list that was made below a deleted one stands at the same place on both', async () => {
  const list = (id: string, parentId: string | null) => new TodoList({ id, name: id, color: 0, parentId });
  await listsOf(a).addList(list('kitchen', null));
  await listsOf(a).addList(list('shelf', 'kitchen'));
  await settle();
  await listsOf(a).deleteList(list('shelf', 'kitchen'));
  // b adds 'spices' below 'shelf' after a has deleted 'shelf', again without a settle between. The
  // test requires only that both devices agree on the resulting list, parent included; it does not
  // fix which parent that is.
  await listsOf(b).addList(list('spices', 'shelf'));
  await settle();
  const [here, there] = [a, b].map(device => listsOf(device).findTodoList('spices'));
  expect(there).toEqual(here);
});

test('lists and tags that came with the app are renamed and deleted on both', async () => {
  // Neither 'work' nor the default tags were created by a test; the devices have them from the
  // start. Changes to them must still reach the other device like changes to lists and tags that a
  // user made.
  const work = listsOf(b).findTodoList('work') as TodoList;
  await listsOf(b).saveLists([work], list => list.copyWith({ name: '公司' }));
  await tagsOf(b).updateTag('default_tag_work', tag => tag.copyWith({ name: '公司' }));
  await settle();
  expect(listsOf(a).findTodoList('work')?.name).toBe('公司');
  expect(tagsOf(a).findTag('default_tag_work')?.name).toBe('公司');

  await tagsOf(b).deleteTag('default_tag_personal');
  // The list is in use on the other device.
  const personal = { ...work, id: 'personal' };
  // b deletes the list while a renames it. The rename counts as use, so the list survives with the
  // new name on both, whereas the tag, which nobody touched, stays deleted.
  await listsOf(b).deleteList(personal);
  await listsOf(a).saveLists([personal], list => list.copyWith({ name: '我的' }));
  await settle();
  for (const device of [a, b]) {
    expect(tagsOf(device).findTag('default_tag_personal')).toBeNull();
    expect(listsOf(device).findTodoList('personal')?.name).toBe('我的');
  }
});

test('tags of one name that were made on both are one', async () => {
  await tagsOf(a).addTag(new TodoTag({ id: 'a', name: '旅行', color: 0xffd81b60 }));
  await a.catchUp();
  await tagsOf(b).addTag(new TodoTag({ id: 'b', name: '旅行', color: 0xff2196f3 }));
  await b.todos.addTodo(new TodoItem({ id: 'pack', title: '收拾行李', tagIds: ['b'] }));
  await settle();
  for (const device of [a, b]) {
    expect(tagsOf(device).tags.filter(({ name }) => name === '旅行')).toHaveLength(1);
    const [id = ''] = device.todos.getTodo('pack')?.tagIds ?? [];
    expect(tagsOf(device).findTag(id)?.name).toBe('旅行');
  }
});

test('a tag whose creation got no answer is there once, also where another device has made one of its name', async () => {
  // Makes one push end without an answer, so b cannot tell whether the service took the tag.
  service.fault('lost', { path: '/sync/push', times: 1 });
  await tagsOf(b).addTag(new TodoTag({ id: 'hike', name: '徒步', color: 0 }));
  await b.queue.persistAndProcess();
  await b.queue.whenQuiet();
  // The creation must stay in the queue with no remote id, ready to be sent again. Dropping it
  // here could lose the tag.
  expect(b.queue.waiting).toMatchObject([{ entityId: 'hike', remoteId: '' }]);
  await tagsOf(a).addTag(new TodoTag({ id: 'walk', name: '徒步', color: 0 }));
  await settle();
  for (const device of [a, b]) {
    const tags = tagsOf(device).tags.filter(({ name }) => name === '徒步');
    // Compared by cloud id, since a made its tag under the id 'walk'. Both devices must end with a
    // single tag that the cloud knows as 'hike', so sending again neither doubles it nor lets the
    // later one replace it.
    expect(tags.map(tag => tag.cloudIdOrId())).toEqual(['hike']);
  }
});

test('a tag that came with the app and was deleted leaves its name to a new one', async () => {
  // Name and color are read before the deletion, because the new tag takes over both and differs
  // only in its id. The match below also checks the length of the array, so the old tag must not
  // appear beside the new one.
  const { name, color } = tagsOf(b).findTag('default_tag_family') as TodoTag;
  await tagsOf(b).deleteTag('default_tag_family');
  await tagsOf(b).addTag(new TodoTag({ id: 'family', name, color }));
  await settle();
  for (const device of [a, b]) {
    expect(tagsOf(device).tags.filter(tag => tag.name === name)).toMatchObject([{ id: 'family' }]);
  }
});

test('what was dragged apart holds on both, and nothing else is sent', async () => {
  await a.todos.change(edit => {
    for (const id of '甲乙丙丁戊己庚辛') edit.addTodo(new TodoItem({ id, title: '拖动' }));
  });
  await settle();
  for (const { services } of [a, b]) services.get(appSettingsKey).change({ todoCustomSortEnabled: true });
  const shown = ({ todos }: CloudDevice) => todos.sortedTodos().filter(({ title }) => title === '拖动');
  const drag = async (device: CloudDevice, id: string, beforeId: string) => {
    const order = orderWith(shown(device), id, beforeId);
    await placeTodo(device.services, { id, order });
    return device.todos.todos.filter(({ needsCloudSync }) => needsCloudSync).length;
  };
  // The order is read from the device, not assumed. With places 1 to 8, a drags 8 before 2 and b
  // drags 7 before 3, which gives 1, 8, 2, 7, 3, 4, 5, 6 on both.
  const [first = '', second = '', third = '', ...rest] = shown(a).map(({ id }) => id);
  const [last = '', lastButOne = ''] = rest.toReversed();
  await workApart(devices, [a, b], async () => {
    expect(await drag(a, last, second)).toBe(1);
    expect(await drag(b, lastButOne, third)).toBe(1);
  });
  const expected = [first, last, second, lastButOne, third, ...rest.slice(0, -2)];
  expect([a, b].map(device => shown(device).map(({ id }) => id))).toEqual([expected, expected]);
});

test('changes made apart: each thing about a todo is as somebody has left it', async () => {
  for (const id of ['甲', '乙']) await listsOf(a).addList(new TodoList({ id, name: id, color: 1 }));
  for (const id of ['丙', '丁', '戊']) await tagsOf(a).addTag(new TodoTag({ id, name: id, color: 1 }));
  const noon = DateTime.wall(2025, 6, 20, 12);
  // Turns a change of fields into an edit that tryPairs can run. The number who lets the two sides
  // write different values, such as 练习0 and 练习1, so that the result shows whose edit held.
  const save =
    (change: (todo: TodoItem, who: number) => Changes<TodoFields>): PairKind['edits'][string] =>
    (device, id, who) =>
      device.todos.updateTodo(id, todo => todo.copyWith(change(todo, who)));
  // Picks the entry by place, not by content: the first two entries read the same, and a tick or
  // correction must hit just one of them.
  const inChecklist = (place: number, changes: Changes<TodoChecklistItem>) =>
    save(({ checklist }) => ({
      checklist: checklist.map((entry, at) => (at === place ? entry.copyWith(changes) : entry)),
    }));
  const kind: PairKind = {
    make: (device, id) =>
      device.todos.addTodo(
        new TodoItem({
          ...{ id, title: '练习', listId: 'inbox', tagIds: ['戊'], reminders: [inTenMinutes] },
          ...{ start: noon, end: noon.addDays(1), checklist: entries('俯卧撑', '俯卧撑', '深蹲') },
        }),
      ),
    read({ todos }, id) {
      const todo = todos.getTodo(id);
      if (!todo) return null;
      const { title, description, star, priority, listId, tagIds, sortOrder, isCompleted, checklist } = todo;
      return {
        ...{ title, description, star, priority, listId, tagIds: tagIds.toSorted(), sortOrder, isCompleted },
        ...{ start: todo.start?.toIso(), end: todo.end?.toIso(), allDay: todo.allDay },
        checklist: checklist.map(entry => `${entry.content}${entry.isCompleted ? '✓' : ''}`),
      };
    },
    edits: {
      title: save((_, who) => ({ title: `练习${who}` })),
      text: save((_, who) => ({ description: `每天${who}` })),
      star: save(() => ({ star: true })),
      priority: save((_, who) => ({ priority: who === 0 ? 'low' : 'high' })),
      time: save((_, who) => ({ start: noon.addDays(who - 3) })),
      end: save((_, who) => ({ end: noon.addDays(who + 3) })),
      noDate: save(() => ({ start: null, end: null, reminders: null })),
      done: save(() => ({ isCompleted: true, completedAt: noon })),
      list: save((_, who) => ({ listId: who === 0 ? '甲' : '乙' })),
      tag: save(({ tagIds }, who) => ({ tagIds: [...tagIds, who === 0 ? '丙' : '丁'] })),
      noTag: save(() => ({ tagIds: [] })),
      order: save((_, who) => ({ sortOrder: 5 + who })),
      tick: inChecklist(0, { isCompleted: true }),
      correct: inChecklist(0, { content: '俯卧撑十个' }),
      entry: save(({ checklist }, who) => ({ checklist: [...checklist, ...entries(`跑步${who}`)] })),
      deletion: ({ todos }, id) => todos.deleteTodo(id),
    },
    groups: [['start', 'end', 'allDay']],
    free: ['tagIds', 'checklist'],
    light: ['order'],
    quick: ['order', 'tick', 'entry', 'deletion'],
  };
  expect(await tryPairs(kind, devices)).toEqual([]);
});

test('changes made apart: each thing about a list or tag is as somebody has left it', async () => {
  // Lists and tags go through the same edits and the same expectations; only the store that is
  // called differs. The labels are made with color 1 and then given 2 or 3, so an edit is never
  // mistaken for the initial value.
  for (const kind of ['list', 'tag']) {
    const find = (device: CloudDevice, id: string) =>
      kind === 'list' ? listsOf(device).findTodoList(id) : tagsOf(device).findTag(id);
    const save =
      (
        change: (who: number, id: string) => { name?: string; color?: number; sortOrder?: number },
      ): PairKind['edits'][string] =>
      async (device, id, who) => {
        const label = find(device, id);
        if (label instanceof TodoList) {
          await listsOf(device).saveLists([label], list => list.copyWith(change(who, id)));
        } else await tagsOf(device).updateTag(id, tag => tag.copyWith(change(who, id)));
      };
    const labels: PairKind = {
      make: (device, id) =>
        kind === 'list'
          ? listsOf(device).addList(new TodoList({ id, name: id, color: 1 }))
          : tagsOf(device).addTag(new TodoTag({ id, name: id, color: 1 })),
      read(device, id) {
        const label = find(device, id);
        return label && { name: label.name, color: label.color, sortOrder: label.sortOrder };
      },
      edits: {
        name: save((who, id) => ({ name: `${id}${who}` })),
        color: save(who => ({ color: 2 + who })),
        order: save(who => ({ sortOrder: 900 + who })),
        // A list is deleted by its record and a tag by its id, so the label is looked up first and
        // its class decides which store is called.
        deletion: async (device, id) => {
          const label = find(device, id);
          await (label instanceof TodoList
            ? listsOf(device).deleteList(label)
            : tagsOf(device).deleteTag(id));
        },
      },
      light: ['order'],
      quick: ['order', 'deletion'],
    };
    expect(await tryPairs(labels, devices)).toEqual([]);
  }
});
