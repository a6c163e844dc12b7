import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { courseManagerKey } from '../../courses/data/course_manager.ts';
import { Timetable } from '../../courses/data/timetable.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { todoTicksKey } from '../../events/todo_toggle/todo_ticks.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { answerChoice } from '../../ui_common/dialogs/fixtures/answer_choice.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { moveTodoToGroup, takesTodos } from '../by_hand/move_to_group.ts';
import { orderWith, placeTodo } from '../by_hand/place_todo.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { currentTodoFilterKey } from '../filter/current_todo_filter.ts';
import { TodoRowState } from '../row/todo_row.ts';
import { todoAccountStoreKey } from '../store/todo_account_store.ts';
import { TodoTag } from '../store/todo_tag.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';
import { QuickInput } from './quick_input.ts';
import { shownGroups } from './todo_groups.ts';
import { TodoPageState } from './todo_page.ts';

let device: TestDevice;
let services: Services;
let page: TodoPageState;
let leave: () => void;
/**
 * Days below 1 reach back into December: january(-3) is 28 December 2026.
 */
const january = (day: number, hour = 0) => DateTime.wall(2027, 1, day, hour);

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  // A Wednesday, one minute before midnight: 明天 is 7 January, and a small step of the clock is
  // enough to change the day.
  device = await createTestDevice({ now: DateTime.wall(2027, 1, 6, 23, 59) });
  services = await startServices(device);
  services.get(appSettingsKey).change({ welcomeTipsShown: true, formTagsMode: 'default' });
  page = new TodoPageState({ services, viewIds: ['date', 'priority', 'list', 'tag'], isOnPhone: false });
  leave = page.attach(() => {});
  // Loading goes on after attach has returned; a test that began earlier could find an empty page.
  await vi.waitFor(() => expect(page.isLoaded).toBe(true));
});
afterEach(async () => {
  // The page lets go before its device is disposed of, and spies are undone so that none reaches
  // the next test.
  leave();
  vi.restoreAllMocks();
  await device.dispose();
});

/**
 * Functions rather than constants, because a restart replaces services, and a manager held from
 * before would belong to the old ones.
 */
const todos = () => services.get(todoManagerKey);
const filter = () => services.get(currentTodoFilterKey);
const titles = () => page.todos.map(({ title }) => title).join(' ');
/**
 * Puts the items into one change, so the page learns of them together.
 */
const add = (...items: ConstructorParameters<typeof TodoItem>[0][]) =>
  todos().change(edit => {
    for (const item of items) edit.addTodo(new TodoItem(item));
  });

function group(view: 'date' | 'priority' | 'list' | 'tag', label: string) {
  const found = shownGroups(services, view, page.todos).find(other => other.label === label);
  if (!found) throw new Error(label);
  return found;
}

test('one todo after the other: each Enter sends once, and a date counts for one todo', async () => {
  const { quickInput: bar } = page;
  bar.title.onTextChanged('明天晚上8点开会');
  expect(bar.dateLabel).toBe('明天 20:00');
  // submit empties the bar before its first await, so the second call already finds no text and
  // sends nothing.
  const sent = [bar.submit(), bar.submit()];
  bar.title.onTextChanged('每天早上7点跑步');
  expect([bar.dateLabel, bar.repeats]).toEqual(['明天 07:00', true]);
  bar.title.onTextChanged('明天早上7点跑步');
  // The new text replaces what was recognised in the old one, including the repetition.
  expect(bar.repeats).toBe(false);
  sent.push(bar.submit());
  bar.title.onTextChanged('  买菜 ');
  await Promise.all([...sent, bar.submit(), bar.submit()]);
  expect(todos().todos).toMatchObject([
    { title: '开会', start: january(7, 20), end: january(7, 20), allDay: false, listId: 'inbox' },
    { title: '跑步', start: january(7, 7), recurrence: null },
    { title: '买菜', start: null },
  ]);
});

