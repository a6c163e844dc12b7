import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { itemOpenerKey, openItemByIdKey } from '../../events/range/item_opener.ts';
import { idFromSeries } from '../../events/series/series_family.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { todoTicksKey } from '../../events/todo_toggle/todo_ticks.ts';
import { specialDayPageKey } from '../../special_days/events/special_days_pages.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { answerConfirm } from '../../ui_common/dialogs/fixtures/answer_confirm.ts';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ItemPaneState } from './item_pane.ts';
import { ItemPanelState } from './item_panel.ts';
import { type ItemRef, itemPanelsKey } from './item_panels.ts';

let device: TestDevice;
let services: Services;
/**
 * Wednesday, 6 January 2027, 09:00. It is also the time at which the device's clock starts, so it
 * stands for now and today.
 */
const nine = DateTime.wall(2027, 1, 6, 9);
const daily = new RecurrenceRule({ frequency: 'daily' });

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  // A fixed zone keeps the expected times independent of the machine that runs the tests.
  const timeZone = findZone('America/New_York');
  if (!timeZone) throw new Error('No such zone');
  device = await createTestDevice({ now: nine, timeZone });
  services = await startServices(device);
});
afterEach(() => device.dispose());

const events = () => services.get(eventManagerKey);
const todos = () => services.get(todoManagerKey);

/**
 * Attaches the state with a callback that ignores updates, as nothing is drawn here. The spy is
 * how a test learns that the panel wants to close.
 */
function open(id: string, kind: ItemRef['kind'] = 'event', categoryId = '') {
  const onClose = vi.fn();
  const panel = new ItemPanelState({ services, item: { id, kind, categoryId }, onClose });
  panel.attach(() => {});
  return { panel, onClose };
}

const toast = () => services.get(toastCenterKey).overlayToast.value?.text;

test('tells all of an item, on the clock of the device, and follows its changes', async () => {
  await events().addEvent(
    new CalendarEvent({
      id: 'call',
      title: '越洋电话',
      start: nine.addDays(2),
      end: nine.addDays(2).with({ hour: 10 }),
      startTimezone: 'Asia/Shanghai',
      categoryId: 'default_category_work',
      reminders: [5, 60].map(minutes => {
        // The offset is in microseconds: 5 minutes are 300,000,000. The 60 minutes are expected
        // back as one hour.
        return new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', minutes * 60_000_000) });
      }),
    }),
  );
  const { panel, onClose } = open('call');
  // 09:00 in Shanghai on 8 January is 01:00 UTC, which is 20:00 on 7 January in New York. The
  // device's time comes first and the event's own clock in brackets.
  expect(panel.info).toMatchObject({
    title: '越洋电话',
    time: '1月7日 周四 20:00 - 21:00（上海 1月8日 09:00）',
    dayCount: 1,
    repeats: '单次',
    reminders: '5分钟前、1小时前',
    calendar: '工作',
    isReadOnly: false,
  });
  // The last day counts too: from 1 to 3 February makes three days.
  await events().saveEvent('call', event =>
    event.copyWith({ allDay: true, start: DateTime.wall(2027, 2, 1), end: DateTime.wall(2027, 2, 3) }),
  );
  device.clock.advance(50);
  expect(panel.info).toMatchObject({ time: '2月1日 周一 - 2月3日 周三', dayCount: 3 });

  await events().deleteEvent('call');
  device.clock.advance(50);
  // Closing may come after the clock's step, so the toast is read only once `onClose` has been
  // called.
  await vi.waitUntil(() => onClose.mock.calls.length > 0);
  expect(toast()).toBe('这个日程已被删除');
});

test('a todo without a date says nothing of days, repeats and reminders', async () => {
  const reminders = [new EventReminder({ trigger: ReminderTrigger.at(nine) })];
  await todos().addTodo(new TodoItem({ id: 'bulb', title: '买灯泡', reminders }));
  expect(open('bulb', 'todo').panel.info).toMatchObject({ time: '', repeats: '', reminders: '' });
});

