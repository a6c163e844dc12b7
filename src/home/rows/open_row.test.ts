import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { type PageOpener, pageOpenerKey } from '../../app_state/page_opener.ts';
import { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { lessonDetailsKey } from '../../courses/lessons/lesson_details.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { itemOpenerKey } from '../../events/range/item_opener.ts';
import { Note } from '../../notes/store/note.ts';
import { noteManagerKey } from '../../notes/store/note_manager.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import { recordTimeOf, TrackerRecord } from '../../trackers/data/tracker_record.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { openRow } from './open_row.ts';
import type { RowSource, SummaryRow } from './summary_row.ts';

let device: TestDevice;
let services: Services;
let opened: unknown[];
const today = DateTime.wall(2027, 1, 6);

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: today.with({ hour: 10 }) });
  opened = [];
  const pages: PageOpener = {
    canOpen: () => true,
    open: ({ name }, ...input: readonly unknown[]) => void opened.push(name, ...input),
    openTab: id => void opened.push(`tab ${id}`),
  };
  // These recorders put the name or kind first and the input after it, which is the shape that the
  // expected lists below have.
  services = new Services(await startServices(device))
    .provide(pageOpenerKey, pages)
    .provide(itemOpenerKey, { openItem: ({ id, kind }) => void opened.push(kind, id) })
    .provide(lessonDetailsKey, { open: key => void opened.push('lesson', key) });
});
afterEach(() => device.dispose());

/** Presses a row, and gives what that opens and says. */
async function press(source: RowSource, size: 'small' | 'large' = 'large'): Promise<readonly unknown[]> {
  opened = [];
  // A toast left by an earlier press would otherwise be counted as the answer to this one.
  const { toast, overlayToast } = services.get(toastCenterKey);
  for (const slot of [toast, overlayToast]) slot.clear();
  const row: SummaryRow = {
    ...{ key: '', title: '', line: '', trailing: '', isStarred: false, color: null, date: null },
    source,
  };
  const anchor = { getBoundingClientRect: () => ({ left: 0, top: 0, right: 0, bottom: 0 }) };
  openRow(services, row, anchor, { size, openDate: date => opened.push('calendar', date) });
  // `openRow` returns before the opening of a note or tracker has finished, so this waits before
  // the list is read.
  await services.get(noteManagerKey).finishWrites();
  return [...opened, overlayToast.value?.text, toast.value?.text].filter(Boolean);
}

test('opens the very item', async () => {
  const weekly = new RecurrenceRule({ frequency: 'weekly' });
  // The series starts on 30 December and repeats weekly, so the row with the plain id `water` has
  // to open the occurrence of 6 January.
  const watering = new TodoItem({ id: 'water', start: today.addDays(-7), recurrence: weekly });
  await services.get(todoManagerKey).addTodo(watering.copyWith({ repeatOffsetDate: today.addDays(-7) }));
  expect(await press({ kind: 'todo', id: 'water' })).toEqual(['todo', 'water__2027-01-06']);
  expect(await press({ kind: 'specialDay', id: 'mum', type: 'birthday' })).toEqual(['event', 'mum']);
  expect(await press({ kind: 'lesson', key: 'maths' })).toEqual(['lesson', 'maths']);
  const festival = { kind: 'festival', date: today, isSolarTerm: false } as const;
  expect(await press(festival)).toEqual(['calendar', today]);
  // On a small card a festival opens the details of its day and leaves the calendar alone.
  expect(await press(festival, 'small')).toEqual(['date_details', today]);
});

test('leads only to the page of what is locked, and says what is gone', async () => {
  const notes = services.get(noteManagerKey);
  const { id } = await notes.createNote(new Note({ title: '密码' }));
  const note = { kind: 'note', id } as const;
  expect(await press(note)).toEqual(['note', id]);
  await notes.saveNote(id, current => current.copyWith({ isLock: true }));
  // The row still says `note`, as if drawn before the locking. The lock is looked up at the press,
  // so only the tab opens.
  expect(await press(note)).toEqual(['tab note']);
  expect(await press({ kind: 'lockedNote' })).toEqual(['tab note']);
  await notes.deleteNote(id);
  // A note that is gone passes both conditions of `openUnlockedNote`: the tab opens, and
  // `openNote` then says that it cannot be found.
  expect(await press(note)).toEqual(['tab note', '找不到便签']);

  const trackers = services.get(recordManagerKey);
  const stored = await trackers.createRecord(new TrackerRecord({ name: '体重', ...recordTimeOf(today) }));
  const record = { kind: 'record', trackerName: '体重', recordId: stored.id } as const;
  expect(await press(record)).toEqual(['tracker', { name: '体重', recordId: stored.id }]);
  await trackers.changeCategory('体重', item => item.copyWith({ isLock: true }));
  expect(await press(record)).toEqual(['tab record']);
  await trackers.changeCategory('体重', item => item.copyWith({ isLock: false }));
  await trackers.deleteRecord(stored.id);
  // The lock is taken off first, since a locked tracker would lead to its tab before the record is
  // even looked for. A lost record opens no tab and gives only the toast.
  expect(await press(record)).toEqual(['找不到追踪记录']);
});
