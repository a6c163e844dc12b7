import { afterEach, beforeEach, expect, test } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { noEffects } from '../../app_state/effects.ts';
import type { PendingCloudRelations } from '../../events/model/pending_relations.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { openTodos, type TestTodos } from '../changes/fixtures/test_todos.ts';
import { TodoAccountStore } from '../store/todo_account_store.ts';
import { TodoList } from '../store/todo_list.ts';
import { TodoTag } from '../store/todo_tag.ts';
import { CloudRelations } from './cloud_relations.ts';

let device: TestDevice;
let open: TestTodos;
let accounts: TodoAccountStore;
let relations: CloudRelations;

const home = new TodoList({ id: 'home', cloudId: 'h', name: '家务', color: 0, remoteId: '51' });
const urgent = new TodoTag({ id: 'urgent', cloudId: 'u', name: '加急', color: 0 });

beforeEach(async () => {
  device = await createTestDevice();
  open = await openTodos(device);
  accounts = new TodoAccountStore(device, noEffects);
  await accounts.load();
  await accounts.addList(home);
  await open.tags.addTag(urgent);
  relations = new CloudRelations(open.todos, accounts, open.tags);
});
afterEach(() => device.dispose());

test('lists and tags are found by whatever the cloud says of them; the rest goes back as it came', () => {
  const inbox = { listId: 'inbox', tagIds: [] };
  const found: readonly [PendingCloudRelations, object][] = [
    [{}, inbox],
    [{ listId: 'inbox' }, inbox],
    [{ listId: 'x', listRemoteId: '51', listName: 'x' }, { listId: 'home' }],
    [{ listId: 'h' }, { listId: 'home' }],
    [{ listName: '家务' }, { listId: 'home' }],
    [{ tagIds: ['u', 'urgent', ''], tagNames: ['x'] }, { tagIds: ['urgent'] }],
    [{ tagIds: ['legacy:工作'], tagNames: ['工作'] }, { tagIds: ['default_tag_work'] }],
    [{ tagNames: ['工作'] }, { tagIds: ['default_tag_work'] }],
  ];
  for (const [named, known] of found) {
    expect(relations.find(named)).toEqual({ ...inbox, ...known, pendingCloudRelations: {} });
  }
  // These are not known here, though something of the same name may be.
  const uncertain: readonly [PendingCloudRelations, object][] = [
    [{ listId: 'x' }, inbox],
    [{ listId: 'h', listRemoteId: '52' }, { listId: 'home' }],
    [{ listId: 'x', listName: '家务' }, inbox],
    [{ tagIds: ['u', 'x'], tagNames: ['', '工作'] }, { tagIds: ['urgent'] }],
  ];
  for (const [named, known] of uncertain) {
    const result = relations.find(named);
    expect(result).toEqual({ ...inbox, ...known, pendingCloudRelations: named });
    const sent = JSON.parse(JSON.stringify(relations.namesOf(new TodoItem(result))));
    const others = named.tagIds ? { listId: 'inbox', listName: '收集箱' } : { tagIds: [] };
    expect(sent).toEqual({ ...others, ...named });
  }
});

test('a todo that came before its list and tags gets them once they are here', async () => {
  const named = { listId: 'trip', listRemoteId: '60', tagIds: ['u', 'fun'], tagNames: ['加急', '好玩'] };
  await open.todos.addTodo(new TodoItem({ id: 'pack', title: '收拾行李', ...relations.find(named) }));
  expect([relations.lacksLists(), relations.lacksTags()]).toEqual([false, false]);
  await open.todos.updateTodo('pack', todo => todo.copyWith({ needsCloudSync: false }), { sync: false });
  expect([relations.lacksLists(), relations.lacksTags()]).toEqual([true, true]);
  await relations.findAgain();
  expect(open.todos.getTodo('pack')).toMatchObject({ listId: 'inbox', tagIds: ['urgent'] });

  await accounts.addList(new TodoList({ id: 'trip', name: '旅行', color: 0, remoteId: '60' }));
  await open.tags.addTag(new TodoTag({ id: 'fun', name: '好玩', color: 0 }));
  open.log.length = 0;
  await relations.findAgain();
  const found = { listId: 'trip', tagIds: ['urgent', 'fun'], pendingCloudRelations: {} };
  expect(open.todos.getTodo('pack')).toMatchObject({ ...found, needsCloudSync: false });
  expect(open.log.filter(line => line.startsWith('queue'))).toEqual([]);
});

