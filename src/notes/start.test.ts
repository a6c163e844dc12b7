/*
 * Tests what notes do when the whole app starts on a test device. Each test starts the app through
 * the real services, and those about storage reopen the device and start it again, so that what
 * they check has come through its files. They cover notes in the calendar, saving when the window
 * is hidden, and drafts that are taken up, damaged or unreadable. Draft files are written
 * directly, which leaves the device as if the app had ended before the words reached the note.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../host/testing/test_device.ts';
import { OpenedPages } from '../app/shell/opened_pages.ts';
import { _appInit } from '../app/start/app_init.ts';
import { createServices } from '../app/start/app_services.ts';
import { ValueNotifier } from '../base/change/change_notifier.ts';
import { agendaItemsKey } from '../events/range/agenda_items.ts';
import type { Device } from '../platform/device.ts';
import { toastCenterKey } from '../ui_common/feedback/toast_center.ts';
import { Note } from './store/note.ts';
import { draftOf } from './store/note_draft_file.ts';
import { noteManagerKey } from './store/note_manager.ts';

/**
 * Starts the app on the device and returns the parts the tests look at. Every test also demands by
 * this that _appInit returns an empty list. A test passes its own isVisible only when it wants to
 * hide the window.
 */
async function start(device: Device, isVisible = new ValueNotifier(true)) {
  const services = createServices(device, { isVisible, vibrate() {} }, new OpenedPages([]));
  expect(await _appInit(device, services)).toEqual([]);
  // A function, since the toast is to be read when the test asks, not when the start ends.
  const shownToast = () => services.get(toastCenterKey).toast.value?.text;
  return { notes: services.get(noteManagerKey), agenda: services.get(agendaItemsKey), shownToast };
}

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});

test('notes with a day stand on it in the calendar, the locked ones without their text', async () => {
  await using device = await createTestDevice();
  const { today } = device.clock;
  const { year, month, day } = today;
  const first = await start(device);
  await first.notes.createNote(new Note({ content: '<p>牛奶</p>', year, month, day }));
  await first.notes.createNote(
    new Note({ title: '密码', content: '<p>1234</p>', isLock: true, year, month, day }),
  );
  // Has no day, so it must be missing from the calendar below, though it stays among the notes.
  await first.notes.createNote(new Note({ title: '没有日期' }));

  // A second start on the same files: the entries must come from what was stored, not from the
  // memory of the first.
  const { notes, agenda } = await start(await device.reopen());
  // Other sources may add entries of their own, so only ids that begin with note_ count.
  const shown = (on = today) =>
    agenda
      .viewEntriesOfRange(on, on)
      .filter(({ id }) => id.startsWith('note_'))
      .map(({ title, description }) => [title, description]);
  // The first note has no title and gets the general name 便签, with its text as description. The
  // locked one shows its title, but null in place of 1234.
  expect(shown()).toEqual([
    ['便签', '牛奶'],
    ['密码', null],
  ]);
  // The calendar's entries act on the notes themselves: moving one changes the note's day,
  // deleting one deletes the note.
  await agenda.otherItem('note_1')?.setDate?.(today.addDays(1));
  await agenda.otherItem('note_2')?.delete?.();
  expect([shown(), shown(today.addDays(1))]).toEqual([[], [['便签', '牛奶']]]);
  // Ids count up from 1 in the order of creation, and the list has the newest first; 2 was deleted
  // through the calendar.
  expect(notes.notes.map(({ id }) => id)).toEqual(['3', '1']);
  expect(agenda.otherItem('note_2')).toEqual({ item: null, goneText: '找不到便签' });
});

test('a window that goes out of sight saves what is being written', async () => {
  await using device = await createTestDevice();
  const isVisible = new ValueNotifier(true);
  const { notes } = await start(device, isVisible);
  const flush = vi.fn(async () => {});
  // The registered object is all the manager needs of an editor; no note with this id has to
  // exist.
  notes.editors.register({ noteId: '1', isModified: true, flush });
  isVisible.value = false;
  // Nothing is awaited between hiding and checking, so flush has to be called within the change
  // itself. A window out of sight may get no later turn.
  expect(flush).toHaveBeenCalledOnce();
});