test('what went to another account closes without a word', async () => {
  await events().addEvent(new CalendarEvent({ id: 'call', start: nine }));
  const { onClose } = open('call');
  // Both edits belong to one change, and the id of the new event is derived from the old one. A
  // plain deletion, as in the first test, does bring a toast.
  await events().change(edit => {
    edit.addEvent(new CalendarEvent({ id: idFromSeries('call'), start: nine }));
    edit.deleteEvent('call');
  });
  device.clock.advance(50);
  await vi.waitUntil(() => onClose.mock.calls.length > 0);
  expect(toast()).toBeUndefined();
});

test('a day of a series closes when only that day is gone, and is described by its series', async () => {
  await todos().addTodo(new TodoItem({ id: 'run', title: '晨跑', start: nine, recurrence: daily }));
  // The plain id opens the stored series itself, the dated one its third day, 8 January.
  const [first, third] = [open('run', 'todo'), open('run__2027-01-08', 'todo')];
  expect(third.panel.info).toMatchObject({ time: '1月8日 周五 09:00', repeats: '每天' });

  // Leaves out 8 January only. `findItem` then gets no such day from the series and returns null,
  // while `run` is still found by its own id.
  await todos().updateTodo('run', todo => todo.copyWith({ exDates: [nine.addDays(2)] }));
  device.clock.advance(50);
  await vi.waitUntil(() => third.onClose.mock.calls.length > 0);
  expect(toast()).toBe('这一天的待办已被改动');
  expect(first.onClose).not.toHaveBeenCalled();
});

test('a day that is ticked, and leaves its series for that, is not said to be changed', async () => {
  await todos().addTodo(
    new TodoItem({ id: 'run', title: '晨跑', start: nine.addDays(-2), recurrence: daily }),
  );
  const { onClose } = open(`run__${nine.formatDateKey()}`, 'todo');
  // Not awaited here, because it finishes only after the question below is answered.
  const ticked = services.get(todoTicksKey).toggleTodoCompletion(`run__${nine.formatDateKey()}`);
  const presenter = services.get(presenterKey);
  await vi.waitUntil(() => presenter.layers.length > 0);
  const { content } = presenter.layers[0] ?? expect.fail();
  if (content.kind === 'choice') content.question.choices[0]?.value();
  await ticked;
  device.clock.advance(50);
  await vi.waitUntil(() => onClose.mock.calls.length > 0);
  expect(toast()).toBeUndefined();
});

test('a todo without a date shows its star at once', async () => {
  await todos().addTodo(new TodoItem({ id: 'buy', title: '买菜' }));
  const { panel } = open('buy', 'todo');
  expect(panel.info).toMatchObject({ time: '' });
  await panel.toggleStar();
  device.clock.advance(50);
  expect(panel.todo?.star).toBe(true);
});

test('deletes its item after one question, however often that is asked for', async () => {
  await todos().addTodo(new TodoItem({ id: 'buy', title: '买菜', start: nine }));
  const { panel, onClose } = open('buy', 'todo');
  // The second call comes while the question of the first is still open. One refusal has to settle
  // both, or the wait for `removed` would not end.
  const removed = Promise.all([panel.remove(), panel.remove()]);
  expect(await answerConfirm(services.get(presenterKey), false)).toContain('删除待办');
  await removed;
  // Nothing was deleted, and no second question is left open. Layers that are closed but still
  // listed do not count.
  expect([onClose.mock.calls.length, services.get(presenterKey).layers.filter(({ open }) => open)]).toEqual([
    0,
    [],
  ]);

  const again = panel.remove();
  await answerConfirm(services.get(presenterKey));
  await again;
  device.clock.advance(50);
  expect([onClose.mock.calls.length, toast(), todos().todos]).toEqual([1, '已删除', []]);
});

