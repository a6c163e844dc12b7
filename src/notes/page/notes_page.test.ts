/*
 * Drives the state of the notes page without drawing it, against started services on a test
 * device. Each test gets a fresh device and an attached page, adds notes through the manager and
 * then reads the visible titles, the open note, the counts or the toast. Some tests leave the page
 * and attach it again, to see what happens to its state while nobody looks.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { noteGroupsKey } from '../../groups/store/entity_group_store.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { noteDateLabel } from '../attributes/note_date_texts.ts';
import { renameNoteTag } from '../attributes/rename_note_tag.ts';
import type { NoteEditorState } from '../editor/note_editor.ts';
import { Note } from '../store/note.ts';
import { noteManagerKey } from '../store/note_manager.ts';
import { scopePath, scopeSummary, scopeTitle } from './note_scope.ts';
import { NotesPageState } from './notes_page.ts';

const blue = 0xff2196f3;

let device: TestDevice;
let services: Services;
let page: NotesPageState;
/**
 * Replaced whenever a test attaches the page again, so that the cleanup ends the latest
 * attachment.
 */
let leave: () => void;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  // Two minutes before midnight, which the last test needs to cross into the next day.
  device = await createTestDevice({ now: DateTime.wall(2027, 1, 6, 23, 58) });
  services = await startServices(device);
  page = new NotesPageState({ services, isSinglePane: false });
  leave = page.attach(() => {});
  // Loading ends some time after attaching; without the wait a test could read an empty list.
  await vi.waitFor(() => expect(page.isLoaded).toBe(true));
});
afterEach(async () => {
  // The page is detached before the device under it is disposed of.
  leave();
  await device.dispose();
});

/**
 * Functions rather than values, because the services are new for each test.
 */
const notes = () => services.get(noteManagerKey);
const groups = () => services.get(noteGroupsKey);
const titles = () => page.visibleNotes.map(({ title }) => title).join(' ');
const message = () => services.get(toastCenterKey).toast.value?.text;

/**
 * Creates the notes one after another and returns their ids in the order given, while the list
 * shows them the other way round.
 */
async function add(...fields: ConstructorParameters<typeof Note>[0][]): Promise<string[]> {
  const created: string[] = [];
  // The clock moves on, so that the last note is the first in the list.
  for (const note of fields) {
    device.clock.advance(1);
    created.push((await notes().createNote(new Note(note))).id);
  }
  return created;
}

test('group, view and tag narrow the list, and close the note when it becomes another list', async () => {
  const work = await groups().createGroup('工作', blue);
  const [first = ''] = await add(
    { title: '甲', groupUuid: work, tag: '急', isStar: true },
    { title: '乙', groupUuid: work },
    { title: '丙', tag: '急', year: 2027, month: 1, day: 0 },
  );
  // 丙 has the day 0, which does not make a date, so the view with dates counts none.
  expect([page.counts.ofGroup.get(work), page.counts.ofView('withDate')]).toEqual([2, 0]);

  page.selectGroup(work);
  page.showNote(first);
  // Choosing the same group again is no other list, so the note stays open.
  page.selectGroup(work);
  expect([titles(), page.selectedNoteId]).toEqual(['乙 甲', first]);
  page.toggleTag('急');
  // The note closes although 甲 is still listed, because the tag made it another list. The tag
  // counts 1, not 2, as 丙 lies outside the group.
  expect([titles(), page.selectedNoteId, [...page.counts.ofTag]]).toEqual(['甲', null, [['急', 1]]]);
  expect(scopeSummary(page, groups())).toBe('全部 · 分组:工作 · 标签:急');
  // Choosing a view drops both group and tag. That is why the next toggle switches the tag on
  // rather than off.
  page.selectView('starred');
  page.toggleTag('急');
  expect([titles(), scopeSummary(page, groups())]).toEqual(['甲', '星标 · 标签:急']);
  // Clearing removes the tag but keeps the view.
  page.clearFilters();
  expect([titles(), scopeTitle(page, groups())]).toEqual(['甲', '星标']);
});

test('a list that shows one tag follows its new name, and no two tags become one', async () => {
  await add({ title: '甲', tag: '急' }, { title: '乙', tag: '缓' });
  page.toggleTag('急');
  // 缓 is already the tag of 乙, so the rename is refused and the filter stays as it was.
  expect(await renameNoteTag(services, '急', '缓', '')).toBe(false);
  expect([page.tagFilter, message()]).toEqual(['急', '已存在同名标签，请使用其他名称']);
  expect(await renameNoteTag(services, '急', '马上', '')).toBe(true);
  expect([page.tagFilter, titles()]).toEqual(['马上', '甲']);
  leave();
  // An empty name removes the tag from its notes. This happens while the page is detached, so only
  // attaching again can drop a filter whose tag is gone.
  await renameNoteTag(services, '马上', '', '');
  leave = page.attach(() => {});
  expect([page.tagFilter, titles()]).toEqual([null, '乙 甲']);
});