test('the next start brings the last words into the note, and takes away a new one left empty', async () => {
  await using device = await createTestDevice();
  const { notes } = await start(device);
  const note = await notes.createNote(new Note({ title: '买菜', content: '<p>买菜</p>' }));
  // Without title or text, and without a draft: this is the one that has to be gone after the next
  // start.
  await notes.createNote(new Note({}));
  await draftOf(notes.drafts, note).write([{ insert: '买菜和花\n' }]);

  const restarted = await device.reopen();
  // Moves the clock past the moment the notes were made. startNotes takes the instant of its start
  // and hands it to takeUpDrafts, so the notes must lie before it.
  restarted.clock.advance(1);
  const { notes: again } = await start(restarted);
  // The title 买菜 was the same as the first line and follows it to 买菜和花.
  expect(again.notes.map(({ title }) => title)).toEqual(['买菜和花']);
  // Once its words are in the note, the draft has done its work and its file is removed.
  expect(await restarted.files.list('support', 'note_drafts')).toEqual([]);
});

test('a damaged draft leaves its note as it is, stays on the disk and is told of', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await using device = await createTestDevice();
  const { notes } = await start(device);
  const note = await notes.createNote(new Note({ title: '买菜', content: '<p>买菜</p>' }));
  await draftOf(notes.drafts, note).write([{ insert: '买菜和花\n' }]);
  const [name] = await device.files.list('support', 'note_drafts');
  // Still valid JSON, with insdrt where insert belongs. The draft therefore fails by its content,
  // not by its syntax.
  const damaged = '{"version":1,"delta":[{"insdrt":"买菜和花\\n"}]}';
  await device.files.write('support', `note_drafts/${name}`, new TextEncoder().encode(damaged));

  const restarted = await device.reopen();
  const { notes: again, shownToast } = await start(restarted);
  expect(again.notes.map(({ content }) => content)).toEqual(['<p>买菜</p>']);
  const [kept] = await restarted.files.list('support', 'note_drafts');
  const bytes = await restarted.files.read('support', `note_drafts/${kept}`);
  // Compared byte for byte in effect: the file is neither repaired nor rewritten.
  expect(new TextDecoder().decode(bytes ?? undefined)).toBe(damaged);
  expect(shownToast()).toContain('便签「买菜」最后的修改已损坏');
});

test('a new note does not go while its only words lie in a draft that cannot be read', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await using device = await createTestDevice();
  const { notes } = await start(device);
  await draftOf(notes.drafts, await notes.createNote(new Note({}))).write([{ insert: '买菜\n' }]);
  const restart = async (from: TestDevice) => {
    const restarted = await from.reopen();
    restarted.clock.advance(1);
    return restarted;
  };

  const failing = await restart(device);
  // Here the disk fails, not the draft: the file is whole, but every read is refused during this
  // start.
  vi.spyOn(failing.files, 'read').mockRejectedValue(new Error('EIO'));
  // The note looks empty, yet it must stay, since its words may be readable next time.
  expect((await start(failing)).notes.notes).toHaveLength(1);
  const restarted = await restart(failing);
  const [name] = await restarted.files.list('support', 'note_drafts');
  const damaged = '{"version":1,"delta":[{"insdrt":"买菜\\n"}]}';
  await restarted.files.write('support', `note_drafts/${name}`, new TextEncoder().encode(damaged));
  // This start meets a draft that can be read but not understood. What it leaves behind is checked
  // one start later.
  await start(restarted);
  const later = await restart(restarted);
  // By now the empty note is gone, while the damaged file is still there unchanged.
  expect((await start(later)).notes.notes).toEqual([]);
  const [kept] = await later.files.list('support', 'note_drafts');
  const bytes = await later.files.read('support', `note_drafts/${kept}`);
  expect(new TextDecoder().decode(bytes ?? undefined)).toBe(damaged);
});
