import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { answerChoice } from '../../ui_common/dialogs/fixtures/answer_choice.ts';
import { answerConfirm } from '../../ui_common/dialogs/fixtures/answer_confirm.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { noTags } from '../../ui_common/tags/tag_picker.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { batchCopyTitles, batchDeleteTodos, batchEditTags, batchSetPriority } from './change_many.tsx';
import { TodoSelection } from './todo_selection.ts';

let device: TestDevice;
let services: Services;
/**
 * Stands in for the pressed element. An empty rectangle is enough, as no test looks at where a
 * menu is placed.
 */
const anchor = { getBoundingClientRect: () => ({ left: 0, top: 0, right: 0, bottom: 0 }) };
const january = (day: number) => DateTime.wall(2027, 1, day);
/**
 * Repeats daily from January 2 and has January 4 as its offset date, so a change that rebuilt the
 * series would show as a lost offset or rule.
 */
const run = new TodoItem({
  ...{ id: 'run', title: '晨跑', start: january(2), tagIds: ['a', 'b'], repeatOffsetDate: january(4) },
  recurrence: new RecurrenceRule({ frequency: 'daily' }),
});
const buy = new TodoItem({ id: 'buy', title: '买菜', tagIds: ['a', 'c'] });

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: january(6) });
  services = await startServices(device);
  await todos().change(edit => {
    edit.addTodo(run);
    edit.addTodo(buy);
  });
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.dispose();
});

/**
 * A function, because `services` is replaced before each test.
 */
const todos = () => services.get(todoManagerKey);
const toast = () => services.get(toastCenterKey).toast.value?.text;

/** Lets each dialog and menu give this answer at once. */
function answerWith(value: unknown) {
  const presenter = services.get(presenterKey);
  for (const ask of ['showAnchoredMenu', 'showAdaptiveFormSheet'] as const) {
    // Both methods get one answer although their result types differ, hence the cast. It holds for
    // all later calls until another answer is set.
    vi.spyOn(presenter, ask).mockResolvedValue(value as never);
  }
}

test('one priority for all, in one change; a repeating todo keeps the days that are done', async () => {
  const change = vi.spyOn(todos(), 'change');
  answerWith('high');
  expect(await batchSetPriority(services, todos().todos, anchor)).toBe(true);
  expect(change).toHaveBeenCalledTimes(1);
  expect(todos().todos).toMatchObject([
    { priority: 'high', repeatOffsetDate: january(4), recurrence: run.recurrence },
    { priority: 'high' },
  ]);
  expect(toast()).toBe('已设置 2 条待办的优先级');
});

test('only the tags that all have in common are taken away', async () => {
  // The common tags are [a], and the answer is [d]. So a goes and d comes: [a, b] becomes [b, d],
  // and [a, c] becomes [c, d].
  answerWith(['d']);
  await batchEditTags(services, todos().todos, anchor);
  expect(todos().todos).toMatchObject([{ tagIds: ['b', 'd'] }, { tagIds: ['c', 'd'] }]);
  // Now [d] is what both have in common, so the same answer changes nothing.
  expect(await batchEditTags(services, todos().todos, anchor)).toBe(false);
  // This answer also takes away b and c, which an ordinary choice leaves alone.
  answerWith(noTags);
  expect(await batchEditTags(services, todos().todos, anchor)).toBe(true);
  expect(todos().todos).toMatchObject([{ tagIds: [] }, { tagIds: [] }]);
  // The action of the toast brings the tags back. It is not awaited here, so the next line asks
  // until they are there.
  services.get(toastCenterKey).toast.value?.action?.run();
  await expect.poll(() => todos().todos).toMatchObject([{ tagIds: ['b', 'd'] }, { tagIds: ['c', 'd'] }]);
});

test('of repeating todos the chosen days are deleted, beside all others', async () => {
  // Not awaited yet: the action stands still until the two questions below are answered.
  const deleted = batchDeleteTodos(services, todos().todos, anchor);
  expect(await answerConfirm(services.get(presenterKey))).toBe(
    '批量删除: 确定删除已选的 2 条待办吗？此操作不可撤销。',
  );
  await answerChoice(services.get(presenterKey), 0);
  expect(await deleted).toBe(true);
  expect(todos().todos).toMatchObject([{ id: 'run', exDates: [january(5)], repeatOffsetDate: january(4) }]);
  expect(toast()).toBe('已删除 2 条待办');
});

test('what cannot be stored changes nothing, and the overlay goes', async () => {
  // Fails as a full disk would, after the user has already chosen a priority.
  vi.spyOn(todos(), 'change').mockRejectedValue(new SqlError('full', 'full'));
  answerWith('low');
  expect(await batchSetPriority(services, todos().todos, anchor)).toBe(false);
  // No success is told, and the overlay is taken away although the work failed.
  expect([toast(), services.get(loadingOverlayKey).status.value]).toEqual([undefined, null]);
});

test('titles are copied as lines', async () => {
  await batchCopyTitles(services, todos().todos, anchor);
  expect(device.clipboard.content).toMatchObject({ text: '晨跑\n买菜' });
});

test('the selection: all, none, one by one, a range, and never what is out of sight', () => {
  // The ids in the order of the page. It also holds ids that are not in `shown`, which is how the
  // range can reach b.
  const selection = new TodoSelection(() => ['a', 'run', 'b', 'buy', 'c']);
  const chosen = () => selection.value && [...selection.value].join();
  const shown = [run, buy];
  selection.begin('run');
  selection.toggleAll(shown);
  expect(chosen()).toBe('run,buy');
  selection.keepShown([buy]);
  expect(chosen()).toBe('buy');
  selection.toggleAll([buy]);
  // Taking all away leaves the selection on, while taking away the last one by hand, as below,
  // ends it.
  expect(chosen()).toBe('');
  selection.toggle('run');
  selection.toggle('run');
  expect(chosen()).toBe(null);
  selection.toggle('buy');
  // The range runs from the last pressed, buy, back to run, and takes in b between them.
  selection.toggle('run', true);
  expect(chosen()).toBe('buy,run,b');
  selection.toggleAll([]);
  expect(chosen()).toBe(null);
});
