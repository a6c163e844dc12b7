import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { ClockTime } from '../../base/time/clock_time.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerHour } from '../../base/time/duration.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { calendarPagesKey } from '../../calendar_ui/page/calendar_pages.ts';
import { EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { todoTicksKey } from '../../events/todo_toggle/todo_ticks.ts';
import { goOn } from '../../form_parts/drafts/fixtures/go_on.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { taskBreakdownKey } from '../../todos/breakdown/task_breakdown.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { todoAccountStoreKey } from '../../todos/store/todo_account_store.ts';
import { TodoList } from '../../todos/store/todo_list.ts';
import { TodoTag } from '../../todos/store/todo_tag.ts';
import { todoTagManagerKey } from '../../todos/store/todo_tag_manager.ts';
import { deleteTagEverywhere } from '../../todos/tags/delete_tag_everywhere.ts';
import { answerChoice } from '../../ui_common/dialogs/fixtures/answer_choice.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { draftFromTemplate } from '../templates/common_reminder_draft.ts';
import { quickCommonReminderTemplates } from '../templates/common_reminder_templates.ts';
import { type TodoFormInput, TodoFormState } from './todo_form.ts';

let device: TestDevice;
let services: Services;
/**
 * A Wednesday close to the turn of the year: 明天 is 12-31, while 后天 and 周五 both fall on 2027-01-01.
 */
const morning = DateTime.wall(2026, 12, 30, 10);

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: morning });
  services = await startServices(device);
});
afterEach(() => device.dispose());

/**
 * Looked up at each call, because `services` is replaced before each test and once more when the
 * last test restarts the app.
 */
const todos = () => services.get(todoManagerKey);
const open = (input?: TodoFormInput) => new TodoFormState(services, input);

/** 12-31 20:00, of a whole day 12-31. */
function dateOf({ start, allDay }: Pick<TodoItem, 'start' | 'allDay'>): string {
  // 2026-12-31T20:00 loses its year and becomes 12-31 20:00. For a whole day the cut comes at 10
  // instead of 16, which leaves 12-31. Without a start the text is empty.
  return (
    start
      ?.toIso()
      .slice(5, allDay ? 10 : 16)
      .replace('T', ' ') ?? ''
  );
}

test('the steps of its title join the sub-tasks, unless the form holds the next todo by then', async () => {
  const { signal } = new AbortController();
  // Each request leaves its resolver here, so the test decides when the answer arrives: answers[0]
  // belongs to the first request, answers[1] to the second.
  const answers: (() => void)[] = [];
  const steps = ['提纲', '初稿'].map(content => new TodoChecklistItem({ content }));
  const ask = vi.fn(() => new Promise<typeof steps>(resolve => answers.push(() => resolve(steps))));
  vi.spyOn(services.get(taskBreakdownKey), 'requestTaskBreakdown').mockImplementation(ask);
  const form = open();
  // The date word is taken out of the title, so the breakdown is asked for 述职 alone. The empty
  // text that ends the list below is the field for the next sub-task.
  form.title.onTextChanged('明天述职');
  form.subTasks.setNewText('订会议室');
  form.addSubTask();
  const first = form.breakDownIntoSubtasks(signal);
  answers[0]?.();
  await first;
  expect([ask.mock.lastCall, form.subTasks.texts]).toEqual([
    ['述职', signal],
    ['订会议室', '提纲', '初稿', ''],
  ]);

  const late = form.breakDownIntoSubtasks(signal);
  await form.saveAndGoOn();
  answers[1]?.();
  await late;
  expect(form.subTasks.isEmpty).toBe(true);
});

test('several todos in a row: each has its own date, list and tags stay', async () => {
  const form = open({ listId: 'work', tagIds: ['default_tag_work'] });
  for (const text of ['明天晚上8点交水费', '明天晚上8点交电费', '买牛奶']) {
    form.title.onTextChanged(text);
    // Not awaited, so that the title changes while the save is running. The new text begins with
    // the sent one, which is cut off: 买牛奶下 leaves 下. That rest names no day, so the form has no
    // date either.
    const sending = form.saveAndGoOn();
    // The next one is typed at once.
    form.title.onTextChanged(`${text}下`);
    expect([await sending, form.title.text, form.section.hasDate]).toEqual([true, '下', false]);
  }
  expect(todos().todos.map(todo => [todo.title, dateOf(todo), todo.listId, ...todo.tagIds])).toEqual([
    ['交水费', '12-31 20:00', 'work', 'default_tag_work'],
    ['交电费', '12-31 20:00', 'work', 'default_tag_work'],
    ['买牛奶', '', 'work', 'default_tag_work'],
  ]);
});