test('days that a title names as a span are kept as one', async () => {
  const { quickInput: bar } = page;
  for (const text of ['学费缴费3月20号到4月5号', '3月20号还书']) {
    bar.title.onTextChanged(text);
    await bar.submit();
  }
  // Both titles begin on 20 March. The one with 到 ends on 5 April, the other on its start day, and
  // neither keeps the words of the date in its title.
  const start = DateTime.wall(2027, 3, 20);
  expect(todos().todos).toMatchObject([
    { title: '学费缴费', start, end: DateTime.wall(2027, 4, 5), allDay: true },
    { title: '还书', start, end: start, allDay: true },
  ]);
});

test('30分钟后 rings then, and the bar says when nothing will', async () => {
  const { quickInput: bar } = page;
  bar.title.onTextChanged('30分钟后关火');
  await bar.submit();
  // A title that says how long it is until then gets one reminder at the start itself, offset 0,
  // in place of the usual ones.
  expect(todos().todos[0]?.reminders).toMatchObject([{ trigger: { type: 'beforeStart', offset: 0 } }]);
  // Without default reminders the label ends in 不提醒, so the user knows before Enter that nothing
  // will ring.
  services.get(appSettingsKey).change({ formReminderMode: 'none' });
  bar.title.onTextChanged('明天8点还书');
  expect(bar.dateLabel).toBe('明天 08:00 · 不提醒');
});

test('of two terms, the bar says by whose weeks it counts', async () => {
  const termOf = (name: string, day: number) =>
    new Timetable({ uuid: name, name, timezone: '', termStart: january(day) });
  // Both terms start on a Monday, 28 December and 4 January, so the same week number means days
  // one week apart.
  await services.get(courseManagerKey).saveTogether([termOf('哥哥三年级', -3), termOf('妹妹一年级', 4)]);
  const { quickInput: bar } = page;
  bar.title.onTextChanged('第3周周五春游');
  // Week 3 from 4 January begins on the 18th, and its Friday is the 22nd. No term is named in the
  // title, so the label says which one was taken.
  expect(bar.dateLabel).toBe('1月22日 · 按妹妹一年级');
  bar.title.onTextChanged('哥哥第3周周五春游');
  // Named by 哥哥, the term of 28 December counts: week 3 begins on 11 January, its Friday is the
  // 15th. The label needs no addition now.
  expect(bar.dateLabel).toBe('1月15日');
});

test('in 今天 the day is that of Enter, and a chosen list and tag are those of the filter', async () => {
  const { quickInput: bar } = page;
  const tag = await services.get(todoTagManagerKey).addTag(new TodoTag({ name: '家里', color: 1 }));
  filter().change(now => now.copyWith({ quickFilterId: 'today', listId: 'work', tagIds: [tag.id] }));
  bar.title.onTextChanged('买牛奶');
  // From 23:59 to 00:01: the text was typed on 6 January, but the date is worked out in submit and
  // is the 7th.
  device.clock.advance(2 * 60_000);
  await bar.submit();
  expect(todos().todos).toMatchObject([
    { title: '买牛奶', start: january(7), allDay: true, listId: 'work', tagIds: [tag.id] },
  ]);
  // The other tags in the filter replace those chosen for the bar, and without 今天 an undated text
  // has no date. The list stays, so the hint still names it.
  filter().change(now => now.copyWith({ quickFilterId: 'all', tagIds: [] }));
  expect([bar.dateLabel, bar.tagIds, bar.hint]).toEqual(['', [], '＋ 添加任务到清单“工作”，回车即可创建']);
});

