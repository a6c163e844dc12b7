/*
 * Runs the move with started services on a test device and answers in place of the sheet that asks
 * for a group. The first test goes through three answers in turn: none, a group that exists, and
 * one that was deleted. Its steps build on each other, so their order matters. A table then covers
 * the choosing of all notes in sight.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { noteGroupsKey } from '../../groups/store/entity_group_store.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { toggleAll } from '../../ui_common/selection/toggle_all.ts';
import { Note } from '../store/note.ts';
import { noteManagerKey } from '../store/note_manager.ts';
import { moveNotesToChosenGroup } from './move_notes.tsx';

test('all chosen notes go to the group in one change, or stay when it is gone', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  const device = await createTestDevice();
  onTestFinished(() => device.dispose());
  const services = await startServices(device);
  const [notes, groups] = [services.get(noteManagerKey), services.get(noteGroupsKey)];
  const chosen = [await notes.createNote(new Note({})), await notes.createNote(new Note({}))];
  const trip = await groups.createGroup('出差', 0xff2196f3);
  const choose = vi.spyOn(services.get(presenterKey), 'showAdaptiveFormSheet');
  const toast = () => services.get(toastCenterKey).toast.value?.text;

  // Null stands for a sheet that was closed without a choice.
  choose.mockResolvedValueOnce(null);
  expect(await moveNotesToChosenGroup(services, chosen)).toBe(false);

  choose.mockResolvedValueOnce({ uuid: trip });
  // Read just before the move: two notes may raise the revision by 1 only, which shows that they
  // are moved in one change.
  const before = notes.revision.value;
  expect(await moveNotesToChosenGroup(services, chosen)).toBe(true);
  expect(choose.mock.lastCall?.[0]).toBe('移动 2 条便签');
  expect([toast(), notes.revision.value - before]).toEqual(['已移至出差', 1]);
  expect(notes.notes.map(note => note.groupUuid)).toEqual([trip, trip]);

  const gone = await groups.createGroup('旧', 0xff2196f3);
  await groups.deleteGroup(gone);
  choose.mockResolvedValueOnce({ uuid: gone });
  // The deleted group is refused, so both notes keep the group from the step before.
  expect(await moveNotesToChosenGroup(services, chosen)).toBe(false);
  expect(toast()).toBe('移动未完成，请重试');
  expect(notes.notes.map(note => note.groupUuid)).toEqual([trip, trip]);
});

// With a and b in sight, a choice of a alone grows to both. Once both are chosen, the choice is
// emptied, even of the hidden one. With nothing in sight it is emptied too.
test.each([
  [['a'], ['a', 'b'], ['a', 'b']],
  [['a', 'b', 'hidden'], ['a', 'b'], []],
  [['a'], [], []],
])('choosing all: %j, with %j in sight', (chosen, shown, result) => {
  expect([...toggleAll(new Set(chosen), shown)]).toEqual(result);
});
