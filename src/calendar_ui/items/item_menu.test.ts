/*
 * Runs the item menu and the actions behind it against real services on a test device whose clock
 * stands at 1 March 2027, 8:00. The tests cover which entries each kind of item gets, the way to
 * neighbouring repeats, deletion with its question and refusals, items of an added source, and
 * opening by id alone. Device and services are made anew for each test, so stored items don't
 * carry over. Toasts and the spies `showDate`, `open` and `overPage` show what the user would have
 * seen.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { holidayManagerKey } from '../../calendar_core/festivals/holiday_manager.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { subscriptionAccountId } from '../../events/calendars/built_in_calendars.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { itemSharerKey } from '../../events/operations/item_sharer.ts';
import { ShareBasket } from '../../events/operations/share_basket.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { highlightedOccurrenceKey } from '../../events/range/highlighted_occurrence.ts';
import { itemOpenerKey } from '../../events/range/item_opener.ts';
import type { OtherItem } from '../../events/range/item_source.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { answerConfirm } from '../../ui_common/dialogs/fixtures/answer_confirm.ts';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { calendarPagesKey } from '../page/calendar_pages.ts';
import { findItem } from '../panel/find_item.ts';
import { itemInfoOf } from '../panel/item_info.ts';
import type { ItemRef } from '../panel/item_panels.ts';
import { itemPanelsKey } from '../panel/item_panels.ts';
import { deleteViewEntry } from './delete_view_entry.ts';
import { buildItemMenu } from './item_menu.ts';
import { openItemById } from './open_item_by_id.ts';
import { goToNeighbour } from './repeat_navigation.ts';

let device: TestDevice;
let services: Services;
/**
 * Days of March 2027, the 1st being a Monday; without an hour it is midnight.
 */
const march = (day: number, hour = 0) => DateTime.wall(2027, 3, day, hour);
const weekly = new RecurrenceRule({ frequency: 'weekly' });
/**
 * Shared by all tests and not cleared here, which is why the assertions look at its last call and
 * not at a count.
 */
const showDate = vi.fn();

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: march(1, 8) });
  services = await startServices(device);
  // Without a page in the calendar the menu leaves out the entries that go to the next or previous
  // repeat. The page's `showDate` also records where such a step leads.
  services.get(calendarPagesKey).add({ date: march(1), showDate, returnToday() {} });
});
afterEach(() => device.dispose());

const toast = () => services.get(toastCenterKey).overlayToast.value?.text;
/**
 * The defaults describe a plain event without a category; built-in days need theirs passed in.
 */
const item = (id: string, kind: ItemRef['kind'] = 'event', categoryId = ''): ItemRef => ({
  ...{ id, kind, categoryId },
});

/** The entries of a menu, one group a line. */
function menuOf(ref: ItemRef): readonly string[] {
  // Joining the labels of a group by spaces lets one string check both the grouping and the order
  // of the entries.
  return buildItemMenu(services, ref).map(group => group.map(({ label }) => label).join(' '));
}

