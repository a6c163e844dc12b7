/*
 * Runs `OpenNote` against a test device and follows the text between editor, draft files and
 * store. No surface is attached, so the tests call `edited` and `followStore` themselves, as an
 * editor would. Delays pass through `device.clock.advance`, and failures or hanging saves come
 * from spies on the store and the files. Work that the code starts without awaiting is polled with
 * `vi.waitFor`.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { ToastCenter } from '../../ui_common/feedback/toast_center.ts';
import { openNotes } from '../store/fixtures/test_notes.ts';
import { Note } from '../store/note.ts';
import type { NoteManager } from '../store/note_manager.ts';
import { OpenNote } from './open_note.ts';

/**
 * A document ends with a line break, so `typed('')` is a lone "\n", the same as the empty document
 * of `OpenNote`.
 */
const typed = (text: string) => [{ insert: `${text}\n` }];

/**
 * Registers the note but does not read it, which lets a test leave it while its phase is still
 * 'loading'.
 */
const startNote = (device: TestDevice, notes: NoteManager, id: string) =>
  new OpenNote(id, { notes, clock: device.clock, toasts: new ToastCenter(device.clock, () => null) });

async function openNote(device: TestDevice, notes: NoteManager, id: string): Promise<OpenNote> {
  const note = startNote(device, notes, id);
  await note.open();
  return note;
}

/**
 * The title equals the first line of the default content, so it follows when that line is edited.
 */
async function createNote(device: TestDevice, content = '<p>原文</p>') {
  const { notes } = await openNotes(device);
  const { id } = await notes.createNote(new Note({ title: content && '原文', content }));
  return { notes, id, note: await openNote(device, notes, id) };
}

test('saves the text once the user pauses, and nothing else of the note', async () => {
  await using device = await createTestDevice();
  const { notes, id, note } = await createNote(device);
  note.edited(typed('新'));
  // 1,000 ms is short of the autosave delay of 1,200, and the next edit starts the delay again:
  // the save is due at 2,200, which the later advance just reaches.
  device.clock.advance(1_000);
  note.edited(typed('新文'));
  // Tag and colour change in the store while the text is unsaved. The save must put its text on
  // this newer note, not on the one read at opening.
  await notes.saveNote(id, stored => stored.copyWith({ tag: '工作', colorValue: 0 }));
  note.followStore();
  expect([note.document, notes.getNoteById(id)?.content]).toEqual([typed('新文'), '<p>原文</p>']);
  device.clock.advance(1_200);
  await vi.waitFor(() => expect(note.isModified).toBe(false));
  expect(notes.getNoteById(id)).toMatchObject({
    title: '新文',
    content: '<p>新文</p>',
    tag: '工作',
    colorValue: 0,
  });
});

test('a title that is not the first line stays until that line changes', async () => {
  await using device = await createTestDevice();
  const { notes } = await openNotes(device);
  const { id } = await notes.createNote(new Note({ title: '日本旅行', content: '<p>出发前</p>' }));
  const note = await openNote(device, notes, id);
  const titles: unknown[] = [];
  // The first text leaves the first line alone and the title stays; the second changes that line
  // and the title follows. The third touches only the second line, and the empty text ends in the
  // fallback title.
  for (const text of ['出发前\n护照', '出发\n护照', '出发\n签证', '']) {
    note.edited(typed(text));
    await note.save();
    titles.push(notes.getNoteById(id)?.title);
  }
  expect(titles).toEqual(['日本旅行', '出发', '出发', '无标题']);
});

test('an editor that is left at the end of a save keeps no draft, for which the note would not be synced', async () => {
  await using device = await createTestDevice();
  const { notes, note } = await createNote(device);
  // Bound before the spy is set, since the mock still has to remove the file for real.
  const remove = device.files.remove.bind(device.files);
  let finished: Promise<unknown> | undefined;
  vi.spyOn(device.files, 'remove').mockImplementation((...file) => {
    // Starts `finish` while the save is removing its draft and `isModified` is still true, so
    // `finish` writes the draft once more and has to clear it itself. `??=` keeps the removal made
    // by `finish` from starting another one.
    finished ??= note.finish();
    return remove(...file);
  });
  note.edited(typed('新'));
  await note.save();
  expect(await finished).toBe('saved');
  expect([...(await notes.drafts.noteIdsWithDrafts(0))]).toEqual([]);
});