test('the next todo in a row has a reminder too where one was chosen for the last', async () => {
  const form = open({ text: '明天晚上8点交水费' });
  const trigger = ReminderTrigger.relative('beforeStart', microsPerHour);
  form.section.setReminders([new EventReminder({ trigger })]);
  await form.saveAndGoOn();
  form.title.onTextChanged('明天晚上8点交电费');
  expect(form.section.reminders).toMatchObject([{ trigger }]);
});

// 买鸡蛋 does not begin with the sent 买牛奶, so it counts as a new title and is kept whole. 买 is a
// beginning of the sent text, so it is taken for what is left of the old title and is cleared
// away.
test.each([
  ['买鸡蛋', '买鸡蛋'],
  ['买', ''],
])('a title that is typed over the one being sent stays, its rest does not: %s', async (typed, left) => {
  const form = open({ text: '买牛奶' });
  const sending = form.saveAndGoOn();
  form.title.onTextChanged(typed);
  expect([await sending, form.title.text]).toEqual([true, left]);
});

// The dates unfold when the typed words replace the dates of the section; a title that names no
// day leaves them folded.
test('a typed date is shown with all that belongs to it', () => {
  const form = open({ text: '买牛奶' });
  expect(form.areDatesShown).toBe(false);
  form.title.onTextChanged('明天买牛奶');
  expect(form.areDatesShown).toBe(true);
});

test('a day without a time is a whole day, until a time is chosen', () => {
  const form = open();
  form.title.onTextChanged('明天买牛奶');
  expect(dateOf(form.section.dates)).toBe('12-31');
  // Choosing a time by hand outlasts the next typed day: 后天 moves the date to 01-01 but keeps
  // 18:00, as the title names no time of its own.
  form.section.setAllDay(false);
  form.section.setStartTime(new ClockTime(18, 0));
  form.title.onTextChanged('后天买牛奶');
  expect(dateOf(form.section.dates)).toBe('01-01 18:00');
});

test('on the calendar a todo without a date says where it is; its own lists show it', async () => {
  const toast = () => services.get(toastCenterKey).toast.value?.text;
  await open({ text: '买牛奶' }).save();
  expect(toast()).toBeUndefined();
  services.get(calendarPagesKey).add({ date: morning, showDate() {}, returnToday() {} });
  await open({ text: '买面包' }).save();
  expect(toast()).toBe('已保存到待办，没有日期');
});

test.each([
  ['明天晚上8点交水费', '20:00'],
  ['明天晚上8点到9点交水费', '21:00'],
])('a todo ends when somebody says so, whether it had a date or not: %s', (text, end) => {
  // The form is opened once without a date and once with one at 10:00. Both must give the same
  // end, so the length of the earlier dates may not leak into the typed ones. A single time ends
  // where it starts, at 20:00; a range ends at its second time, 21:00.
  for (const start of [undefined, morning]) {
    expect(open({ start, text }).section.dates.end?.toIso()).toContain(`2026-12-31T${end}`);
  }
});

test('a template gives its title only where none was typed', () => {
  const form = open();
  const [payment, ...others] = quickCommonReminderTemplates.map(template =>
    draftFromTemplate(template, morning),
  );
  // A title equal to that of a known template does not count as typed, so each draft replaces the
  // title of the one before and the last one wins.
  for (const draft of others) form.takeTemplate(draft);
  expect([form.title.text, form.section.dates.recurrence?.frequency]).toEqual(['完成周复盘', 'weekly']);

  // 交钱 is kept because it was typed, but its 20:00 gives way: the template's dates replace the
  // typed ones, leaving a whole day that repeats monthly.
  const typed = open({ text: '明天晚上8点交钱' });
  if (payment) typed.takeTemplate(payment);
  const { allDay, recurrence } = typed.section.dates;
  expect([typed.title.text, allDay, recurrence?.frequency]).toEqual(['交钱', true, 'monthly']);
});

