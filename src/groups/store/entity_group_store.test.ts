/*
 * Tests EntityGroupStore against a test device with real reopening, so that what a test expects
 * after restart has been read back from storage. The helpers build on each other: start makes and
 * loads a store, restart reopens the device first, and startWith adds groups. Two logs, queued and
 * used, catch what the store reports to the sync queue and to the usage events. Both are replaced
 * on every start, and startWith empties them again, so a test sees only its own changes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { noEffects, type RecordChange } from '../../app_state/effects.ts';
import { noteGroups } from '../start.ts';
import { EntityGroupStore } from './entity_group_store.ts';
import { NoteGroupEntity } from './group_entity.ts';

const blue = 0xff2196f3;
const red = 0xfff44336;

let device: TestDevice;
let queued: string[];
let used: unknown[];

beforeEach(async () => {
  device = await createTestDevice();
});
afterEach(() => device.dispose());

/**
 * Writes each change of a note group as its operation, name and dirty fields; other records are
 * skipped.
 */
async function queue(changes: readonly RecordChange[]): Promise<void> {
  for (const { operation, record } of changes) {
    if (record instanceof NoteGroupEntity) {
      queued.push(`${operation} ${record.name}: ${[...record.dirtyFields]}`);
    }
  }
}

async function start(): Promise<EntityGroupStore> {
  [queued, used] = [[], []];
  const effects = { ...noEffects, queue };
  // Keeps only the second value of each event, which is the name of the action in the expectations
  // below.
  const usage = { record: (_: string, values: object = {}) => void used.push(Object.values(values)[1]) };
  const groups = new EntityGroupStore(noteGroups, { databases: device.databases, effects, usage });
  await groups.load();
  return groups;
}

async function restart(): Promise<EntityGroupStore> {
  device = await device.reopen();
  return start();
}

const namesOf = (groups: EntityGroupStore) => groups.groups.map(({ name }) => name).join(' ');

async function startWith(...names: readonly string[]): Promise<[EntityGroupStore, string[]]> {
  const groups = await start();
  const uuids: string[] = [];
  for (const name of names) uuids.push(await groups.createGroup(name, blue));
  [queued, used] = [[], []];
  return [groups, uuids];
}

test('groups last, and the cloud hears of what was changed in them', async () => {
  const groups = await start();
  const work = await groups.createGroup(' 工作 ', blue);
  await groups.createGroup('工作', red);
  // Taken before the edits, to show further down that they give the group a new operation_id.
  const before = groups.findGroup(work);
  await groups.editGroup(work, '项目');
  // Name and colour are already these, so this adds to neither log.
  await groups.editGroup(work, '项目', blue);
  await groups.editDefaultGroup('默认');
  await groups.editDefaultGroup(undefined, red);
  await groups.deleteGroup(work);
  // Deleting a group again, or editing it once deleted, is no error and leaves no trace in the
  // logs.
  await groups.deleteGroup(work);
  await groups.editGroup(work, '不在了');

  // The edited group is still queued as a create with all its fields, since no sync has taken
  // place in between. Renaming the default group does not appear here, but its new colour does, as
  // a record with an empty name.
  expect(queued).toEqual([
    'create 工作: name,color,parent_uuid,sort_order',
    'create 工作: name,color,parent_uuid,sort_order',
    'create 项目: name,color,parent_uuid,sort_order',
    'create : color',
    'delete 项目: name,color,parent_uuid,sort_order,_delete',
  ]);
  expect(used).toEqual(['create_group', 'create_group', 'edit_group', 'edit_default_group', 'delete_group']);
  expect(groups.findGroup(work)?.data.operation_id).not.toBe(before?.data.operation_id);

  const again = await restart();
  // The remaining group keeps its sort order of 2048; deleting the first does not renumber it.
  expect(again.groups).toMatchObject([{ name: '工作', color: red, sortOrder: 2048 }]);
  expect(again.findGroup(work)).toMatchObject({ name: '项目', isDeleted: true });
  expect([again.defaultGroupName, again.defaultGroupColor]).toEqual(['默认', red]);
});

test('names and colours that cannot be used change nothing', async () => {
  const [groups, [work = '']] = await startWith('工作');
  const wrongName = { name: 'GroupError', message: '分组名称需要 1–80 个字符' };
  for (const name of ['', '  ', '字'.repeat(81), 'a\tb']) {
    await expect(groups.createGroup(name, blue)).rejects.toMatchObject(wrongName);
    await expect(groups.editGroup(work, name)).rejects.toMatchObject(wrongName);
  }
  // The top byte of a colour is its opacity. It is 0 here, while blue and red have ff.
  await expect(groups.editDefaultGroup('个人', 0x2196f3)).rejects.toThrow('请选择不透明的分组颜色');
  expect(namesOf(groups)).toBe('工作');
  // Each of these characters takes two UTF-16 units, so the 80 have a length of 160 and still
  // pass: the limit counts characters.
  await groups.createGroup('𠮷'.repeat(80), blue);
});

