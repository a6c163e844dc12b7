/*
 * Tests how `ItemEditors` picks a form for an item, refuses those that cannot be edited and
 * prepares the start of a new one. Each test gets a fresh device whose clock stands late in the
 * evening, with real services on top. No dialog is drawn: `showForm` is replaced, first by a mock
 * that records what would be opened, then by a function that builds the state of the create panel
 * from the input.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { calendarMoveLockKey } from '../../cloud/calendar_move_lock.ts';
import { subscriptionAccountId } from '../../events/calendars/built_in_calendars.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { CreateItemState } from '../create/create_item.ts';
import { ItemEditors } from './item_editors.ts';

let device: TestDevice;
let services: Services;
let editors: ItemEditors;
const showForm = vi.fn(async () => true);
/**
 * At 23:40 the next full hour is (23 + 1) % 24 = 0, the case in which a start without a time stays
 * at the beginning of its day.
 */
const late = DateTime.wall(2026, 12, 30, 23, 40);

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: late });
  services = await startServices(device);
  editors = new ItemEditors(services);
  editors.showForm = showForm;
});
afterEach(() => device.dispose());

test('each item has its form, or a word why there is none', async () => {
  const shut = { id: 'shut', name: '订阅', accountId: subscriptionAccountId, isWritable: false };
  await services.get(calendarAccountManagerKey).addCategory(new CalendarCategory(shut));
  await services
    .get(eventManagerKey)
    .addEventList([
      new CalendarEvent({ id: 'plain', start: late }),
      new CalendarEvent({ id: 'moving', start: late }),
      new CalendarEvent({ id: 'read', start: late, categoryId: 'shut' }),
      new CalendarEvent({ id: 'born', start: late, specialData: new SpecialDateData({ type: 'birthday' }) }),
    ]);
  await services.get(todoManagerKey).addTodo(new TodoItem({ id: 'todo' }));
  // The lock is taken on the event itself, so 'moving' is found in the store and then refused for
  // the lock.
  services.get(calendarMoveLockKey).acquire([], ['moving']);

  const answers = [];
  // The last three ids were never stored as events. Their category decides: solar terms are
  // refused outright, while a holiday opens unless its day cannot be found, as with number 999.
  // 'gone' has no such category and counts as deleted.
  for (const [id, kind, categoryId] of [
    ['plain', 'event', ''],
    ['todo', 'todo', ''],
    ['moving', 'event', ''],
    ['read', 'event', ''],
    ['gone', 'event', ''],
    ['born', 'event', ''],
    ['solar_term_2027_1', 'event', 'default_category_solar_term'],
    ['holiday_1_2027', 'event', 'default_category_holiday'],
    ['holiday_999_2027', 'event', 'default_category_holiday'],
  ] as const) {
    const item = { id, kind, categoryId };
    const isOpened = await editors.editViewEntry(item);
    // Both methods must agree, or a page could offer editing for an item that is then refused.
    expect(editors.canEdit(item)).toBe(isOpened);
    // An opened form gives true, a refusal the text of its toast. It is read right after the call,
    // before the next refusal can put another text there.
    answers.push(isOpened || services.get(toastCenterKey).overlayToast.value?.text);
  }
  expect(answers).toEqual([
    ...[true, true, '该日程正在移动，请等待完成', '只读日历不支持编辑', '这个日程已被删除', true],
    ...['节气不支持编辑', true, '找不到节日数据'],
  ]);
  // Refused items never get this far. 'born' was passed in as an event but arrives as 'birthday',
  // since the type of its special data goes before its kind.
  expect(showForm.mock.calls).toEqual([
    [{ kind: 'event', id: 'plain' }, undefined],
    [{ kind: 'todo', id: 'todo' }, undefined],
    [{ kind: 'birthday', id: 'born' }, undefined],
    [{ kind: 'holiday', id: 'holiday_1_2027' }, undefined],
  ]);
});

test('in the last hour of today a new event begins after midnight, all else stays on its day', async () => {
  const [today, tomorrow] = [late.date, late.date.addDays(1)];
  const panels: CreateItemState[] = [];
  // Builds the panel from the very input that `showEventEditor` prepared, so the checks below
  // cover both steps together.
  editors.showForm = async editor => {
    if (editor.kind === 'new') panels.push(new CreateItemState(services, editor.input));
    return true;
  };
  for (const start of [today, tomorrow, today.with({ hour: 9 })]) await editors.showEventEditor({ start });
  // The first start reaches the panel as today at 0:00, and the event in it moves on to tomorrow.
  // Tomorrow at 0:00 stays, and so does 9:00 today, because a start with a time is taken as it is.
  expect(panels.map(({ event }) => event.section.dates.start)).toEqual([
    tomorrow,
    tomorrow,
    today.with({ hour: 9 }),
  ]);
  const [panel] = panels;
  expect(panel?.todo.section.dates.start).toEqual(today);
  // The record takes the present moment, 23:40, and not the start that was passed in.
  expect(panel?.record.time).toEqual(late);

  // An all-day event has no hour that could be too late, so it stays on today even at 23:40.
  services.get(appSettingsKey).change({ formAllDayMode: 'true' });
  await editors.showEventEditor({ start: today });
  expect(panels.at(-1)?.event.section.dates).toMatchObject({ allDay: true, start: today });
});