test('what is chosen is proposed the next time, but for lists and tags that were deleted meanwhile', async () => {
  const tags = services.get(todoTagManagerKey);
  const [expenses, travel] = await Promise.all(
    ['报销', '出差'].map(name => tags.addTag(new TodoTag({ name, color: 0xff2196f3 }))),
  );
  const list = new TodoList({ name: '差旅', color: 0xff2196f3 });
  await services.get(todoAccountStoreKey).addList(list);
  if (!expenses || !travel) throw new Error('no tags');
  const form = open({ text: '订票' });
  form.choose({ tagIds: [expenses.id, travel.id], listId: list.id, priority: 'high' });
  await form.save();

  // Opened before the tag and the list are deleted. The form's getters look both up at each read,
  // so the open form falls back to the inbox and drops the tag without being reopened.
  const next = open({ text: '订酒店' });
  expect(next).toMatchObject({ listId: list.id, tagIds: [expenses.id, travel.id], priority: 'high' });
  await deleteTagEverywhere(services, travel.id);
  await services.get(todoAccountStoreKey).deleteList(list);
  expect(next).toMatchObject({ listId: 'inbox', tagIds: [expenses.id] });
  await next.save();
  expect(todos().todos.map(({ tagIds }) => tagIds)).toEqual([[expenses.id], [expenses.id]]);
});

test('an edited todo keeps what happened to it meanwhile, and its sub-tasks their times', async () => {
  // Created on the 27th and completed on the 29th, both apart from today's 30th, so a time that
  // was wrongly renewed on saving would show.
  const createdAt = morning.addDays(-3);
  const done = { isCompleted: true, completedAt: morning.addDays(-1), createdAt };
  const checklist = [
    new TodoChecklistItem({ content: '查余额', ...done }),
    new TodoChecklistItem({ content: '转账', createdAt }),
  ];
  await todos().addTodo(new TodoItem({ id: 'rent', title: '交房租', start: morning, checklist }));
  const form = open({ id: 'rent' });
  expect([form.hasUnsavedText, form.areSubTasksShown]).toEqual([false, true]);

  // Ticked behind the form's back, after it was opened. Saving must merge this with the form's own
  // changes rather than write back the state it was opened with.
  await services.get(todoTicksKey).toggleTodoCompletion('rent');
  await form.toggleStar();
  expect([todos().getTodo('rent')?.star, form.hasUnsavedText]).toEqual([true, false]);
  form.title.onTextChanged('交一月房租');
  form.subTasks.move(1, 0);
  // Never added by hand: saving turns the text that still stands in the field into a sub-task,
  // created at the current time. Hence 30 for it and 27 for the other two.
  form.subTasks.setNewText('留收据');
  expect(await form.save()).toBe(true);
  expect(todos().getTodo('rent')).toMatchObject({ title: '交一月房租', isCompleted: true, star: true });
  const items = todos().getTodo('rent')?.checklist ?? [];
  expect(items.map(({ content }) => content)).toEqual(['转账', '查余额', '留收据']);
  expect(items.map(item => item.createdAt?.day)).toEqual([27, 27, 30]);
  expect(items[1]?.completedAt?.day).toBe(29);
});

test('sub-tasks that were left in a form are merged with those of the todo as it is by now', async () => {
  const checklist = [
    new TodoChecklistItem({ content: '查余额' }),
    new TodoChecklistItem({ content: '转账' }),
  ];
  await todos().addTodo(new TodoItem({ id: 'rent', title: '交房租', checklist }));
  // Left unsaved, this text becomes the draft that the second form goes on from.
  open({ id: 'rent' }).subTasks.setNewText('留收据');
  const [balance, transfer] = checklist;
  // The stored list changes in the meantime: one sub-task is ticked and another is added. The
  // merge has to keep both changes and place the draft's own sub-task after them.
  await todos().updateTodo('rent', todo =>
    todo.copyWith({
      checklist: [
        ...(balance ? [balance.copyWith({ isCompleted: true })] : []),
        ...(transfer ? [transfer] : []),
        new TodoChecklistItem({ content: '告诉房东' }),
      ],
    }),
  );
  const form = goOn(open({ id: 'rent' }));
  const rows = form.subTasks.rows.map(({ item }) => item.content + (item.isCompleted ? '√' : ''));
  expect(rows).toEqual(['查余额√', '转账', '告诉房东', '留收据']);
});

