/*
 * Checks the forms a note takes outside the app's memory: the map of the queue, the JSON of the
 * cloud, the title made from its content, and the rows of a first-version database. The first
 * tests call the conversions directly and lay partial cloud fields over a note with `copyWith`;
 * the last one opens an old database through the whole store.
 */
import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { openNotes } from './fixtures/test_notes.ts';
import { Note } from './note.ts';
import { noteFieldsFromCloud, noteFromJson, noteToJson, noteToMap } from './note_forms.ts';
import { noteTitleFromContent } from './note_title.ts';

const note = new Note({
  id: '5',
  title: '购物',
  content: '<p>牛奶</p>',
  remoteId: '7',
  syncStatus: 'failed',
  isStar: true,
  groupUuid: 'home',
  groupDirty: true,
});

test('a note that waits in the queue is read as it was; the cloud gets its group only when asked', () => {
  expect(noteFromJson(noteToMap(note))).toEqual(note);
  // The JSON for the cloud does not carry `groupDirty`, so it comes back as false.
  expect(noteFromJson(noteToJson(note))).toEqual(note.copyWith({ groupDirty: false }));
  expect(noteToJson(note, { withGroup: false })).not.toHaveProperty('groupUuid');
  // This note's sync had failed, yet without a cloud id it goes out with status 0.
  expect(noteToJson(note.copyWith({ remoteId: '' }))).toMatchObject({ remote_id: null, sync_status: 0 });
});

// `create_time` counts seconds, also as a string, and is multiplied by 1000; `updated_at` is in
// milliseconds here and stays. A `created_at` of 0 gives way to `create_time`, a missing update
// time takes that of the creation, and an unreadable time becomes 0.
test.each([
  [{ create_time: 1_700_000_000 }, 1_700_000_000_000, 1_700_000_000_000],
  [
    { created_at: 0, create_time: '1700000000', updated_at: 1_700_000_000_123 },
    1_700_000_000_000,
    1_700_000_000_123,
  ],
  [{ created_at: 'x' }, 0, 0],
])('times from the cloud: %o', (json, created, updated) => {
  const { createdAt, updatedAt } = noteFieldsFromCloud(json);
  expect([createdAt?.instant, updatedAt?.instant]).toEqual([created, updated]);
});

test('what the cloud does not say of a note leaves it as it is', () => {
  // The blank title is replaced by the first line that has text, and the number and the string are
  // turned into the types of the note's fields.
  const pulled = {
    remote_id: 7,
    title: ' ',
    content: '<p></p><p>牛奶</p><p>面包</p>',
    color: '255',
    is_star: 1,
  };
  expect(note.copyWith(noteFieldsFromCloud({ title: '旧版' }))).toMatchObject({
    content: '<p>牛奶</p>',
    isStar: true,
    colorValue: note.colorValue,
  });
  expect(note.copyWith(noteFieldsFromCloud(pulled))).toMatchObject({
    id: '5',
    remoteId: '7',
    title: '牛奶',
    colorValue: 255,
    isStar: true,
    groupUuid: 'home',
    syncStatus: 'synced',
  });
  // An empty group takes the note out of its group, whereas a missing one, as above, leaves it
  // there.
  expect(note.copyWith(noteFieldsFromCloud({ ...pulled, groupUuid: '' })).groupUuid).toBe('');
});

// Fifty letters fit and the 51st is cut. The emoji takes two UTF-16 units, the 50th and 51st; a
// cut after 50 would split it, so it is left out whole.
test.each([
  ['<p></p>', '无标题'],
  [`<p>${'字'.repeat(50)}</p>`, '字'.repeat(50)],
  [`<p>${'字'.repeat(51)}</p>`, `${'字'.repeat(50)}...`],
  [`<p>${'字'.repeat(49)}😀</p>`, `${'字'.repeat(49)}...`],
])('the title of %s', (content, title) => {
  expect(noteTitleFromContent(content)).toBe(title);
});

test('notes of the first version are all there, in no group, and the cloud hears which were deleted', async () => {
  await using device = await createTestDevice();
  const file = await device.databases.open('notes.db', {
    version: 1,
    upgrade: async runner => {
      // This table has no columns for groups, so the empty group and the false flag expected below
      // must come from opening it with the present store.
      await runner.execute(`CREATE TABLE notes (id INTEGER PRIMARY KEY AUTOINCREMENT, remote_id TEXT DEFAULT '',
        title TEXT NOT NULL, content TEXT NOT NULL, color_value INTEGER NOT NULL, created_at INTEGER NOT NULL,
        updated_at INTEGER NOT NULL, is_deleted INTEGER DEFAULT 0, sync_status INTEGER DEFAULT 0,
        sync_error TEXT DEFAULT '', is_star INTEGER DEFAULT 0, is_lock INTEGER DEFAULT 0, tag TEXT DEFAULT '',
        year INTEGER DEFAULT 0, month INTEGER DEFAULT 0, day INTEGER DEFAULT 0)`);
    },
  });
  await file.execute(
    "INSERT INTO notes (title, content, color_value, created_at, updated_at) VALUES ('旧', 'a', 1, 5, 6)",
  );
  // These rows get the ids 2 and 3. Both leave the list, but only 2 has a cloud id, so only its
  // deletion is queued.
  for (const remoteId of ['7', '']) {
    const sql = `INSERT INTO notes (title, content, color_value, created_at, updated_at, is_deleted, remote_id)
      VALUES ('删了', '秘密', 1, 5, 6, 1, ?)`;
    await file.execute(sql, [remoteId]);
  }
  const { notes, log } = await openNotes(await device.reopen());
  expect(notes.notes).toMatchObject([{ id: '1', title: '旧', groupUuid: '', groupDirty: false }]);
  expect(log).toEqual(['queue delete 2']);
});