test('words that were typed while a save ran are saved next', async () => {
  await using device = await createTestDevice();
  const { notes, id, note } = await createNote(device);
  note.edited(typed('一'));
  const saved = note.save();
  // One turn of the microtask queue lets the save begin and take "一" as its document. Without it
  // the first save would already pick up "一二", and no second one would be needed.
  await Promise.resolve();
  note.edited(typed('一二'));
  await saved;
  // The first save starts the next without waiting for it, so `saved` settles before "一二" is
  // stored.
  await vi.waitFor(() => expect(notes.getNoteById(id)?.content).toBe('<p>一二</p>'));
});

test('what was not stored is there again after a crash, and not after the user has taken it back', async () => {
  await using device = await createTestDevice();
  const { id, note } = await createNote(device);
  note.edited(typed('没存上'));
  // Too early for the autosave at 1,200 ms, so the words reach a draft file but not the store.
  device.clock.advance(1_000);
  await vi.waitFor(async () => expect(await device.files.list('support', 'note_drafts')).toHaveLength(1));

  const restarted = await device.reopen();
  const { notes } = await openNotes(restarted);
  const again = await openNote(restarted, notes, id);
  expect([again.document, again.isModified]).toEqual([typed('没存上'), true]);

  // Typing the stored text again makes the document equal to the saved one: nothing is left to
  // save, and the draft is removed in the background.
  again.edited(typed('原文'));
  expect(again.isModified).toBe(false);
  await vi.waitFor(async () => expect(await restarted.files.list('support', 'note_drafts')).toEqual([]));
});

test('a save that fails or takes too long leaves a draft, and the next try stores it', async () => {
  await using device = await createTestDevice();
  const { notes, id, note } = await createNote(device);
  const saveNote = vi.spyOn(notes, 'saveNote').mockRejectedValue(new Error('busy'));
  note.edited(typed('改过'));
  expect(await note.finish()).toBe('draft');

  // With the draft file failing as well, `finish` comes to 'unsaved', which `flush` turns into an
  // error.
  const write = vi.spyOn(device.files, 'write').mockRejectedValue(new Error('full'));
  await expect(note.flush()).rejects.toThrow('便签“原文”自动保存和草稿备份均失败，请复制内容后重试');
  expect(notes.editors.wouldBeLost).toBe(true);
  write.mockRestore();

  // A promise that never settles: only the time limit can end the wait. `mockClear` forgets the
  // earlier calls, so the check below waits for this one.
  saveNote.mockClear().mockReturnValue(new Promise(() => {}));
  const finished = note.finish();
  await vi.waitFor(() => expect(saveNote).toHaveBeenCalled());
  // Equals the longest wait of `finish`. The limit is already running, because it is set before
  // the save reaches `saveNote`.
  device.clock.advance(3_000);
  expect([await finished, notes.editors.wouldBeLost]).toEqual(['draft', false]);

  saveNote.mockRestore();
  const again = await openNote(device, notes, id);
  expect([again.document, await again.finish()]).toEqual([typed('改过'), 'saved']);
  expect(notes.getNoteById(id)?.content).toBe('<p>改过</p>');
});

test('a note that is opened again while its last words still wait to be stored keeps what is added to them', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await using device = await createTestDevice();
  const { notes, id, note } = await createNote(device);
  let giveUp = () => {};
  const locked = new Promise<Note>((_, reject) => {
    giveUp = () => reject(new Error('busy'));
  });
  // Only the first save hangs; the one of the second editor goes to the real store.
  const saveNote = vi.spyOn(notes, 'saveNote').mockReturnValueOnce(locked);
  note.edited(typed('锁着写的'));
  void note.save();
  await vi.waitFor(() => expect(saveNote).toHaveBeenCalled());
  // Not awaited, as it waits for the hanging save. The note counts as released at once, and only a
  // released note hands its unsaved words over.
  const released = note.release();

  const again = await openNote(device, notes, id);
  expect(again.document).toEqual(typed('锁着写的'));
  again.edited(typed('锁着写的，又一句'));
  await again.save();
  // The old save fails after the newer text is stored. Its note has given its words away, so
  // `release` still reports true and overwrites nothing.
  giveUp();
  expect(await released).toBe(true);
  expect(notes.getNoteById(id)?.plainText).toBe('锁着写的，又一句');
});

