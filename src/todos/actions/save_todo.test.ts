import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { noSchedule, TodoItem } from '../../events/model/todo_item.ts';
import { openedItem } from '../../events/operations/opened_item.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { answerChoice } from '../../ui_common/dialogs/fixtures/answer_choice.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { shownDayId } from '../row/todo_row.ts';
import { saveEditedTodo, saveNewTodo } from './save_todo.ts';

let device: TestDevice;
let services: Services;
const monday = DateTime.wall(2027, 1, 4, 8);
/**
 * Covers 4 to 8 January.
 */
const daily = new RecurrenceRule({ frequency: 'daily', count: 5 });
/** A daily todo that is done until Tuesday. */
const pills = new TodoItem({
  id: 'pills',
  title: '吃药',
  start: monday,
  recurrence: daily,
  repeatOffsetDate: monday.addDays(1),
  tagIds: ['home'],
});

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: monday });
  services = await startServices(device);
  // Each test thus begins with 4 and 5 January done and 6, 7 and 8 open.
  await saveNewTodo(services, pills);
});
afterEach(() => device.dispose());

const todos = () => services.get(todoManagerKey);
const answer = (row: number | null) => answerChoice(services.get(presenterKey), row);

/**
 * For an id with a date the item starts on that day, not on the first of the series. An unknown id
 * throws here, so a test does not go on with null.
 */
function open(id: string): TodoItem {
  const opened = openedItem(id, other => todos().getTodo(other));
  if (!opened) throw new Error(id);
  return opened;
}

/** The days until 12 January as the calendar shows them, the done ones marked. */
function shown(): string {
  return services
    .get(agendaItemsKey)
    .viewEntriesOfRange(monday, monday.addDays(8))
    .map(({ title, start, completed }) => `${title}${start.day}${completed ? '✓' : ''}`)
    .join(' ');
}

test('texts and tags belong to the whole series, and nobody is asked', async () => {
  const opened = open('pills__2027-01-07');
  // Another device was faster with these changes.
  await todos().updateTodo('pills', todo => todo.copyWith({ tagIds: ['home', 'health'], star: true }));
  // Compared with the opened item, the edit only changes the title and drops 'home'. 'health' and
  // the star came later from elsewhere, so they must survive the save.
  expect(await saveEditedTodo(services, opened, opened.copyWith({ title: '维生素', tagIds: [] }))).toBe(
    'saved',
  );
  expect(shown()).toBe('维生素4✓ 维生素5✓ 维生素6 维生素7 维生素8');
  expect(open('pills')).toMatchObject({ star: true, tagIds: ['health'] });
});

// The day opened is 7 January, moved by three. Row 0 takes 7 alone to 10, row 1 takes 7 and 8 to
// 10 and 11, and row 2 shifts 4 to 8 onto 7 to 11. With the whole series the done mark moves too,
// from 5 to 8.
test.each([
  [0, '吃药4✓ 吃药5✓ 吃药6 吃药8 维生素10'],
  [1, '吃药4✓ 吃药5✓ 吃药6 维生素10 维生素11'],
  [2, '维生素7✓ 维生素8✓ 维生素9 维生素10 维生素11'],
])(
  'another day is that of one, of all later ones or of the whole series: answer %s',
  async (row, expected) => {
    const opened = open('pills__2027-01-07');
    const [start, end] = [opened.start?.addDays(3), opened.end?.addDays(3)];
    const saved = saveEditedTodo(services, opened, opened.copyWith({ title: '维生素', start, end }));
    await answer(row);
    expect(await saved).toBe('saved');
    expect(shown()).toBe(expected);
  },
);

test('a new repeat is that of the later days or of all, and nothing new is stored nowhere', async () => {
  const opened = open('pills__2027-01-07');
  const before = todos().getTodo('pills');
  expect(await saveEditedTodo(services, opened, opened.copyWith({ description: '' }))).toBe('saved');
  // `toBe` compares identity: the manager still holds the same object, so the edit without a
  // difference replaced nothing although it reports 'saved'.
  expect(todos().getTodo('pills')).toBe(before);

  const recurrence = daily.copyWith({ interval: 2 });
  const saved = saveEditedTodo(services, opened, opened.copyWith({ recurrence }));
  // A changed repeat cannot belong to one day, so row 0 already means the later days here. Three
  // of the five days stay in the old part, which leaves two for the new one: 7 and 9.
  await answer(0);
  expect(await saved).toBe('saved');
  expect(shown()).toBe('吃药4✓ 吃药5✓ 吃药6 吃药7 吃药9');
});

test('a series that ends with its last done day is finished, and open again once it goes on', async () => {
  const opened = open('pills');
  // A count of 2 ends the series on 5 January, which is done already.
  const shorter = opened.copyWith({ recurrence: daily.copyWith({ count: 2 }) });
  const saved = saveEditedTodo(services, opened, shorter);
  await answer(1);
  await saved;
  expect(open('pills').isCompleted).toBe(true);
  // With the two items swapped the edit goes from a count of 2 back to 5, so 6 to 8 return as open
  // days and the completion is withdrawn.
  const longer = saveEditedTodo(services, shorter, opened);
  await answer(1);
  await longer;
  expect([open('pills').isCompleted, shown()]).toEqual([false, '吃药4✓ 吃药5✓ 吃药6 吃药7 吃药8']);
});

test('a finished series without its first day can be changed from a list', async () => {
  const isFinished = { exDates: [monday], repeatOffsetDate: monday.addDays(4), isCompleted: true };
  const series = await todos().updateTodo('pills', todo => todo.copyWith(isFinished));
  // The first day is excluded, so the plain id would not lead to a day that is shown. shownDayId
  // gives the id of 8 January, the last done one.
  const opened = open(shownDayId(services, series ?? pills));
  // The check mark opens that day again, and no other.
  expect(opened.start?.day).toBe(8);
  expect(await saveEditedTodo(services, opened, opened.copyWith({ title: '维生素' }))).toBe('saved');
  expect(shown()).toBe('维生素5✓ 维生素6✓ 维生素7✓ 维生素8✓');
});

test('without a date nothing of it is left', async () => {
  const opened = open('pills');
  const saved = saveEditedTodo(services, opened, opened.copyWith({ ...noSchedule, reminders: [] }));
  await answer(2);
  await saved;
  expect([shown(), todos().todos.length]).toEqual(['', 1]);
  expect(open('pills')).toMatchObject({ start: null, recurrence: null, repeatOffsetDate: null });
});
