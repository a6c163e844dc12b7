import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { openTodos, type TestTodos } from './fixtures/test_todos.ts';

let device: TestDevice;
let open: TestTodos;

beforeEach(async () => {
  device = await createTestDevice({ now: DateTime.wall(2025, 6, 18, 9) });
  open = await openTodos(device);
});
afterEach(() => device.dispose());

/**
 * Both variables are replaced, so what a test reads afterwards comes from storage and not from the
 * memory of the old manager.
 */
async function restart(): Promise<void> {
  device = await device.reopen();
  open = await openTodos(device);
}

/**
 * A daily series from Monday the 16th, 07:00 to 08:00, without the 17th. The tests rely on its
 * tag, its tracking link and its dates, so a change here shifts many expected values.
 */
const run = new TodoItem({
  id: 'run',
  title: '跑步',
  description: '绕湖',
  start: DateTime.wall(2025, 6, 16, 7),
  end: DateTime.wall(2025, 6, 16, 8),
  recurrence: new RecurrenceRule({ frequency: 'daily' }),
  exDates: [DateTime.wall(2025, 6, 17, 7)],
  tagIds: ['default_tag_work'],
  priority: 'high',
  checklist: [new TodoChecklistItem({ content: '热身', isCompleted: true })],
  trackingLink: {
    seriesId: 'run',
    projectName: '跑步',
    projectRemoteId: '',
    recordType: '',
    isCheckIn: true,
    unit: '',
  },
});

test('a change lasts, also where it cleared something', async () => {
  await open.todos.addTodo(run);
  await restart();
  const { now } = device.clock;
  const stored = { createdAt: now, updatedAt: now, needsCloudSync: true };
  expect(open.todos.getTodo('run')).toEqual(run.copyWith(stored));

  device.clock.advance(60_000);
  // Null clears a field, and the restart proves that the cleared value was written too, not just
  // left out.
  await open.todos.updateTodo('run', todo => todo.copyWith({ description: null, recurrence: null }));
  await restart();
  expect(open.todos.getTodo('run')).toMatchObject({
    title: '跑步',
    description: null,
    recurrence: null,
    createdAt: now,
    updatedAt: device.clock.now,
  });

  await open.todos.deleteTodo('run');
  await restart();
  expect(open.todos.todos).toEqual([]);
});

test('changes made at the same time all start from what is stored', async () => {
  await open.todos.addTodo(run);
  await Promise.all([
    open.todos.updateTodo('run', todo => todo.copyWith({ star: true })),
    open.todos.updateTodo('run', todo => todo.copyWith({ title: '快走' })),
  ]);
  expect(open.todos.getTodo('run')).toMatchObject({ star: true, title: '快走' });
  expect(await open.todos.updateTodo('run__2025-06-18', todo => todo.copyWith({ star: false }))).toBeNull();
});

test('what cannot be stored fails and changes nothing', async () => {
  await open.todos.addTodo(run);
  open.log.length = 0;
  vi.spyOn(open.storage, 'write').mockRejectedValueOnce(new Error('disk full'));
  const changed = open.todos.change(edit => {
    edit.updateTodo('run', todo => todo.copyWith({ title: '快走' }));
    edit.addTodo(new TodoItem({ id: 'other' }));
  });
  await expect(changed).rejects.toThrow('disk full');
  expect(open.todos.todos.map(({ title }) => title)).toEqual(['跑步']);
  expect(open.log).toEqual([]);
});

test('what follows a change comes in one order, each for whom it concerns', async () => {
  const { todos, log } = open;
  // Taking the entries out empties the log, so each expectation sees the followers of its own
  // change only.
  const followers = async (change: Promise<unknown>) => {
    await change;
    return log.splice(0);
  };
  const complete = (todo: TodoItem) => todo.copyWith({ isCompleted: true });
  expect(await followers(todos.addTodo(run))).toEqual([
    'tracker 跑步',
    'queue todoTag create default_tag_work',
    'days',
    'reminders run',
    'queue todo create run',
    'usage create_todo',
    'widgets todo',
  ]);
  const trackerRecords = [{ todo_occurrence_key: 'todo:run:20250616' }];
  expect(await followers(todos.updateTodo('run', complete, { trackerRecords }))).toEqual([
    'record todo:run:20250616',
    'days',
    'reminders run',
    'queue todo update run',
    'usage client_action action_todo_complete',
    'widgets todo',
  ]);
  // A change that returns the same object, without tracker records, notes nothing, so there is
  // nothing to pass on.
  expect(await followers(todos.updateTodo('run', todo => todo))).toEqual([]);
  expect(await followers(todos.deleteTodo('run'))).toEqual([
    'queue todo delete run',
    'days',
    'reminders run',
    'usage delete_todo',
    'widgets todo',
  ]);
  const pulled = { sync: false, touch: false };
  expect(await followers(todos.addTodo(run.copyWith({ remoteId: '17' }), pulled))).toEqual([
    'days',
    'reminders run',
    'widgets todo',
  ]);
  expect(todos.findByRemoteId('17')).toMatchObject({ needsCloudSync: false, createdAt: null });
  expect(await followers(todos.addTodo(run.copyWith({ id: 'tip_1', trackingLink: null })))).toEqual([
    'days',
    'reminders tip_1',
    'widgets todo',
  ]);
  expect(todos.getTodo('tip_1')?.needsCloudSync).toBe(false);
});

