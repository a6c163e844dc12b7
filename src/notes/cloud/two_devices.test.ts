/*
 * Lets two devices change the same notes apart, brings them together through one service and
 * checks that both end up alike with nothing written lost. The devices are started once and
 * shared, so notes of earlier tests are still there; tests therefore look for their own by title
 * or by the beginning of the text. A note has a different id on each device, and writeNote gives
 * both. Changes made before `settle` are made without knowledge of each other.
 */
import { expect, test, vi } from 'vitest';
import type { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { type PairKind, tryPairs } from '../../../tests/harness/pairs.ts';
import { startTwoDevices } from '../../../tests/harness/two_devices.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import { noteGroupsKey } from '../../groups/store/entity_group_store.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { NoteEditorState } from '../editor/note_editor.ts';
import { takeUpDrafts } from '../editor/take_up_drafts.ts';
import { Note, type NoteFields } from '../store/note.ts';
import { draftOf } from '../store/note_draft_file.ts';
import { noteManagerKey } from '../store/note_manager.ts';

const devices = await startTwoDevices();
const { service, a, b, settle } = devices;

const notesOf = ({ services }: CloudDevice) => services.get(noteManagerKey);
/**
 * Sorted, so that the order in which a device keeps its notes doesn't matter.
 */
const textsOf = (device: CloudDevice) =>
  notesOf(device)
    .notes.map(({ plainText }) => plainText)
    .sort();

/** Writes a note that both devices have. Gives its ids there. */
async function writeNote(fields: ConstructorParameters<typeof Note>[0]): Promise<readonly [string, string]> {
  const { id } = await notesOf(a).createNote(new Note(fields));
  await settle();
  // The remote id is the one thing both devices share about a note, so it leads from the id on a
  // to the id on b.
  const { remoteId = '' } = notesOf(a).getNoteById(id) ?? {};
  return [id, notesOf(b).findByRemoteId(remoteId)?.id ?? ''];
}

const add = (device: CloudDevice, id: string, line: string) =>
  notesOf(device).saveNote(id, note => note.copyWith({ content: `${note.content}<p>${line}</p>` }));

test('a note with all that belongs to it is on both devices, also in a new group', async () => {
  const groups = a.services.get(noteGroupsKey);
  const [old, oldThere] = await writeNote({ title: '旧', content: '<p>旧</p>' });
  const groupUuid = await groups.createGroup('旅行', 0xff2196f3);
  // The note is on the service already, without a group. This checks that a move alone is sent
  // too, although `touch: false` marks it as no edit of the text.
  await notesOf(a).saveNote(old, note => note.copyWith({ groupUuid }), { touch: false });
  const look = { isStar: true, isLock: true, colorValue: 0xffe91e63, tag: '出门' };
  const date = { year: 2025, month: 6, day: 20 };
  const [id, there] = await writeNote({ title: '行李', content: '<p>护照</p>', groupUuid, ...look, ...date });
  // The array has to match in length too, so b may hold no other group by now. Tests that create
  // groups have to stand below this one.
  expect(b.services.get(noteGroupsKey).groups).toMatchObject([{ uuid: groupUuid, name: '旅行' }]);
  expect(notesOf(b).getNoteById(oldThere)).toMatchObject({ groupUuid, groupDirty: false });
  const stored = notesOf(a).getNoteById(id);
  // Everything but the local id has to be equal, including the remote id and the times.
  expect(notesOf(b).getNoteById(there)).toEqual(stored?.copyWith({ id: there }));
  for (const device of [a, b]) expect(device.queue.waiting).toEqual([]);
});

test('lines that were written apart are joined; only of the same one the other text is a note of its own', async () => {
  const [here, there] = await writeNote({ title: '菜单', content: '<p>菜单</p><p>汤</p>', isLock: true });
  await add(a, here, '鱼');
  await add(b, there, '豆腐');
  await settle();
  const menusOf = (device: CloudDevice) =>
    notesOf(device)
      .notes.filter(({ title }) => title.startsWith('菜单'))
      .map(({ title, plainText, isLock }) => [title, plainText, isLock])
      .sort();
  // Both lines follow 汤, which neither device changed. mergeNoteText puts the line of `theirs`
  // first, so 鱼 before 豆腐 fits a merge on b.
  for (const device of [a, b]) expect(menusOf(device)).toEqual([['菜单', '菜单\n汤\n鱼\n豆腐', true]]);

  // Rewrites a line that both have, unlike `add`, so the two changes compete for the same place.
  const rewrite = (device: CloudDevice, id: string, soup: string) =>
    notesOf(device).saveNote(id, note => note.copyWith({ content: note.content.replace('汤', soup) }));
  await rewrite(a, here, '鸡汤');
  await rewrite(b, there, '菜汤');
  // The spies have to be there before `settle`, as the message is shown during the pull.
  const toasts = [a, b].map(({ services }) => vi.spyOn(services.get(toastCenterKey), 'showToast'));
  await settle();
  for (const device of [a, b]) {
    // The text of b keeps the note, and the one from a becomes a second note. That one is locked
    // as well, or the words of a locked note would lie open.
    expect(menusOf(device)).toEqual([
      ['菜单', '菜单\n菜汤\n鱼\n豆腐', true],
      ['菜单（另一份）', '菜单\n鸡汤\n鱼\n豆腐', true],
    ]);
  }
  const told = toasts.flatMap(({ mock }) => mock.calls.map(([text]) => text));
  // One message from both devices together: the device that made the second note tells of it, and
  // the other just receives it.
  expect(told).toEqual([expect.stringContaining('「菜单（另一份）」')]);
});

test('what this device has sent itself is no other text, also when the answer was lost', async () => {
  const [here, there] = await writeNote({ title: '日记', content: '<p>日记</p>' });
  await add(a, here, '今天去');
  // One push goes wrong in such a way that a gets no answer. It can't know whether 今天去 has
  // arrived.
  const end = service.fault('lost', { path: '/sync/push', times: 1 });
  await notesOf(a).finishWrites();
  await a.queue.persistAndProcess();
  // Waits until the failed attempt is counted, so that the fault has struck before it is ended.
  await vi.waitFor(() => expect(a.queue.waiting[0]?.retryCount).toBe(1));
  end();
  // Rewrites the very line that was sent. Were the sent text taken for somebody else's, 今天去 and
  // 今天去爬山 would compete for one line and leave two notes.
  await notesOf(a).saveNote(here, note => note.copyWith({ content: '<p>日记</p><p>今天去爬山</p>' }));
  await notesOf(b).saveNote(there, note => note.copyWith({ isStar: true }));
  await settle();
  for (const device of [a, b]) {
    expect(textsOf(device).filter(text => text.startsWith('日记'))).toEqual(['日记\n今天去爬山']);
  }
});

test('a note that somebody has written in comes back, whoever has deleted it', async () => {
  const [first, firstThere] = await writeNote({ content: '<p>甲</p>' });
  const [second, secondThere] = await writeNote({ content: '<p>乙</p>' });
  // Both directions are tried: the first note is deleted on a and written in on b, the second the
  // other way round.
  await notesOf(a).deleteNote(first);
  await add(b, firstThere, '新');
  await add(a, second, '新');
  await notesOf(b).deleteNote(secondThere);
  await settle();
  for (const device of [a, b]) {
    expect(textsOf(device)).toEqual(expect.arrayContaining(['甲\n新', '乙\n新']));
  }
  const [third, thirdThere] = await writeNote({ content: '<p>丙</p>' });
  await notesOf(a).deleteNote(third);
  const groupUuid = await b.services.get(noteGroupsKey).createGroup('丁', 0xff2196f3);
  // Being moved to a group is not being written in, so this note stays deleted, unlike the two
  // above.
  await notesOf(b).saveNote(thirdThere, note => note.copyWith({ groupUuid }), { touch: false });
  await settle();
  for (const device of [a, b]) expect(textsOf(device)).not.toContain('丙');
});

test('an open note takes what is written elsewhere, and joins it with the words that are typed in it', async () => {
  const [here, there] = await writeNote({ content: '<p>读</p>' });
  const editor = new NoteEditorState({ services: b.services, noteId: there });
  const leave = editor.attach(() => {});
  await vi.waitFor(() => expect(editor.note.phase).toBe('open'));
  await add(a, here, '一');
  await settle();
  expect(editor.note.document).toEqual([{ insert: '读\n一\n' }]);

  await add(a, here, '二');
  // Only a settles here: 二 is on the service while b has not heard of it.
  await a.settle();
  // Words typed in the editor but not stored yet. A row with another text must not replace them.
  editor.note.edited([{ insert: '读\n一\n三\n' }]);
  await b.engine.pullAll();
  // The pull has met the new row but puts it off, as the note is being edited, so the document
  // stays as typed.
  expect(editor.note.document).toEqual([{ insert: '读\n一\n三\n' }]);
  await settle();
  // Once the typed words are stored, the row is read again and merged: 二 from the service stands
  // before 三.
  expect(editor.note.document).toEqual([{ insert: '读\n一\n二\n三\n' }]);
  editor.isGone = true;
  leave();
  for (const device of [a, b]) {
    expect(textsOf(device).filter(text => text.startsWith('读'))).toEqual(['读\n一\n二\n三']);
  }
});

test('a note that is locked is so at once on the device where it is open, and has to be opened anew', async () => {
  // The first round sends the lock alone. In the second a new text comes with it, so the row has
  // to wait for the typed words, but the lock must not wait.
  for (const withText of [false, true]) {
    const [here, there] = await writeNote({ content: '<p>密码</p>' });
    const onGone = vi.fn();
    const editor = new NoteEditorState({ services: b.services, noteId: there, onGone });
    const leave = editor.attach(() => {});
    await vi.waitFor(() => expect(editor.note.phase).toBe('open'));
    // Typed before the lock arrives. These words must survive although the editor is closed over
    // them.
    editor.note.edited([{ insert: '密码\n还没有保存\n' }]);
    if (withText) await add(a, here, '一二三');
    await notesOf(a).saveNote(here, note => note.copyWith({ isLock: true }));
    await settle();
    expect(notesOf(b).getNoteById(there)?.isLock).toBe(true);
    await vi.waitFor(() => expect(onGone).toHaveBeenCalled());
    editor.isGone = true;
    leave();
    await settle();
    const locked = notesOf(a).notes.filter(({ plainText }) => plainText.startsWith('密码'));
    // Asked on a, so the words typed on b were not just kept there but sent. Finding them also
    // shows that the list is not empty, for which `every` would be true in any case.
    expect(locked.map(({ plainText }) => plainText)).toContain('密码\n还没有保存');
    expect(locked.every(({ isLock }) => isLock)).toBe(true);
  }
});

test('words that an earlier window did not come to store replace nothing that has come since', async () => {
  const [here, there] = await writeNote({ content: '<p>稿</p>' });
  const note = notesOf(b).getNoteById(there);
  // Writes the draft straight to its store, with no editor open, as a window leaves it that ends
  // before saving.
  if (note) await draftOf(notesOf(b).drafts, note).write([{ insert: '稿\n四\n' }]);
  await add(a, here, '五');
  await settle();
  // The draft began from 稿 alone. It has to be merged with the note, which holds 五 by now, rather
  // than stored over it.
  await takeUpDrafts(b.services, 0);
  await settle();
  for (const device of [a, b]) {
    expect(textsOf(device).filter(text => text.startsWith('稿'))).toEqual(['稿\n五\n四']);
  }
});

test('a note stays locked where the other device ended before it could say what it had changed', async () => {
  const [here, there] = await writeNote({ content: '<p>锁</p>' });
  await notesOf(a).saveNote(here, note => note.copyWith({ isLock: true }));
  await a.settle();
  await add(b, there, '六');
  // b ends with 六 not yet sent, and what the note was like before is lost with it. The merge then
  // has no `previous` and can't tell whether b unlocked the note or never knew of the lock, so a
  // lock on either side counts.
  await b.kill();
  await settle();
  for (const device of [a, b]) {
    const locked = notesOf(device).notes.filter(({ plainText }) => plainText.startsWith('锁'));
    // The text needs no second note: without a `previous`, mergeNoteText keeps 锁 and 六, as they
    // hold every line of the other text.
    expect(locked).toMatchObject([{ plainText: '锁\n六', isLock: true }]);
  }
});

test('what a newer version of the app has written in a note stays in it', async () => {
  const [here, there] = await writeNote({ content: '<p>新版</p>' });
  // Stands in for a field that this version doesn't know. b has to keep it when it reads the note
  // and send it back along with its own line.
  await notesOf(a).saveNote(here, note => note.copyWith({ unknownCloudFields: { mood: 'good' } }));
  await settle();
  await add(b, there, '旧版写的');
  await settle();
  expect(notesOf(a).getNoteById(here)).toMatchObject({
    plainText: '新版\n旧版写的',
    unknownCloudFields: { mood: 'good' },
  });
});

test('changes made apart: each thing about a note is as somebody has left it', async () => {
  // Both groups have the same name, so only their ids tell them apart.
  const groupUuids = [0, 1].map(() => a.services.get(noteGroupsKey).createGroup('组', 0xff2196f3));
  const [first = '', second = ''] = await Promise.all(groupUuids);
  // Two texts that were written at once both stay.
  const find = (device: CloudDevice, name: string) =>
    notesOf(device)
      .notes.filter(({ content }) => content.includes(`<p>${name}</p>`))
      .sort((one, other) => Number(one.remoteId) - Number(other.remoteId))[0];
  // Makes an edit out of a change. `who` tells the two sides apart, so that both can change the
  // same field to different values, such as 行李0 and 行李1.
  const save =
    (change: (note: Note, who: number) => Changes<NoteFields>): PairKind['edits'][string] =>
    (device, name, who) =>
      notesOf(device).saveNote(find(device, name)?.id ?? '', note => note.copyWith(change(note, who)));
  // The edits for tryPairs to combine. `light` names tag and group, the fields that cloudNotes
  // lists under `byProducts`. `groups` keeps the date whole: of 15 June and 1 July one has to win,
  // while a merge of single fields could give 15 July, which nobody chose.
  const kind: PairKind = {
    make: (device, name) =>
      notesOf(device).createNote(
        new Note({ title: '护照', content: `<p>${name}</p>`, year: 2025, month: 6, day: 30 }),
      ),
    read(device, name) {
      const note = find(device, name);
      if (!note) return null;
      // Ids and times are left out, as they may differ between devices that otherwise agree.
      const { title, content, colorValue, isStar, isLock, tag, groupUuid, year, month, day } = note;
      return { title, content, colorValue, isStar, isLock, tag, groupUuid, year, month, day };
    },
    edits: {
      title: save((_, who) => ({ title: `行李${who}` })),
      text: save(({ content }, who) => ({ content: `${content}<p>${who}</p>` })),
      color: save((_, who) => ({ colorValue: 0xff000010 + who })),
      star: save(() => ({ isStar: true })),
      lock: save(() => ({ isLock: true })),
      tag: save((_, who) => ({ tag: `标签${who}` })),
      group: save((_, who) => ({ groupUuid: who === 0 ? first : second })),
      date: save((_, who) => (who === 0 ? { day: 15 } : { month: 7, day: 1 })),
      noDate: save(() => ({ year: 0, month: 0, day: 0 })),
      deletion: (device, name) => notesOf(device).deleteNote(find(device, name)?.id ?? ''),
    },
    groups: [['year', 'month', 'day']],
    light: ['tag', 'group'],
    quick: ['title', 'tag', 'date', 'noDate', 'deletion'],
  };
  expect(await tryPairs(kind, devices)).toEqual([]);
});
