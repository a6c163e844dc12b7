/*
 * Tests the tag manager against a test device with a real database: what a change leaves in
 * memory, in the file and in the queue for the cloud. A fresh device is made before each test and
 * disposed of after it. start() empties the shared queue, builds a manager and loads it, so the
 * queue holds what happened since the last start. restart() reopens the device first, so whatever
 * is found then was read from storage and not left in memory.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { type ChangeEffects, noEffects } from '../../app_state/effects.ts';
import { TodoTag } from './todo_tag.ts';
import { DuplicateTagNameError, TodoTagManager } from './todo_tag_manager.ts';

let device: TestDevice;
let queued: string[];

beforeEach(async () => {
  device = await createTestDevice();
});
afterEach(() => device.dispose());

const effects: ChangeEffects = {
  ...noEffects,
  // Keeps only operation and name, so an expected entry shows that a tag was queued but not which
  // of its fields changed.
  async queue(changes) {
    for (const { operation, record } of changes) {
      if (record instanceof TodoTag) queued.push(`${operation} ${record.name}`);
    }
  },
};

async function start(): Promise<TodoTagManager> {
  queued = [];
  const tags = new TodoTagManager(device, effects);
  await tags.load();
  return tags;
}

async function restart(): Promise<TodoTagManager> {
  // The variable is replaced, so that afterEach disposes of the device that is open last.
  device = await device.reopen();
  return start();
}

const namesOf = (tags: TodoTagManager) => tags.tags.map(({ name }) => name).join(' ');

test('everybody starts with the same tags, and who deletes them is rid of them', async () => {
  const tags = await start();
  expect(namesOf(tags)).toBe('工作 个人 家庭');
  // Each deletion gives the manager a new list, so this loop goes on undisturbed over the one it
  // began with.
  for (const { id } of tags.tags) await tags.deleteTag(id);
  expect(queued).toEqual(['delete 工作', 'delete 个人', 'delete 家庭']);
  expect((await restart()).tags).toEqual([]);
});

test('what the user changes lasts and goes to the cloud; what came from there does not go back', async () => {
  const tags = await start();
  const added = await tags.addTag(new TodoTag({ name: ' 旅行 ', color: 0xff2196f3 }));
  // The name was trimmed when it was stored, so this one counts as taken: the tag that is there
  // comes back and nothing is queued.
  expect(await tags.addTag(new TodoTag({ name: '旅行', color: 0 }))).toBe(added);
  await tags.updateTag(added.id, tag => tag.copyWith({ color: 0xff000000 }));
  // With sync off this change is stored but not queued. The two entries below come from adding the
  // tag and from its new colour, which is a create as well, since remoteId is set only here.
  await tags.updateTag(added.id, tag => tag.copyWith({ remoteId: '7' }), { sync: false, touch: false });
  expect(await tags.updateTag('gone', tag => tag)).toBeNull();
  expect(queued).toEqual(['create 旅行', 'create 旅行']);

  const again = await restart();
  expect(namesOf(again)).toBe('工作 个人 家庭 旅行');
  expect(again.findTag(added.id)).toMatchObject({ color: 0xff000000, remoteId: '7', sortOrder: 3 });
});

test('two tags never get the same name', async () => {
  const tags = await start();
  const rename = (name: string) => tags.updateTag('default_tag_work', tag => tag.copyWith({ name }));
  // Names are trimmed before they are compared, so the spaces do not get this one past the tag 家庭.
  await expect(rename(' 家庭 ')).rejects.toThrow(DuplicateTagNameError);
  // Trimmed, this is the tag's own name, so no namesake is looked for and the change goes through.
  expect((await rename(' 工作 '))?.name).toBe('工作');
});

test('a tag is known by its cloud id too', async () => {
  const tags = await start();
  await tags.addTag(new TodoTag({ id: 'here', cloudId: 'there', name: '旅行', color: 0 }));
  expect(tags.findTag('there')?.id).toBe('here');
  expect(tags.findTag('')).toBeNull();
});

test('tags remember when a todo was last given them', async () => {
  const tags = await start();
  const { now } = device.clock;
  // Both calls are made before either has finished. The first skips the unknown id and marks the
  // repeated one once; the second finds a mark that is not before now and puts nothing, which
  // leaves one entry in the queue.
  await Promise.all([
    tags.markTagsUsed(['default_tag_work', 'gone', 'default_tag_work']),
    tags.markTagsUsed(['default_tag_work']),
  ]);
  expect(queued).toEqual(['create 工作']);
  const used = (await restart()).findTag('default_tag_work');
  expect(used).toMatchObject({ isSystem: false });
  expect(used?.lastUsedAt?.isSameMoment(now)).toBe(true);
});

test('files of earlier versions keep their tags and get no others', async () => {
  const database = await device.databases.open('todo_tag.db', {
    version: 1,
    upgrade: async runner => {
      await runner.execute(`CREATE TABLE todo_tags (id TEXT PRIMARY KEY, remoteId TEXT, name TEXT NOT NULL,
        color INTEGER, sortOrder INTEGER, isSystem INTEGER DEFAULT 0, lastUsedAt TEXT, createdAt TEXT,
        updatedAt TEXT, deletedAt TEXT, syncStatus INTEGER DEFAULT 0, syncRetryCount INTEGER DEFAULT 0,
        lastSyncAttempt TEXT, syncError TEXT)`);
      // The row has no colour and bears the system mark, though it is none of the starting tags.
      // Loading has to fill in the first and take away the second.
      await runner.execute(`INSERT INTO todo_tags (id, name, isSystem) VALUES ('old', '旧', 1)`);
    },
  });
  await database.close();
  const tags = await start();
  expect(tags.tags).toMatchObject([{ id: 'old', color: 0xff9e9e9e, cloudId: '', isSystem: false }]);
  await tags.updateTag('old', tag => tag.copyWith({ cloudId: 'cloud' }));
  expect((await restart()).findTag('cloud')?.name).toBe('旧');
});

test('a change that cannot be stored changes nothing', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const tags = await start();
  const before = tags.tags;
  const database = await device.openFile('todo_tag.db');
  // The trigger makes the database itself refuse the insert, so the failure comes while the change
  // is being written.
  await database.execute(
    `CREATE TRIGGER full BEFORE INSERT ON todo_tags BEGIN SELECT RAISE(ABORT, 'full'); END`,
  );
  await expect(tags.addTag(new TodoTag({ name: '旅行', color: 0 }))).rejects.toThrow('full');
  // The very same array, not just an equal one: the manager builds a new list whenever it shows a
  // change, so this proves that it showed none.
  expect(tags.tags).toBe(before);
});
