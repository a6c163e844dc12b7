/*
 * Runs the note manager against the notes.db of a test device and checks what is stored, what
 * memory shows and what reaches the cloud queue. Most tests change notes through `open.notes`,
 * then call `restart` and look again, so that the answer comes from the file and not from memory.
 * Time moves only when a test advances `device.clock`, which makes pauses and sort orders exact.
 * `open.log` collects queue and usage entries in the order they happen.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { openNotes, type TestNotes } from './fixtures/test_notes.ts';
import { Note } from './note.ts';
import { draftOf } from './note_draft_file.ts';

let device: TestDevice;
let open: TestNotes;

// A new device for each test also means that ids start again at 1; several tests below name notes
// as '1', '2' or '3'.
beforeEach(async () => {
  device = await createTestDevice();
  open = await openNotes(device);
});
afterEach(() => device.dispose());

/**
 * Replaces both shared variables. A `notes` taken out of `open` before this call still belongs to
 * the earlier manager, so read `open.notes` again afterwards.
 */
async function restart(): Promise<void> {
  device = await device.reopen();
  open = await openNotes(device);
}

test('a note is there again as it was', async () => {
  const { id } = await open.notes.createNote(
    new Note({
      title: '购物',
      content: '<p>牛奶</p>',
      colorValue: 0xfffff8e1,
      isStar: true,
      isLock: true,
      tag: '家庭',
      groupUuid: 'home',
      year: 2025,
      month: 6,
      day: 20,
    }),
  );
  // Taken from memory before the restart and compared as a whole, so that each field has to
  // survive the way through `noteToRow` and `noteFromJson`, also the flags that are stored as 0 or
  // 1.
  const stored = open.notes.getNoteById(id);
  await restart();
  expect(open.notes.notes).toEqual([stored]);
});

test('text, tag, colour, star and group are each changed on what is stored then', async () => {
  const opened = await open.notes.createNote(new Note({ title: '旧', content: '<p>旧</p>' }));
  // All four saves start before any has finished. Each callback gets the note as stored when its
  // turn comes; built on `opened` instead, a later save would put back the old text or tag. No
  // callback sets `groupDirty`, yet the move to another group has to raise it.
  await Promise.all([
    open.notes.saveNote(opened.id, note => note.copyWith({ title: '新', content: '<p>新</p>' })),
    open.notes.saveNote(opened.id, note => note.copyWith({ tag: '工作' })),
    open.notes.saveNote(opened.id, note => note.copyWith({ colorValue: 1, isStar: true })),
    open.notes.saveNote(opened.id, note => note.copyWith({ groupUuid: 'work' }), { touch: false }),
  ]);
  await restart();
  expect(open.notes.getNoteById(opened.id)).toMatchObject({
    content: '<p>新</p>',
    tag: '工作',
    colorValue: 1,
    isStar: true,
    groupUuid: 'work',
    groupDirty: true,
  });
});

test('a note that only moves to another group is not changed otherwise', async () => {
  const synced = new Note({ content: '<p>a</p>', remoteId: '7', syncStatus: 'synced' });
  const note = await open.notes.createNote(synced, { sync: false });
  // Without this minute, a save that did touch the note would give the same `updatedAt`, and the
  // test could not tell the difference.
  device.clock.advance(60_000);
  const moved = await open.notes.saveNote(note.id, now => now.copyWith({ groupUuid: 'work' }), {
    touch: false,
  });
  expect(moved).toMatchObject({ updatedAt: note.updatedAt, syncStatus: 'synced', groupDirty: true });
});

test('a deleted note stays deleted: no save and no draft brings it back', async () => {
  const known = await open.notes.createNote(new Note({ title: '已同步', remoteId: '7' }));
  const own = await open.notes.createNote(new Note({ title: '本机' }));
  // The drafts are obtained while the notes exist and used again after the deletion: an editor
  // that is still open must not be able to write one either.
  const drafts = [known, own].map(note => draftOf(open.notes.drafts, note));
  for (const draft of drafts) await draft.write([{ insert: '未保存\n' }]);
  for (const { id } of [known, own]) await open.notes.deleteNote(id);

  for (const { id } of [known, own]) {
    await expect(open.notes.saveNote(id, note => note.copyWith({ title: '又来' }))).rejects.toThrow(
      '可能已被删除',
    );
  }
  for (const draft of drafts) await expect(draft.write([{ insert: '又来\n' }])).rejects.toThrow('删除');
  await restart();
  expect(open.notes.notes).toEqual([]);
  expect(await open.notes.drafts.noteIdsWithDrafts(0)).toEqual(new Set());
  const file = await device.openFile('notes.db');
  // Asks for rows whatever their `is_deleted` says: a deletion has to remove the row, not just
  // mark it.
  expect(await file.query('SELECT id FROM notes')).toEqual([]);
  // Drafts and what waits for the cloud know a note by its id.
  expect((await open.notes.createNote(new Note({}))).id).toBe('3');
});