test('a day of a series shows the rule, and texts are changed without a question', async () => {
  const recurrence = new RecurrenceRule({ frequency: 'daily' });
  await todos().addTodo(new TodoItem({ id: 'pills', title: '吃药', start: morning, recurrence }));
  // Texts belong to the whole series: what was left in the form of 01-01 turns up in that of
  // 01-02.
  open({ id: 'pills__2027-01-01' }).setTexts({ location: '厨房' });
  // Moved for that day alone.
  const moved = open({ id: 'pills__2027-01-05' });
  const form = goOn(open({ id: 'pills__2027-01-02' }));
  expect(form.location).toBe('厨房');
  expect([dateOf(form.section.dates), form.section.dates.recurrence?.frequency]).toEqual([
    '01-02 10:00',
    'daily',
  ]);
  form.setTexts({ description: '饭后' });
  expect(await form.save()).toBe(true);
  const texts = { description: '饭后', location: '厨房' };
  expect(todos().todos).toMatchObject([{ id: 'pills', ...texts, start: morning }]);
  expect(open({ id: 'pills__2027-01-01' }).left?.offered).toBeNull();
  moved.section.setDay(DateTime.wall(2027, 1, 6));
  // Unlike texts, a changed date belongs to its one day: the form of 01-05 offers the move, that
  // of 01-01 offers nothing.
  const offers = [1, 5].map(day => open({ id: `pills__2027-01-0${day}` }).left?.offered);
  expect(offers).toEqual([null, '2027年1月6日 周三 10:00']);
});

test('the tracker of a repeating todo is that of all its days, and goes with the repeat', async () => {
  const link = {
    seriesId: 's',
    projectName: '用药',
    projectRemoteId: '',
    recordType: '',
    isCheckIn: true,
    unit: '',
  };
  const form = open({ text: '每天早上8点吃药' });
  form.setTrackingLink(link);
  await form.save();
  const [pills] = todos().todos;
  const day = open({ id: `${pills?.id}__2027-01-02` });
  expect(day.trackingLink).toEqual(link);
  day.setTrackingLink({ ...link, projectName: '维生素' });
  await day.save();
  expect(todos().todos).toMatchObject([{ trackingLink: { projectName: '维生素' } }]);

  const single = open({ id: pills?.id });
  single.section.takeRule(null);
  // Not awaited yet, because this save asks a question first. Awaiting it before the answer is
  // given would hang the test.
  const saved = single.save();
  await answerChoice(services.get(presenterKey), 2);
  await saved;
  expect(todos().todos).toMatchObject([{ recurrence: null, trackingLink: null }]);
});

test('what was typed outlives a full disk and the app', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // Just the next write fails; later ones go through as usual.
  vi.spyOn(todos(), 'change').mockRejectedValueOnce(new SqlError('full', 'disk full'));
  const form = open();
  form.title.onTextChanged('周五交报告');
  form.subTasks.setNewText('附上表格');
  // A failed save returns before the form is cleared, so the title, date words included, and the
  // sub-task being typed stay in place.
  expect(await form.saveAndGoOn()).toBe(false);
  expect([form.title.text, form.subTasks.newText]).toEqual(['周五交报告', '附上表格']);

  // Drafts are written in the background. Reopening the device before they are done could lose the
  // text.
  await services.get(formDraftsKey).finishWrites();
  // Both variables are replaced, so that `open` works on the restarted app and afterEach disposes
  // the reopened device.
  device = await device.reopen();
  services = await startServices(device);
  const restored = goOn(open());
  expect([restored.title.text, dateOf(restored.section.dates)]).toEqual(['周五交报告', '01-01']);
  // The text that stood in the field comes back as a sub-task in the list, which is also why the
  // sub-tasks are unfolded.
  expect(restored.subTasks.rows.map(({ item }) => item.content)).toEqual(['附上表格']);
  expect(restored.areSubTasksShown).toBe(true);
});
