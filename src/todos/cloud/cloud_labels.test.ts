import { afterAll, beforeAll, expect, test } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { noEffects } from '../../app_state/effects.ts';
import type { CloudKind, PulledEdit } from '../../cloud/cloud_kind.ts';
import { openTodos } from '../changes/fixtures/test_todos.ts';
import { syncedTodoLists, syncedTodoTags } from '../store/synced_labels.ts';
import { TodoAccountStore } from '../store/todo_account_store.ts';
import { TodoList } from '../store/todo_list.ts';
import { TodoTag } from '../store/todo_tag.ts';
import type { TodoTagManager } from '../store/todo_tag_manager.ts';
import { CloudRelations } from './cloud_relations.ts';
import { cloudTodoLists } from './cloud_todo_lists.ts';
import { cloudTodoTags } from './cloud_todo_tags.ts';

let device: TestDevice;
let lists: CloudKind<TodoList>;
let tags: CloudKind<TodoTag>;
let tagManager: TodoTagManager;

beforeAll(async () => {
  device = await createTestDevice();
  const opened = await openTodos(device);
  const { todos } = opened;
  tagManager = opened.tags;
  const accounts = new TodoAccountStore(device, noEffects);
  await accounts.load();
  const relations = new CloudRelations(todos, accounts, tagManager);
  const needs = { relations, queue: { waitingDeletion: () => null, queue: async () => {} } };
  lists = cloudTodoLists({ ...needs, accounts, synced: syncedTodoLists(accounts) });
  tags = cloudTodoTags({ ...needs, tags: tagManager, synced: syncedTodoTags(tagManager) });
});
afterAll(() => device.dispose());

const rowOf = (data: unknown) => ({
  ...{ id: '7', clientId: 'home', userData: '', isDeleted: false, updateTime: 1 },
  data,
});

test('lists and tags come back as they were, with what a later version has added', () => {
  const unknownCloudFields = { icon: '🏠' };
  const home = { id: 'h', cloudId: 'home', remoteId: '7', name: '家务', color: 0xff8d6e63, sortOrder: 3 };
  const list = new TodoList({ ...home, parentId: 'work', unknownCloudFields });
  const tag = new TodoTag({ ...home, lastUsedAt: device.clock.now.toUtc(), unknownCloudFields });
  const sentList = lists.toPushItem(list, null);
  const sentTag = tags.toPushItem(tag, null);
  expect(sentList).toMatchObject({ clientId: 'home', data: { id: 'home', parentId: 'work', icon: '🏠' } });
  // A list or tag that came with the app and was deleted untouched is sent with this mark for a moment.
  const untouched = { isSystem: true };
  expect(lists.fromRow(rowOf({ ...sentList.data, ...untouched }), list)).toEqual(list);
  expect(tags.fromRow(rowOf({ ...sentTag.data, ...untouched }), tag)).toEqual(tag);
  expect(lists.toDeletion?.('h', list)).toEqual({ clientId: 'home', data: null });
});

test('a tag may be no more than a name; what lacks one is refused', () => {
  const work = tags.fromRow(rowOf('Work'), null);
  expect(work).toMatchObject({ id: 'tag_7', name: 'Work', remoteId: '7' });
  expect(tags.fromRow(rowOf({ name: 'Work' }), null)).toEqual(work);
  expect(() => tags.fromRow(rowOf({}), null)).toThrow('标签 remoteId=7 缺少名称');
  expect(() => tags.fromRow(rowOf(null), null)).toThrow('标签 remoteId=7 的数据为空或格式无效');
  expect(() => tags.fromRow(rowOf({ id: '', name: 'x' }), null)).toThrow('标签缺少 ID 或名称');
  expect(() => lists.fromRow(rowOf('x'), null)).toThrow('清单 remoteId=7 的数据为空或格式无效');
  expect(() => lists.fromRow(rowOf({ id: 'x' }), null)).toThrow('清单缺少 ID 或名称');
  const elsewhere = { id: 'x', name: 'x', accountId: 'phone' };
  expect(() => lists.fromRow(rowOf(elsewhere), null)).toThrow('待办清单所属账号尚未就绪：phone');
});

test('of a tag that was used on both devices, the later time counts', () => {
  const [early, late] = [device.clock.now, device.clock.now.addDays(1)];
  const previous = new TodoTag({ id: 'a', name: '旅行', color: 0, remoteId: '7' });
  const edit: PulledEdit<TodoTag> = { find: () => null, put() {}, remove() {} };
  const merge = (mine: TodoTag, theirs: TodoTag) => tags.merge?.({ mine, theirs, previous }, edit);
  const [before, after] = [early, late].map(lastUsedAt => previous.copyWith({ lastUsedAt }));
  for (const [mine, theirs] of [
    [before, after],
    [after, before],
  ] as [TodoTag, TodoTag][]) {
    expect(merge(mine.copyWith({ name: '出门' }), theirs)).toMatchObject({ name: '出门' });
    expect(merge(mine, theirs)?.lastUsedAt?.isSameMoment(late)).toBe(true);
  }
});

test('a new tag is the one of its name that another device has made, and none that was deleted there', async () => {
  const trip = await tagManager.addTag(new TodoTag({ id: 'trip', name: '旅行', color: 1 }));
  const row = rowOf({ id: 'other', name: '旅行', color: 1 });
  const found: unknown[] = [];
  await tags.change(edit => found.push(edit.find(row), edit.find({ ...row, isDeleted: true })));
  expect(found).toEqual([trip, null]);
});