test('relations that the cloud has yet to explain follow what the user chooses', async () => {
  const pendingCloudRelations = { listName: '运动', tagIds: ['', 'x', ''], tagNames: ['工作', '晨', '夜'] };
  await open.todos.addTodo(run.copyWith({ pendingCloudRelations }));
  const changed = await open.todos.updateTodo('run', todo =>
    todo.copyWith({ listId: 'inbox', tagIds: ['default_tag_family'] }),
  );
  // Ids and names belong together by position. Choosing a list drops `listName`, and removing the
  // work tag drops its entry 工作. 晨 keeps its id x, 夜 has none and gets one made from its name, and
  // the newly chosen tag is appended.
  expect(changed?.pendingCloudRelations).toEqual({
    tagIds: ['x', 'legacy:夜', 'default_tag_family'],
    tagNames: ['晨', '夜', '家庭'],
  });
});

test('a follower that fails costs only itself', async () => {
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  open = await openTodos(device, {
    ensureTrackerForTodoLink: () => Promise.reject(new Error('no trackers')),
  });
  vi.spyOn(open.tags, 'markTagsUsed').mockRejectedValue(new Error('no tags'));
  await open.todos.addTodo(run);
  expect(open.log).toEqual([
    'days',
    'reminders run',
    'queue todo create run',
    'usage create_todo',
    'widgets todo',
  ]);
  // One error for the tracker and one for the tags; the followers after them still ran.
  expect(logged).toHaveBeenCalledTimes(2);
  logged.mockRestore();
});

test.each([
  ['run', '2025-06-16T07:00:00.000', false],
  ['run__2025-06-18', '2025-06-18T07:00:00.000', true],
  ['run__2025-06-19', '2025-06-19T07:00:00.000', false],
  ['run__2025-06-19__1', undefined, undefined],
  ['run__today', undefined, undefined],
  ['other__2025-06-19', undefined, undefined],
])('%s is the todo of %s', async (id, start, isCompleted) => {
  // The mark completes the series up to the 18th, so that day is done and the 19th is open. The id
  // run gives the stored series itself, whose own `isCompleted` is still false.
  await open.todos.addTodo(run.copyWith({ repeatOffsetDate: DateTime.wall(2025, 6, 18) }));
  const todo = open.todos.getTodo(id);
  expect([todo?.start?.toIso(), todo?.isCompleted]).toEqual([start, isCompleted]);
  if (todo && id !== 'run') expect([todo.id, todo.recurrence, todo.end?.hour]).toEqual([id, null, 8]);
});

test('the open todos keep their order until something changes', async () => {
  const day = (id: string, date: number) =>
    new TodoItem({ id, start: DateTime.wall(2025, 6, date), allDay: true, sortOrder: date });
  const ids = () => open.todos.sortedTodos().map(({ id }) => id);
  await open.todos.change(edit => {
    for (const todo of [new TodoItem({ id: 'some day' }), day('b', 20), day('a', 19)]) edit.addTodo(todo);
    edit.addTodo(day('done', 18).copyWith({ isCompleted: true }));
    edit.addTodo(new TodoItem({ id: 'far', start: DateTime.wall(2025, 7, 19) }));
  });
  expect(ids()).toEqual(['a', 'b', 'some day', 'far']);
  const sorted = open.todos.sortedTodos();
  expect(open.todos.sortedTodos()).toBe(sorted);

  await open.todos.updateTodo('a', todo => todo.copyWith({ start: DateTime.wall(2025, 6, 21) }));
  expect(ids()).toEqual(['b', 'a', 'some day', 'far']);
  device.clock.advance(24 * 3_600_000);
  expect(ids()).toEqual(['b', 'a', 'far', 'some day']);
  open.settings.todoCustomSortEnabled = true;
  // Switching the setting is enough to sort again. Now `sortOrder` decides: a still has 19
  // although its date moved to the 21st, so it comes before b with 20.
  expect(ids()).toEqual(['far', 'some day', 'a', 'b']);
});