test('what could not be stored is in the bar again, or can be sent again when the next one is there', async () => {
  const { quickInput: bar } = page;
  // Saving fails until mockRestore, as with a full disk.
  const fail = vi.spyOn(todos(), 'addTodo').mockRejectedValue(new SqlError('full', 'full'));
  bar.title.onTextChanged('明天还书');
  await bar.submit();
  // Nothing else was typed meanwhile, so the text returns to the bar and its date is recognised
  // anew.
  expect([bar.title.text, bar.dateLabel]).toEqual(['明天还书', '明天']);
  const sent = bar.submit();
  bar.title.onTextChanged('浇花');
  await sent;
  expect(bar.title.text).toBe('浇花');
  fail.mockRestore();
  services.get(toastCenterKey).toast.value?.action?.run();
  await vi.waitFor(() => expect(todos().todos).toMatchObject([{ title: '还书', start: january(7) }]));
});

test('what is typed into the bar is there again after a restart, until it is sent', async () => {
  const textAfterRestart = async () => {
    leave();
    device = await device.reopen();
    services = await startServices(device);
    page = new TodoPageState({ services, viewIds: ['date'], isOnPhone: false });
    leave = page.attach(() => {});
    return page.quickInput.title.text;
  };
  page.quickInput.title.onTextChanged('明天给房东');
  // Drafts are written in the background; reopening the device sooner could lose the last text.
  await services.get(formDraftsKey).finishWrites();
  // The stored draft is plain text and a time; the date comes from recognising the text again.
  expect([await textAfterRestart(), page.quickInput.dateLabel]).toEqual(['明天给房东', '明天']);
  await page.quickInput.submit();
  await services.get(formDraftsKey).finishWrites();
  expect(await textAfterRestart()).toBe('');
});

test('what is typed into the bar leaves with its account, and is there again when that returns', async () => {
  const drafts = services.get(formDraftsKey);
  const { title } = page.quickInput;
  title.onTextChanged('给医生打电话');
  // rest hands out the drafts as one string, which takeIn later accepts. The title in use has to
  // follow both steps, without a new page.
  const resting = drafts.rest() ?? '';
  await drafts.forgetAll();
  expect(title.text).toBe('');
  await drafts.takeIn(resting);
  expect(title.text).toBe('给医生打电话');
});

test('a todo that was sent while nothing could be stored yet is there after a restart, once', async () => {
  const restart = async () => {
    await services.get(formDraftsKey).finishWrites();
    device = await device.reopen();
    services = await startServices(device);
    return todos().todos;
  };
  // A promise that never settles stands for a store that is not ready. For the same reason submit
  // is not awaited below.
  vi.spyOn(todos(), 'addTodo').mockReturnValue(new Promise(() => {}));
  page.quickInput.title.onTextChanged('明天还书');
  void page.quickInput.submit();
  const [todo] = await restart();
  expect(todo).toMatchObject({ title: '还书', start: january(7), allDay: true, listId: 'inbox' });
  await todos().deleteTodo(todo?.id ?? '');
  expect(await restart()).toEqual([]);
});

test('a birthday that is typed into the bar becomes one by one press', async () => {
  const { quickInput: bar } = page;
  // It contains 生日 and a date, but is about buying a present, so no special day is offered.
  bar.title.onTextChanged('给老婆买生日礼物1月5日');
  expect(bar.specialDayMeant).toBeNull();
  bar.title.onTextChanged('老婆生日1988年5月20日');
  expect(bar.specialDayMeant).toBe('birthday');
  // The second call returns at once because the first is still saving. The one after them finds an
  // empty bar. One event results from three presses.
  await Promise.all([bar.makeSpecialDay('birthday'), bar.makeSpecialDay('birthday')]);
  await bar.makeSpecialDay('birthday');
  expect(bar.hasText).toBe(false);
  expect(services.get(eventManagerKey).events).toHaveLength(1);
  expect(todos().todos).toEqual([]);
  expect(services.get(toastCenterKey).toast.value?.text).toContain('「老婆生日」已安排在5月20日');
});

test('a day that was typed into the bar is still that day when the bar comes back later', () => {
  page.quickInput.title.onTextChanged('明天给房东');
  // The draft carries the time of typing, 6 January, so 明天 still means the 7th, which is today by
  // now. Counted from the new day it would be the 8th.
  device.clock.instant += 24 * 3_600_000;
  expect(new QuickInput(services).dateLabel).toBe('今天');
});

