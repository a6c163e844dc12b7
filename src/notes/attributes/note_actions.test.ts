/*
 * Checks what the user can do to a note from outside its text: lock, open, star, delete, undo and
 * move to a group. The notes, toasts and dialogs are real objects on a test device, while the
 * identity check and the page opener are mocks. Several tests pass on a Note that was read
 * earlier, to show that an action goes by what is stored now.
 */
import { expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { changeEffectsKey, noEffects } from '../../app_state/effects.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { Services } from '../../app_state/services.ts';
import { noUsageEvents } from '../../app_state/usage_events.ts';
import { noteGroups } from '../../groups/start.ts';
import { EntityGroupStore, noteGroupsKey } from '../../groups/store/entity_group_store.ts';
import { answerConfirm } from '../../ui_common/dialogs/fixtures/answer_confirm.ts';
import { OpenLayers } from '../../ui_common/dialogs/open_layers.ts';
import { Presenter, presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { ToastCenter, toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { identityProofKey } from '../../ui_common/identity/identity_proof.ts';
import { openNote } from '../editor/open_note_page.ts';
import { openNotes } from '../store/fixtures/test_notes.ts';
import { Note } from '../store/note.ts';
import { noteManagerKey } from '../store/note_manager.ts';
import { deleteNoteWithConfirm, toggleNoteLock, toggleNoteStar } from './note_actions.ts';
import { effectiveGroupOfNote, moveNotesToGroup } from './note_group.ts';

/**
 * Builds the services anew for each test. By default the identity check says yes to everything.
 * There is no group store among them, so the test that needs one adds it.
 */
async function setUp(device: TestDevice) {
  const { notes, effects } = await openNotes(device);
  const identity = {
    canAuthenticate: vi.fn(async () => true),
    authenticateToOpenNote: vi.fn(async () => true),
  };
  const opener = { canOpen: () => true, open: vi.fn() };
  const toasts = new ToastCenter(device.clock, () => null);
  const presenter = new Presenter(new OpenLayers());
  const services = new Services()
    .provide(deviceKey, device)
    .provide(noteManagerKey, notes)
    .provide(changeEffectsKey, effects)
    .provide(identityProofKey, identity)
    .provide(pageOpenerKey, opener)
    .provide(presenterKey, presenter)
    .provide(toastCenterKey, toasts);
  // toast is a function, so each call reads the message that is showing then.
  return { services, notes, identity, opener, presenter, toasts, toast: () => toasts.toast.value?.text };
}

test('a lock closes the note to whoever cannot prove that it is theirs', async () => {
  await using device = await createTestDevice();
  const { services, notes, identity, opener, toast } = await setUp(device);
  const { id } = await notes.createNote(new Note({ title: '密码' }));
  // Read again at each use, since a Note fetched before a change would still show the old lock.
  const note = () => notes.getNoteById(id) as Note;

  // Holds for one call only. The second attempt gets the default yes and locks the note.
  identity.canAuthenticate.mockResolvedValueOnce(false);
  await toggleNoteLock(services, note());
  expect([note().isLock, toast()]).toEqual([false, '设备不支持生物识别且未设置密码']);
  await toggleNoteLock(services, note());
  expect([note().isLock, toast()]).toEqual([true, '便签已加锁']);
  // Locking asks whether the device could check the user, but does not check them yet.
  expect(identity.authenticateToOpenNote).not.toHaveBeenCalled();

  // Stays in force for both calls below: a failed proof neither opens the note nor takes the lock
  // off.
  identity.authenticateToOpenNote.mockResolvedValue(false);
  await openNote(services, id);
  await toggleNoteLock(services, note());
  expect([note().isLock, opener.open.mock.calls]).toEqual([true, []]);

  identity.authenticateToOpenNote.mockResolvedValue(true);
  await openNote(services, id);
  await toggleNoteLock(services, note());
  expect([note().isLock, opener.open.mock.calls.length]).toEqual([false, 1]);
});

test('a note is not opened before it is known whether it is locked, nor when it is gone', async () => {
  await using device = await createTestDevice();
  const { services, notes, identity, toast } = await setUp(device);
  const { id } = await notes.createNote(new Note({ title: '密码', isLock: true }));
  const show = vi.fn();
  // The first look finds no note, as if it were not known yet. Were that taken for an unlocked
  // note, show would be called although the proof is refused.
  vi.spyOn(notes, 'getNoteById').mockReturnValueOnce(null);
  identity.authenticateToOpenNote.mockResolvedValueOnce(false);
  await openNote(services, id, show);
  // The note disappears while the user is proving who they are. The proof succeeds, but there is
  // nothing left to open, and the user is told so.
  identity.authenticateToOpenNote.mockImplementationOnce(async () => {
    await notes.deleteNote(id);
    return true;
  });
  await openNote(services, id, show);
  expect([show.mock.calls, toast()]).toEqual([[], '找不到便签']);
});

test('an action on a note that was seen a while ago leaves its newer text, and a double press means one', async () => {
  await using device = await createTestDevice();
  const { services, notes, presenter, toast } = await setUp(device);
  const seen = await notes.createNote(new Note({ content: '<p>旧</p>' }));
  await notes.saveNote(seen.id, note => note.copyWith({ content: '<p>新</p>' }));
  // Both presses start from the same unstarred note. If each flipped the stored value, the second
  // would take the star off again.
  await Promise.all([toggleNoteStar(services, seen), toggleNoteStar(services, seen)]);
  expect(notes.getNoteById(seen.id)).toMatchObject({ content: '<p>新</p>', isStar: true });

  // Not awaited here, because it waits for the dialog that the next statement answers.
  const refused = deleteNoteWithConfirm(services, seen);
  expect(await answerConfirm(presenter, false)).toBe(
    '删除便签: 确定要删除便签「无标题」吗？\n此操作不可撤销。',
  );
  expect([await refused, notes.notes.length]).toEqual([false, 1]);
  const deleted = deleteNoteWithConfirm(services, seen);
  await answerConfirm(presenter);
  expect([await deleted, notes.notes, toast()]).toEqual([true, [], '便签已删除']);
});

test('what was pressed by mistake is taken back, and what was written since stays', async () => {
  await using device = await createTestDevice();
  const { services, notes, toasts } = await setUp(device);
  const note = await notes.createNote(new Note({ content: '<p>旧</p>' }));
  // Moves the clock on, so that a new updatedAt would differ from the first one.
  device.clock.advance(60_000);
  await toggleNoteStar(services, note);
  toasts.toast.value?.action?.run();
  // The undo saves in the background and run gives nothing to await, so the test polls for the
  // result.
  await vi.waitFor(() => expect(notes.getNoteById(note.id)?.isStar).toBe(false));
  // Neither the star nor its undo counts as an edit of the note.
  expect(notes.getNoteById(note.id)?.updatedAt).toEqual(note.updatedAt);

  await toggleNoteStar(services, note);
  // Written between the star and its undo. The undo must put back the star alone, not the whole
  // earlier note.
  await notes.saveNote(note.id, stored => stored.copyWith({ content: '<p>新</p>' }));
  expect(toasts.toast.value).toMatchObject({ text: '已添加星标', action: { label: '撤销' } });
  toasts.toast.value?.action?.run();
  await vi.waitFor(() => expect(notes.getNoteById(note.id)?.isStar).toBe(false));
  expect(notes.getNoteById(note.id)?.content).toBe('<p>新</p>');
});

test('notes move to a group that is there, and belong to the one above when it is deleted', async () => {
  await using device = await createTestDevice();
  const { services, notes } = await setUp(device);
  const needs = { databases: device.databases, effects: noEffects, usage: noUsageEvents };
  const groups = new EntityGroupStore(noteGroups, needs);
  services.provide(noteGroupsKey, groups);
  await groups.load();
  const uuid = await groups.createGroup('旅行', 0xff2196f3);
  const moved = await notes.createNote(new Note({ title: '订票' }));
  device.clock.advance(60_000);

  // An id without a note is passed over and does not keep the others from moving.
  await moveNotesToGroup(services, [moved.id, 'gone'], uuid);
  expect(notes.getNoteById(moved.id)).toMatchObject({ groupUuid: uuid, groupDirty: true });
  // A minute has passed on the clock, yet the time of the last edit is the same: moving is no
  // edit.
  expect(notes.getNoteById(moved.id)?.updatedAt.instant).toBe(moved.updatedAt.instant);
  // moved was read before the move, so its group has to come from the stored note with the same
  // id.
  expect(effectiveGroupOfNote(services, moved)).toBe(uuid);

  await groups.deleteGroup(uuid);
  // The deleted group had none above it, so the note now belongs to no group, written as ''.
  expect(effectiveGroupOfNote(services, moved)).toBe('');
  // Moving to a group that is gone fails with an error and is not silently ignored.
  await expect(moveNotesToGroup(services, [moved.id], uuid)).rejects.toThrow('目标分组已不存在');
});