test('a search looks everywhere but into locked notes', async () => {
  await add(
    { title: '甲', content: '<p>西湖 a+b</p>', tag: '出行' },
    { title: '乙', content: '<p>西湖</p>', isLock: true },
    { title: '西湖', isLock: true, content: '<p>x</p>' },
  );
  // No note has a star, so whatever the search finds shows that the view does not limit it.
  page.selectView('starred');
  page.search('西湖');
  // 乙 has the word only in its locked text and is left out. The other locked note is found by its
  // title.
  expect([titles(), scopeSummary(page, groups())]).toEqual(['西湖 甲', '全部 · 关键字:"西湖"']);
  expect(scopePath(page, groups())).toBe('搜索结果 · 全部便签');
  // Case and the space at the end do not matter, and the plus sign is taken literally.
  page.search('A+B ');
  expect(titles()).toBe('甲');
  page.search('  ');
  // Spaces alone are no keyword, so the starred view is back, and it is empty.
  expect([titles(), page.keyword]).toEqual(['', '']);
});

test('a new note belongs to the chosen group, but not while searching', async () => {
  const trip = await groups().createGroup('旅行计划', blue);
  page.selectGroup(trip);
  // Two presses at once make a single note.
  await Promise.all([page.createNote(), page.createNote()]);
  const created = notes().getNoteById(page.selectedNoteId ?? '');
  expect([created?.groupUuid, notes().notes.length]).toEqual([trip, 1]);

  await groups().deleteGroup(trip);
  // The page falls back to the default group, and the note from the deleted group is listed there.
  expect([scopeTitle(page, groups()), page.visibleNotes]).toEqual(['默认', [created]]);
  page.search('x');
  await page.createNote({ title: '模板' });
  expect(notes().getNoteById(page.selectedNoteId ?? '')).toMatchObject({ title: '模板', groupUuid: '' });

  // A failed creation is caught by the page and reported in a toast, so the call itself does not
  // reject.
  vi.spyOn(notes(), 'createNote').mockRejectedValue(new Error('no'));
  await page.createNote();
  expect(message()).toBe('创建便签失败，请重试');
});

test('a deleted note is closed and no longer chosen; another change leaves it open', async () => {
  const [first = '', second = ''] = await add({ title: '甲' }, { title: '乙' });
  await page.openNote(first);
  await notes().saveNote(second, note => note.copyWith({ isStar: true }));
  expect(page.selectedNoteId).toBe(first);
  // Choosing begins with this note already chosen. From then on, opening a note adds it to the
  // choice.
  page.startOrganising(first);
  await page.openNote(second);
  expect([...page.selectedNoteIds]).toEqual([first, second]);
  await notes().deleteNote(first);
  expect([page.selectedNoteId, [...page.selectedNoteIds]]).toEqual([null, [second]]);
});

test('a second press on the way back, while a note is still being saved, asks nothing again', async () => {
  const [first = ''] = await add({ title: '甲' });
  await page.openNote(first);
  // The first question is answered with no, later ones with yes.
  const mayClose = vi.fn().mockResolvedValueOnce(false).mockResolvedValue(true);
  // The page needs only this one method of the editor here, hence the cast.
  page.editor = { mayClose } as Partial<NoteEditorState> as NoteEditorState;
  await Promise.all([page.closeNote(), page.closeNote()]);
  // Both presses share one question, and its no keeps the note open. The next press asks anew and
  // gets a yes.
  expect([mayClose.mock.calls.length, page.selectedNoteId]).toEqual([1, first]);
  await page.closeNote();
  expect(page.selectedNoteId).toBe(null);
});

test('a note that is pressed in the list while it is being closed stays open', async () => {
  const [first = ''] = await add({ title: '甲' });
  await page.openNote(first);
  page.editor = { mayClose: async () => true } as Partial<NoteEditorState> as NoteEditorState;
  // The editor agrees to close, but the press on the note comes before closing is finished and
  // wins.
  await Promise.all([page.closeNote(), page.openNote(first)]);
  expect(page.selectedNoteId).toBe(first);
});

test('another order of the notes shows at once', async () => {
  await add({ title: 'a' }, { title: 'b' });
  expect(titles()).toBe('b a');
  // Nothing is awaited between the change and the check, so the new order must apply in the same
  // step.
  services.get(appSettingsKey).change({ noteSortMode: 'title' });
  expect(titles()).toBe('a b');
});

test('a locked note closes when the page is left, another one stays open', async () => {
  const [open = '', locked = ''] = await add({ title: '甲' }, { title: '乙', isLock: true });
  // Each note is opened, left and looked at again: the unlocked one is still open, the locked one
  // is not.
  for (const [id, shown] of [
    [open, open],
    [locked, null],
  ] as const) {
    page.showNote(id);
    leave();
    leave = page.attach(() => {});
    expect(page.selectedNoteId).toBe(shown);
  }
  // Another device locks the note while nobody looks.
  page.showNote(open);
  leave();
  // The note was not locked when the page was left, so the lock has to be noticed on attaching.
  await notes().saveNote(open, note => note.copyWith({ isLock: true }));
  leave = page.attach(() => {});
  expect(page.selectedNoteId).toBeNull();
});

test('at midnight 明天 becomes 今天', async () => {
  await add({ title: '甲', year: 2027, month: 1, day: 7 });
  const label = () => page.visibleNotes.map(note => noteDateLabel(note, page.today)).join();
  expect(label()).toBe('明天');
  // From 23:58 on 6 January two minutes lead to the 7th, the date of the note. The page's own day
  // must move with the clock, as nothing else changes here.
  device.clock.advance(2 * 60_000);
  expect(label()).toBe('今天');
});