test('a todo leaves a deleted list and deleted tags, and returns should they come back', async () => {
  const sweep = { listId: 'home', tagIds: ['urgent', 'default_tag_work'] };
  await open.todos.addTodo(new TodoItem({ id: 'sweep', ...sweep }));
  const [list, tag] = [accounts.findTodoList('home') as TodoList, open.tags.findTag('urgent') as TodoTag];
  await relations.leaveLists(new Set([list]));
  await relations.leaveTags(new Set([tag]));
  await accounts.deleteList(list);
  await open.tags.deleteTag('urgent');
  await relations.findAgain();
  expect(open.todos.getTodo('sweep')).toMatchObject({ listId: 'inbox', tagIds: ['default_tag_work'] });

  await accounts.addList(list);
  await open.tags.addTag(tag);
  await relations.findAgain();
  expect(open.todos.getTodo('sweep')).toMatchObject({ ...sweep, pendingCloudRelations: {} });
});

test('what was chosen on both devices holds, also of what is not here', () => {
  const previous = new TodoItem({ id: 'pack', listId: 'home', tagIds: ['default_tag_work'] });
  const theirs = previous.copyWith(relations.find({ listId: 'trip', tagIds: ['default_tag_work', 'fun'] }));
  const mine = previous.copyWith({ tagIds: ['urgent'] });
  const tags = { tagIds: ['fun', 'u'], tagNames: ['', '加急'] };
  expect(relations.merge({ mine, theirs, previous })).toEqual({
    ...{ listId: 'inbox', tagIds: ['urgent'] },
    pendingCloudRelations: { listId: 'trip', ...tags },
  });
  const moved = mine.copyWith({ listId: 'work' });
  expect(relations.merge({ mine: moved, theirs, previous })).toEqual({
    ...{ listId: 'work', tagIds: ['urgent'] },
    pendingCloudRelations: tags,
  });
});

test('a tag that was made here goes by the id that it got since, also beside one that is not here', async () => {
  await open.tags.addTag(new TodoTag({ id: 'trip', name: '旅行', color: 0 }));
  await open.todos.addTodo(new TodoItem({ id: 'pack', ...relations.find({ tagIds: ['fun'] }) }));
  const todo = await open.todos.updateTodo('pack', stored => stored.copyWith({ tagIds: ['trip'] }));
  await open.tags.updateTag('trip', tag => tag.copyWith({ cloudId: 't' }));
  expect(relations.namesOf(todo as TodoItem)).toMatchObject({ tagIds: ['fun', 't'] });
});

test('a tag that is known by its name alone is made once, whatever blanks stand around it, and sent', async () => {
  const names = ['旅行', ' 旅行 ', ' '];
  for (const name of names) {
    await open.todos.addTodo(new TodoItem({ id: name, ...relations.find({ tagNames: [name] }) }));
  }
  open.log.length = 0;
  await relations.findAgain();
  const [tag, ...others] = open.tags.tags.filter(({ name }) => ['旅行', ''].includes(name.trim()));
  expect([tag?.color, tag?.isSystem, others]).toEqual([expect.any(Number), false, []]);
  expect(open.todos.todos.map(({ tagIds }) => tagIds)).toEqual([[tag?.id], [tag?.id], []]);
  expect(open.log.filter(line => line.startsWith('queue'))).toEqual([`queue todoTag create ${tag?.id}`]);
});