test('a note that is deleted while its text is being saved stays deleted, and nothing more is said of it', async () => {
  await using device = await createTestDevice();
  const { notes, id, note } = await createNote(device);
  notes.revision.listen(() => note.followStore());
  const deleted = notes.deleteNote(id);
  note.edited(typed('还在写'));
  const saved = note.save();
  note.edited(typed('还在写，没写完'));
  await Promise.all([deleted, saved]);
  // 'saved' also covers a deleted note: with `isModified` false there is nothing left to keep.
  expect([notes.notes, note.isModified, await note.finish()]).toEqual([[], false, 'saved']);
});

// Columns: name, note as created, text typed before leaving, whether it stays. A cloud id, a title
// or some text is each enough to keep a note.
test.each([
  ['new and left empty', new Note({}), '', false],
  ['from the cloud', new Note({ remoteId: '7' }), '', true],
  ['with a title only', new Note({ title: '标题' }), '', true],
  ['written in and emptied', new Note({ title: '原文', content: '<p>原文</p>' }), '', true],
  ['new and written in', new Note({}), '写了', true],
])('closing keeps a note, unless it is new and empty: %s', async (_, created, text, isKept) => {
  await using device = await createTestDevice();
  const { notes } = await openNotes(device);
  const { id } = await notes.createNote(created);
  const note = await openNote(device, notes, id);
  note.edited(typed(text));
  await note.release();
  // A deleted note gives undefined and a kept empty one gives '', which tells the two apart.
  expect(notes.getNoteById(id)?.plainText).toBe(isKept ? text : undefined);
});

test('a new note that is left before it was read goes, too, unless it is opened again', async () => {
  await using device = await createTestDevice();
  const { notes } = await openNotes(device);
  // Releases the note without awaiting `open`, so `release` has to let the reading end before it
  // can judge whether the note is blank.
  const leave = async (id: string) => {
    const note = startNote(device, notes, id);
    void note.open();
    await note.release();
  };
  const { id } = await notes.createNote(new Note({}));
  const left = leave(id);
  // Registers a second editor while the first is leaving; the first finds the note open elsewhere
  // and does not delete it.
  const again = await openNote(device, notes, id);
  await left;
  expect([again.phase, notes.getNoteById(id)?.id]).toEqual(['open', id]);
  await again.release();
  const { id: other } = await notes.createNote(new Note({}));
  await leave(other);
  expect(notes.notes).toEqual([]);
});

test.each([
  ['stored as no text', new Note({ isUnreadable: true })],
  ['a line of which a damaged tag hides', new Note({ content: '<p>一</p><p,二</p>' })],
])('a note that cannot be read stays as it is: %s', async (_, created) => {
  await using device = await createTestDevice();
  const { notes } = await openNotes(device);
  const { id } = await notes.createNote(created);
  const note = await openNote(device, notes, id);
  expect(note.phase).toBe('unreadable');
  // The edit is accepted in memory, but `store` returns early in any phase other than 'open', so
  // the stored content is not touched.
  note.edited(typed('x'));
  await note.release();
  expect(notes.getNoteById(id)?.content).toBe(created.content);
});

test('follows what another device has written, but not under the hands of the user', async () => {
  await using device = await createTestDevice();
  const { notes, id, note } = await createNote(device);
  const write = (content: string) => notes.saveNote(id, stored => stored.copyWith({ content }));
  await write('<p>别处</p>');
  note.followStore();
  expect(note.document).toEqual(typed('别处'));
  note.edited(typed('这里'));
  await write('<p>又是别处</p>');
  note.followStore();
  expect(note.document).toEqual(typed('这里'));
  // A three-way merge: "别处" was read, the store now has "又是别处" and the user wrote "这里". Both new
  // lines are kept, and the editor then takes the merged text from the store.
  await note.save();
  expect([note.document, notes.getNoteById(id)?.plainText]).toEqual([
    typed('又是别处\n这里'),
    '又是别处\n这里',
  ]);
  await notes.deleteNote(id);
  note.followStore();
  expect([note.phase, await note.finish()]).toEqual(['gone', 'saved']);
});