test('each kind of item has its menu', async () => {
  // A calendar of the subscription account that can't be written: its events lose move, date, edit
  // and delete, but keep an entry for reminders.
  const shut = { id: 'shut', name: '订阅', accountId: subscriptionAccountId, isWritable: false };
  await services.get(calendarAccountManagerKey).addCategory(new CalendarCategory(shut));
  const born = new SpecialDateData({ type: 'birthday' });
  await services
    .get(eventManagerKey)
    .addEventList([
      new CalendarEvent({ id: 'plain', title: '开会', start: march(1, 9) }),
      new CalendarEvent({ id: 'read', title: '球赛', start: march(1, 9), categoryId: 'shut' }),
      new CalendarEvent({ id: 'born', title: '妈妈', start: march(1), allDay: true, specialData: born }),
    ]);
  // With the offset date on 1 March the first day counts as done and the 8th doesn't, so one
  // series yields both 取消完成 and 标记完成.
  await services
    .get(todoManagerKey)
    .addTodo(new TodoItem({ id: 'run', start: march(1), recurrence: weekly, repeatOffsetDate: march(1) }));
  const menus = {
    event: menuOf(item('plain')),
    'read-only': menuOf(item('read')),
    birthday: menuOf(item('born')),
    'first day of a todo': menuOf(item('run', 'todo')),
    'second day': menuOf(item('run__2027-03-08', 'todo')),
    'solar term': menuOf(item('solar_term_2027_惊蛰', 'event', 'default_category_solar_term')),
    festival: menuOf(item('holiday_1_2027', 'event', 'default_category_holiday')),
    gone: menuOf(item('gone')),
  };
  // Groups without entries don't appear, so the lists differ in length. The birthday can change
  // its date but not its calendar, and the item that is gone has no menu at all.
  expect(menus).toEqual({
    event: ['显示简介', '移动', '设置日期…', '编辑 删除'],
    'read-only': ['显示简介', '编辑提醒'],
    birthday: ['显示简介', '设置日期…', '编辑 删除'],
    'first day of a todo': [
      '显示简介',
      '取消完成 标签 星标 优先级',
      '移动',
      '设置日期…',
      '前往下一个重复',
      '编辑 删除',
    ],
    'second day': [
      '显示简介',
      '标记完成 标签 星标 优先级',
      '移动',
      '设置日期…',
      '前往下一个重复 前往上一个重复',
      '编辑 删除',
    ],
    'solar term': ['显示简介', '设置提醒'],
    festival: ['显示简介', '前往下一个重复 前往上一个重复', '设置提醒', '编辑 删除'],
    gone: [],
  });
  services.provide(itemSharerKey, {
    basket: new ShareBasket(),
    shareItem() {},
    shareBasket() {},
    chooseItems() {},
    openShareCenter() {},
  });
  expect(menuOf(item('plain'))).toContain('分享');
  expect(menuOf(item('run', 'todo'))).not.toContain('分享');
});

test('the way to the next day passes over deleted ones, also years after the first', async () => {
  // Weekly since Monday, 2 March 2015, with 8 March 2027 taken out. The search for neighbours has
  // to work some twelve years after the start.
  const old = new CalendarEvent({
    ...{ id: 'old', title: '晨会', start: DateTime.wall(2015, 3, 2, 9), recurrence: weekly },
    exDates: [march(8, 9)],
  });
  await services.get(eventManagerKey).addEvent(old);
  const closeDialog = vi.fn();
  services.get(openLayersKey).add(closeDialog);
  // One step back from the 15th would be the 8th, which is deleted, so the step lands on the 1st.
  // The open dialog is closed once on the way.
  goToNeighbour(services, item('old__2027-03-15'), 'previous');
  expect([showDate.mock.lastCall, closeDialog.mock.calls.length]).toEqual([[march(1)], 1]);

  const highlighted = services.get(highlightedOccurrenceKey);
  const entries = services.get(agendaItemsKey).viewEntriesOfRange(march(1), march(31));
  // The entries are fetched once, but the highlight is asked for at each call, so the same list
  // can be compared before and after the clock moves.
  const lit = () => entries.filter(entry => highlighted.holds(entry)).map(({ id }) => id);
  expect(lit()).toEqual(['old__2027-03-01']);
  // The highlight lasts for a limited time: 2,500 ms later no entry holds it.
  device.clock.advance(2_500);
  expect(lit()).toEqual([]);

  const womensDay = item('holiday_5_2027', 'event', 'default_category_holiday');
  goToNeighbour(services, womensDay, 'next');
  // A festival steps by years: from 8 March 2027 the next is 8 March 2028.
  expect(showDate.mock.lastCall).toEqual([DateTime.wall(2028, 3, 8)]);
});