test('todos that could not be read at first are shown as soon as they are there', async () => {
  // Fails once only, so the next attempt of the page gets through.
  vi.spyOn(todos(), 'whenLoaded').mockRejectedValueOnce(new SqlError('busy', 'locked'));
  const late = new TodoPageState({ services, viewIds: ['date'], isOnPhone: false });
  const leaveLate = late.attach(() => {});
  await add({ title: '买菜' });
  expect(late.isLoaded).toBe(false);
  device.clock.advance(60);
  await vi.waitFor(() => expect(late.isLoaded).toBe(true));
  leaveLate();
});

test('rows stay where they are for a moment after a press', async () => {
  await add({ id: 'a', title: '甲', star: true, start: january(5, 18) }, { id: 'b', title: '乙' });
  device.clock.advance(60);
  const [todo = new TodoItem({})] = page.todos;
  const row = new TodoRowState({ services, todo, unfolded: new Map(), timeOnlyToday: true });
  page.pressed();
  await services.get(todoTicksKey).toggleTodoCompletion('a');
  // The date stays as well: another text could have another height.
  row.attach(() => {})();
  expect([row.todo.isCompleted, row.date]).toEqual([true, { text: '昨天 18:00', tone: 'past' }]);
  device.clock.advance(1900);
  expect(titles()).toBe('甲 乙');
  // The second press starts the wait again: 3800 ms after the first one both rows are still there.
  // They go between 1900 and 2100 ms after the last press.
  page.pressed();
  await services.get(todoTicksKey).toggleTodoCompletion('b');
  device.clock.advance(1900);
  expect(titles()).toBe('甲 乙');
  device.clock.advance(200);
  expect(titles()).toBe('');
});

test('what is made of the shown todos follows their priority where that orders the page', async () => {
  await add(
    { title: '低今天', start: january(6), priority: 'low' },
    { title: '高明天', start: january(7), priority: 'high' },
  );
  device.clock.advance(60);
  page.selectView('priority');
  expect(titles()).toBe('高明天 低今天');
  page.selectView('date');
  expect(titles()).toBe('低今天 高明天');
});

test('a search begins and ends at once, and waits for the next key in between', async () => {
  await add({ title: '买菜' }, { title: '买灯泡' });
  device.clock.advance(60);
  page.search('灯');
  // The first word applies without any step of the clock; the change to 灯x shows only after the
  // 200 ms below.
  expect([titles(), page.summary]).toEqual(['买灯泡', '全部 · 关键字:"灯"']);
  page.search('灯x');
  expect(titles()).toBe('买灯泡');
  device.clock.advance(200);
  expect(titles()).toBe('');
  page.clearRefinements();
  expect([page.todos.length, page.summary]).toEqual([2, null]);
});

test('dropped on 今天, a repeating todo gives one of its days', async () => {
  const recurrence = new RecurrenceRule({ frequency: 'daily', interval: 2 });
  await add(
    {
      id: 'run',
      title: '晨跑',
      start: january(5, 7),
      end: january(5, 8),
      recurrence,
      repeatOffsetDate: january(5),
    },
    { id: 'bulb', title: '买灯泡' },
    { title: '今天的', start: january(6), allDay: true },
  );
  device.clock.advance(60);
  const dragged = (id: string, from: string) => {
    const todo = todos().getTodo(id);
    if (!todo) throw new Error(id);
    return { todo, groupKey: group('date', from).key };
  };
  // Not awaited yet, because the move asks a question first, which the next line answers with the
  // first choice.
  const moved = moveTodoToGroup(services, dragged('run', '计划'), group('date', '今天'));
  await answerChoice(services.get(presenterKey), 0);
  await moved;
  await moveTodoToGroup(services, dragged('bulb', '未计划'), group('date', '今天'));
  const alone = todos().todos.find(({ id, title }) => title === '晨跑' && id !== 'run');
  // The day taken out keeps its hours, 7 to 8, and does not repeat. Every second day from 5
  // January gives 5, 7 and 9; the series goes on with the 9th.
  expect(alone).toMatchObject({ start: january(6, 7), end: january(6, 8), recurrence: null });
  expect(todos().nextOccurrence(todos().getTodo('run') ?? new TodoItem({})).date).toEqual(january(9, 7));
  expect(todos().getTodo('bulb')).toMatchObject({ start: january(6), allDay: true });
});