test('festivals, solar terms and milestones are found though they are not stored', async () => {
  // Dated a month before the searched year, so that round numbers of days such as the hundredth,
  // in March 2027, fall into it.
  const wedding = new CalendarEvent({
    id: 'wedding',
    title: '结婚',
    start: DateTime.wall(2026, 12, 1),
    allDay: true,
    recurrence: new RecurrenceRule({ frequency: 'yearly' }),
    specialData: new SpecialDateData({ type: 'anniversary', originYear: 2026 }),
  });
  await events().addEvent(wedding);
  const shown = services
    .get(agendaItemsKey)
    .viewEntriesOfRange(DateTime.wall(2027), DateTime.wall(2027, 12, 31), { showHidden: true });
  // Keeps the comparison below from passing on two lists that are empty or nearly so.
  expect(shown.length).toBeGreaterThan(30);
  // An entry that cannot be found again by its id gives undefined here and fails the comparison.
  const titles = shown.map(({ id, kind, categoryId }) => open(id, kind, categoryId).panel.info?.title);
  expect(titles).toEqual(shown.map(({ title }) => title));
});

test('a birthday opens its own page, from its menu and from a notice too', async () => {
  // Replaces the opening of pages, so that calls are only recorded.
  const openPage = vi.spyOn(services.get(pageOpenerKey), 'open').mockReturnValue();
  const specialData = new SpecialDateData({ type: 'birthday' });
  const recurrence = new RecurrenceRule({ frequency: 'yearly' });
  await events().addEvent(
    new CalendarEvent({ id: 'mum', start: nine.date, allDay: true, recurrence, specialData }),
  );
  // A later day of the series, not the stored event. The page is expected to get this very id in
  // each of the three ways.
  const item = { id: 'mum__2028-01-06', kind: 'event', categoryId: '' } as const;
  services.get(itemOpenerKey).openItem(item);
  services.get(itemPanelsKey).showInfo(item);
  await services.get(openItemByIdKey)(item.id);
  expect(openPage.mock.calls).toEqual(Array(3).fill([specialDayPageKey, item.id]));

  // A birthday that returns no more has nothing to count, and opens like any item.
  const past = { until: nine.addDays(-300) };
  const showPanel = vi.fn();
  services.get(itemPanelsKey).overPage = showPanel;
  // The birthday now starts on 6 January 2025 and ends its repeats in March 2026, so none is left
  // to come after today.
  await events().saveEvent('mum', event =>
    event.copyWith({ start: nine.addDays(-730).date, recurrence: recurrence.copyWith(past) }),
  );
  services.get(itemOpenerKey).openItem({ ...item, id: 'mum' });
  // The count of pages stays at three from before; only the panel over the page is new.
  expect([openPage.mock.calls.length, showPanel.mock.calls.length]).toEqual([3, 1]);
});

test('opens beside the month, but over whatever hides that', () => {
  const panels = services.get(itemPanelsKey);
  const overPage = vi.fn();
  panels.overPage = overPage;
  const item = { id: 'a', kind: 'event', categoryId: '' } as const;
  const pane = new ItemPaneState({ panels, day: nine });
  // Attaching the state adds the pane to `panels`; the function it returns takes it away again.
  const hide = pane.attach(() => {});
  const opener = services.get(itemOpenerKey);

  opener.openItem(item);
  expect([pane.item?.ref, overPage.mock.calls]).toEqual([item, []]);
  panels.closePane();
  // Stands for an open dialog, which covers the pane although that is still attached.
  const closeDialog = services.get(openLayersKey).add(() => {});
  opener.openItem(item);
  closeDialog();
  hide();
  opener.openItem(item);
  // Two openings went over the page: one under the dialog, one after the pane was gone. Neither
  // put an item into the pane.
  expect([pane.item, overPage.mock.calls.length]).toEqual([null, 2]);
});