test('festivals are deleted after a question, solar terms never', async () => {
  const holidays = services.get(holidayManagerKey);
  const [holiday] = holidays.holidays;
  const ref = item(`holiday_${holiday?.id}_2027`, 'event', 'default_category_holiday');
  // Not awaited yet, because the promise waits for the question that `answerConfirm` answers in
  // the next statement. Awaiting it here would block the test.
  const deleted = deleteViewEntry(services, ref);
  expect(await answerConfirm(services.get(presenterKey))).toContain(
    `删除节日: 确定删除节日「${holiday?.name}」`,
  );
  // The array is evaluated from left to right, so the toast and the holiday are read after the
  // deletion has finished.
  expect([await deleted, toast(), holidays.findById(holiday?.id ?? 0)]).toEqual([true, '已删除', null]);
  const term = item('solar_term_2027_惊蛰', 'event', 'default_category_solar_term');
  // No answer is given here: the refusal comes without a question, only with a toast.
  expect([await deleteViewEntry(services, term), toast()]).toEqual([false, '节气不支持删除']);
  // An id whose middle part matches no holiday gives the message for missing data, not the one for
  // an unsupported deletion.
  const odd = item('holiday_x_2027', 'event', 'default_category_holiday');
  expect([await deleteViewEntry(services, odd), toast()]).toEqual([false, '找不到节日数据']);
});

test('what is kept elsewhere brings its own page and what can be done with it', async () => {
  const open = vi.fn();
  const note = new CalendarEvent({ id: 'other_1', title: '菜谱', start: march(3), allDay: true });
  // Three shapes of a foreign item: one that can be opened and deleted, one that is gone and only
  // has its text, and one with an `openLabel`, whose menu shrinks to that single entry.
  const others: Record<string, OtherItem> = {
    other_1: {
      ...{ item: note, goneText: '找不到便签', open, delete: async () => {} },
      ...{ tag: '家里', lockedText: '在便签中解锁后查看' },
    },
    other_2: { item: null, goneText: '找不到便签' },
    lesson: { item: note, goneText: '', open, openLabel: '查看课程' },
  };
  const source = { itemsBetween: () => [note], otherItem: (id: string) => others[id] ?? null };
  services.get(agendaItemsKey).addSource(source);
  const ref = item('other_1', 'event', 'default_category_note');
  // The note has no `setDate`, so its menu offers no date, and being foreign it can't be moved
  // either.
  expect([menuOf(ref), menuOf(item('lesson'))]).toEqual([['显示简介', '删除'], ['查看课程']]);

  const found = findItem(services, ref);
  // The locked text takes the place of the description in the information shown.
  const info = { tag: '家里', description: '在便签中解锁后查看' };
  expect(found && itemInfoOf(services, found)).toMatchObject(info);

  services.get(itemOpenerKey).openItem(ref);
  expect(open).toHaveBeenCalledTimes(1);
  // True although the item is gone: the source knew the id and the user was told by the toast, so
  // the id counts as dealt with.
  expect([await openItemById(services, 'other_2'), toast()]).toEqual([true, '找不到便签']);
});

test('an id alone opens its item, or nothing once that is gone', async () => {
  const overPage = vi.fn();
  // Catches the panels that would open, so that the test can read their refs.
  services.get(itemPanelsKey).overPage = overPage;
  const series = { id: 'run', start: march(1), recurrence: weekly, exDates: [march(8)] };
  await services.get(todoManagerKey).addTodo(new TodoItem(series));
  const ids = ['run__2027-03-15', 'solar_term_2027_惊蛰', 'run__2027-03-08', 'gone'];
  const opened = [];
  // One after the other, so the calls of `overPage` stand in the order of the ids.
  for (const id of ids) opened.push(await openItemById(services, id));
  expect(opened).toEqual([true, true, false, false]);
  expect(overPage.mock.calls.map(([ref]) => ref.kind)).toEqual(['todo', 'event']);
});