test('an empty page says that other lists have something, and what is new comes into sight', async () => {
  const filter = services.get(currentTodoFilterKey);
  await add({ id: 'dose', title: '吃药', start: january(6), listId: 'work' });
  filter.change(current => current.copyWith({ quickFilterId: 'today', listId: 'personal' }));
  expect([page.todos.length, page.elsewhere]).toEqual([0, 1]);
  page.showAllLists();
  expect([titles(), page.elsewhere]).toEqual(['吃药', 0]);

  await add({ id: 'call', title: '打电话', start: january(6) });
  expect(page.newId).toBe('call');
  await add({ id: 'trip', title: '订票', start: january(20) });
  expect(titles()).not.toContain('订票');
  services.get(toastCenterKey).toast.value?.action?.run();
  expect([page.newId, titles()]).toEqual(['trip', expect.stringContaining('订票')]);
});

test('the row of a daily todo names the missed day that a tick stands for', async () => {
  await add({
    ...{ id: 'dose', title: '吃药', start: january(3, 8) },
    recurrence: new RecurrenceRule({ frequency: 'daily' }),
  });
  const [todo = new TodoItem({})] = page.todos;
  const row = new TodoRowState({ services, todo, unfolded: new Map(), timeOnlyToday: true });
  // Missed since 3 January, the row names that first open day, not the latest one.
  expect(row.date).toEqual({ text: '1月3日未完成', tone: 'overdue' });
});

test('nothing becomes overdue or done by a drop', () => {
  const taking = ['date:0', 'date:1', 'date:2', 'date:3', 'done', 'priority:0', 'list:__none', 'tag:__none'];
  expect(taking.filter(key => takesTodos({ key, label: '', todos: [] }))).toEqual([
    ...['date:1', 'date:2', 'date:3', 'priority:0', 'tag:__none'],
  ]);
});

test('by hand: within a group, to another list, and from one tag to another', async () => {
  services.get(appSettingsKey).change({ todoCustomSortEnabled: true });
  await add(
    ...[...'甲乙丙丁'].map((title, sortOrder) => ({ id: title, title, sortOrder, tagIds: ['gone'] })),
  );
  device.clock.advance(60);
  expect(titles()).toBe('甲 乙 丙 丁');
  const [first, , , last] = page.todos;
  if (!first || !last) throw new Error('No todos');
  // The order with 丁 put before 乙: 甲 丁 乙 丙.
  const order = orderWith(group('priority', '无优先级').todos, last.id, '乙');
  await placeTodo(services, { id: last.id, order });
  page.moved();
  expect(titles()).toBe('甲 丁 乙 丙');

  const tag = await services.get(todoTagManagerKey).addTag(new TodoTag({ name: '家里', color: 1 }));
  await moveTodoToGroup(
    services,
    { todo: first, groupKey: 'tag:__none', tagId: 'gone' },
    { key: `tag:${tag.id}`, label: '家里', todos: [], tagId: tag.id },
  );
  const [work] = services.get(todoAccountStoreKey).allTodoLists.filter(({ id }) => id === 'work');
  await moveTodoToGroup(
    services,
    { todo: first, groupKey: 'list:inbox' },
    { key: 'list:work', label: '工作', todos: [], listId: work?.id ?? '' },
  );
  expect(todos().getTodo('甲')).toMatchObject({ tagIds: [tag.id], listId: 'work' });
});