test('a group is found by its exact name, and made only once', async () => {
  const [groups, [work]] = await startWith('Work', '工作');
  // The calls run at the same time, yet both for work must end in the same group. Work differs in
  // case and is found as the group that already exists.
  const [lower, again, found] = await Promise.all(
    ['work', 'work', 'Work'].map(name => groups.findOrCreateGroupByName(name)),
  );
  expect([again, found]).toEqual([lower, work]);
  expect(namesOf(groups)).toBe('Work 工作 work');
});

// A gap is counted in the order before the move. With A B C, gap 2 lies between B and C, so A
// dropped there gives B A C; B dropped there stays where it is.
test.each([
  { from: 0, gap: 2, order: 'B A C' },
  { from: 0, gap: 3, order: 'B C A' },
  { from: 2, gap: 0, order: 'C A B' },
  { from: 1, gap: 2, order: 'A B C' },
])('dragged from $from to gap $gap: $order', async ({ from, gap, order }) => {
  const [groups, uuids] = await startWith('A', 'B', 'C');
  await groups.reorderGroupByDrop(uuids, from, gap);
  expect(namesOf(groups)).toBe(order);
  expect(groups.groups.map(({ sortOrder }) => sortOrder)).toEqual([1024, 2048, 3072]);
});

test('moving a group up stops at the top', async () => {
  const [groups, [a = '', , c = '']] = await startWith('A', 'B', 'C');
  await groups.moveGroup(c, -1);
  await groups.moveGroup(a, -1);
  expect(namesOf(groups)).toBe('A C B');
  expect(queued).toHaveLength(3);
});

test('what was begun for one account changes nothing in the next', async () => {
  const [groups] = await startWith('工作');
  const { generation } = groups;
  // Not awaited, so that createGroup begins while the groups are being taken off. That late call
  // has to fail, and the generation has to change.
  const leaving = groups.takeOff(({ name }) => name !== '工作');
  const [, late] = await Promise.allSettled([leaving, groups.createGroup('还是旧账号的', blue)]);
  expect(late.status).toBe('rejected');
  expect(groups.generation).not.toBe(generation);
  expect(namesOf(await restart())).toBe('工作');
});

test('a change outlasts a queue that fails', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // The queue rejects, but createGroup must still resolve and leave the group in storage.
  const failing = { ...noEffects, queue: () => Promise.reject(new Error('no queue')) };
  const usage = { record() {} };
  const groups = new EntityGroupStore(noteGroups, { databases: device.databases, effects: failing, usage });
  await groups.createGroup('工作', blue);
  expect(namesOf(await restart())).toBe('工作');
});

test('reads files of version 2, and leaves alone what is no group or is damaged', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const file = await device.databases.open('note_groups.db', {
    version: 2,
    async upgrade(runner) {
      await runner.execute(
        'CREATE TABLE note_group_entities (stable_key TEXT PRIMARY KEY, remote_id, server_revision, is_deleted, data, dirty_fields)',
      );
    },
  });
  // A has its sort order as the text "3" and must still come after B with 2. The null dirty fields
  // of A become an empty set, its revision 'unknown' becomes 0, and its missing colour becomes
  // blue. The membership and the damaged row must not turn up as groups.
  const rows = [
    ['group:a', '{"entity_type":"group","uuid":"a","name":"A","sort_order":"3"}', null],
    ['group:b', '{"entity_type":"group","uuid":"b","name":"B","sort_order":2,"parent_uuid":"x"}', '["name"]'],
    ['membership:7', '{"entity_type":"membership","note_remote_id":"7","group_uuid":"a"}', '[]'],
    ['group:c', '{damaged', '[]'],
  ];
  for (const row of rows) {
    await file.execute("INSERT INTO note_group_entities VALUES (?, '5', 'unknown', 0, ?, ?)", row);
  }
  const groups = await restart();
  expect(groups.groups).toMatchObject([
    { name: 'B', dirtyFields: new Set(['name']) },
    { name: 'A', remoteId: '5', serverRevision: 0, dirtyFields: new Set(), color: blue },
  ]);
  expect(groups.findEntity('membership:7')).toBeNull();

  // The parent of B is missing, so both stand at the top.
  await groups.moveGroup('b', 1);
  expect(namesOf(await restart())).toBe('A B');
});