test('a note that cannot be read is there, and nothing overwrites it', async () => {
  const { id } = await open.notes.createNote(new Note({ title: '日记', tag: '旧' }));
  const file = await device.openFile('notes.db');
  // Stores a blob where text belongs. `noteFromJson` then finds content that is no string and sets
  // `isUnreadable`, while the title is still read. The restart is needed because memory holds the
  // readable note.
  await file.execute("UPDATE notes SET content = x'ff00'");
  await restart();
  expect(open.notes.getNoteById(id)).toMatchObject({ title: '日记', isUnreadable: true });
  await expect(open.notes.saveNote(id, note => note.copyWith({ content: 'a' }))).rejects.toThrow('未能保存');
  // Does not fail, unlike `saveNote`: `renameTag` ignores what each single save gives back, so the
  // unreadable note is passed over and keeps its old tag.
  await open.notes.renameTag('旧', '新');
  const again = await device.openFile('notes.db');
  expect(await again.query('SELECT hex(content) AS content, tag FROM notes')).toEqual([
    { content: 'FF00', tag: '旧' },
  ]);
});

test('a change that cannot be stored fails and changes nothing', async () => {
  const note = await open.notes.createNote(new Note({ title: '旧' }));
  const file = await device.openFile('notes.db');
  // Makes SQLite refuse each UPDATE of the table from here on; the note itself was created before.
  await file.execute("CREATE TRIGGER full BEFORE UPDATE ON notes BEGIN SELECT RAISE(ABORT, 'full'); END");
  await expect(open.notes.saveNote(note.id, now => now.copyWith({ title: '新' }))).rejects.toThrow('full');
  // Looks at the same manager without a restart, since memory must not run ahead of the database.
  expect(open.notes.notes).toEqual([note]);
});

test('the cloud hears of a note when the user pauses, of a new one at once, of an empty one not', async () => {
  const { notes, log } = open;
  await notes.createNote(new Note({ content: '<p>a</p>' }));
  const empty = await notes.createNote(new Note({}));
  expect(log.splice(0)).toEqual(['queue create 1', 'usage create_note', 'usage create_note']);
  // The saves come at 0 and 2000 ms, and each starts the pause of 3000 ms anew. At 4000 ms nothing
  // is queued yet; at 5000 ms one update goes out for both.
  for (const text of ['b', 'bc']) {
    await notes.saveNote(empty.id, note => note.copyWith({ content: text }), { userEdit: true });
    device.clock.advance(2000);
  }
  expect(log.splice(0)).toEqual(['usage update_note', 'usage update_note']);
  device.clock.advance(1000);
  expect(log.splice(0)).toEqual(['queue update 2']);
  // Leaves an upload waiting that the deletion has to cancel: 5000 ms later the log shows the
  // deletion but no further update. Without `userEdit` the save is not counted as usage either.
  await notes.saveNote(empty.id, note => note.copyWith({ content: 'bcd' }));
  await notes.deleteNote(empty.id);
  device.clock.advance(5000);
  expect(log).toEqual(['queue delete 2', 'usage delete_note', 'usage client_action']);
});

test('words are found in title, tag and text, and nobody finds the text of a locked note', async () => {
  const { notes, settings } = open;
  for (const fields of [
    { title: 'b 会议' },
    { title: 'B', tag: '会议' },
    { title: 'a', content: '<p>周一<strong>会</strong>议</p>' },
    { title: '会议 c', content: '密码', isLock: true },
    { title: '其他' },
  ]) {
    await notes.createNote(new Note(fields));
    // Gives each note its own time, so that the first expected order, newest first, is certain.
    device.clock.advance(1000);
  }
  const found = (query: string) => notes.searchNotes(query).map(({ title }) => title);
  expect(found('会议')).toEqual(['会议 c', 'a', 'B', 'b 会议']);
  // Setting the mode is enough here: the `notes` getter compares it with the mode of its sorted
  // list and sorts again.
  settings.noteSortMode = 'title';
  expect(found('会议')).toEqual(['B', 'a', 'b 会议', '会议 c']);
  expect(found('密码')).toEqual([]);
  expect(found('')).toHaveLength(5);
});

test('a renamed tag keeps its notes together, and an empty name takes it away', async () => {
  const { notes } = open;
  for (const tag of ['工作', '工作', '家庭', '']) await notes.createNote(new Note({ tag }));
  expect([...notes.tagCounts]).toEqual([
    ['工作', 2],
    ['家庭', 1],
  ]);
  // The new name is already in use, so the two groups become one: 2 + 1 = 3.
  await notes.renameTag('工作', '家庭');
  expect([...notes.tagCounts]).toEqual([['家庭', 3]]);
  await notes.renameTag('家庭', '');
  expect(notes.tagCounts.size).toBe(0);
});

test('a sign-out takes what goes, and nothing else', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  for (const remoteId of ['7', '8', '']) await open.notes.createNote(new Note({ remoteId }));
  // The callback alone decides what goes: note 2 has a remote id as well and stays.
  await open.notes.deleteSyncedNotes(({ id }) => id === '1');
  await restart();
  expect(open.notes.notes.map(({ id }) => id)).toEqual(['3', '2']);
});

test('what is still being written is stored before the window goes', async () => {
  const { notes } = open;
  const { id: noteId } = await notes.createNote(new Note({}));
  const save = async () =>
    void (await notes.saveNote(noteId, note => note.copyWith({ content: '最后的话' })));
  // Stands for an open editor whose `flush` is itself a change of the manager. `finishWrites`
  // therefore has to flush the editors before it waits for the store.
  notes.editors.register({ noteId, isModified: true, flush: save });
  await notes.finishWrites();
  await restart();
  expect(open.notes.getNoteById(noteId)?.content).toBe('最后的话');
});
