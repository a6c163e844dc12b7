/*
 * Checks how CreateItemState carries titles, dates and leftovers from tab to tab, and from a form
 * that was left to the next one. A test types into one kind of form, moves to another tab, and
 * often saves, calls sent and opens a new panel to see what is offered there. Every test has its
 * own device and services, and its clock moves only where the test adds to the instant. Most
 * expectations therefore follow from the starting time, 10:00 on 30 December 2026.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { ClockTime } from '../../base/time/clock_time.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { toPickedDate } from '../../calendar_core/lunar/picked_date.ts';
import type { NewItemInput } from '../../events/operations/item_editor.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { describeReminder } from '../../events/texts/reminder_text.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { EventFormState } from '../event/event_form.ts';
import { draftFromTemplate } from '../templates/common_reminder_draft.ts';
import { quickCommonReminderTemplates } from '../templates/common_reminder_templates.ts';
import type { TodoFormState } from '../todo/todo_form.ts';
import { CreateItemState } from './create_item.ts';

const specialDays = ['birthday', 'anniversary', 'countdown'] as const;

let device: TestDevice;
let services: Services;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  // Close to the end of the year, so that the day after tomorrow is already in the next one.
  device = await createTestDevice({ now: DateTime.wall(2026, 12, 30, 10) });
  services = await startServices(device);
});
afterEach(() => device.dispose());

/**
 * Opens one more form on the same services. Earlier panels are not closed, and what was typed into
 * them is already there to be offered to the new one.
 */
function open(input?: NewItemInput) {
  const panel = new CreateItemState(services, input);
  const show = (tab: number) => panel.tabs.moveTo(tab);
  return { panel, toEvent: () => show(0), toTodo: () => show(1) };
}

function shown({ title, section: { dates } }: EventFormState | TodoFormState): string {
  // Cuts the year and the seconds off: 2026-12-31T09:00 is shown as 12-31 09:00. All-day dates
  // show 00:00 twice.
  const [start, end] = [dates.start, dates.end].map(time => time?.toIso().slice(5, 16).replace('T', ' '));
  return `${title.text}: ${start ? `${start} – ${end}` : 'no date'}`;
}

test('what is typed goes along to the other tab and back, each with its own length', () => {
  const { panel, toEvent, toTodo } = open();
  panel.event.title.onTextChanged('明天9点开会');
  panel.event.setTexts({ location: '三楼' });
  toTodo();
  expect(shown(panel.todo)).toBe('明天9点开会: 12-31 09:00 – 12-31 09:00');
  // The words still know their date.
  panel.todo.title.onTextChanged('后天下午3点开会');
  panel.todo.setTexts({ location: '' });
  toEvent();
  expect(shown(panel.event)).toBe('后天下午3点开会: 01-01 15:00 – 01-01 16:00');
  // Emptying a field goes along just as filling it does.
  expect(panel.event.location).toBe('');
});

// Each row names a tab and the way to type a text on it, as each kind of form has its own field
// for that.
test.each<[CreateItemState['kinds'][number], (panel: CreateItemState) => void]>([
  ['todo', panel => panel.todo.title.onTextChanged('买牛奶')],
  ['birthday', panel => panel.specialDay('birthday').setName('买牛奶')],
  ['newRecord', panel => panel.record.setTexts({ name: '买牛奶' })],
])(
  'what was left on the tab %s is offered there, also after something else was saved',
  async (kind, type) => {
    const { panel } = open();
    panel.tabs.moveTo(panel.kinds.indexOf(kind));
    type(panel);

    // A form opened for a certain time starts on the event and only offers what was left.
    const other = open({ start: DateTime.wall(2027, 1, 20, 9) }).panel;
    expect([other.tabs.index.value, other.form.left?.offered]).toEqual([0, '买牛奶']);
    other.event.title.onTextChanged('打球');
    await other.event.save();
    // This uses up what the saved form held. The text left on the first panel has to outlive it.
    other.sent();

    const next = open().panel;
    // An offer that nobody has accepted yet does not count as unsaved text.
    expect([next.hasUnsavedText, next.form.left?.offered]).toEqual([false, '买牛奶']);
    next.form.left?.goOn();
    // Accepting it both fills in the text and moves to the tab where it was typed.
    expect([next.kinds[next.tabs.index.value], next.form.words[0]]).toEqual([kind, '买牛奶']);
  },
);

test('sub-tasks are found again although the title went along to the event, also when that was saved', async () => {
  const { panel, toEvent, toTodo } = open();
  toTodo();
  panel.todo.title.onTextChanged('搬家');
  panel.todo.subTasks.setNewText('打包');
  toEvent();
  const next = open();
  next.panel.form.left?.goOn();
  expect(next.panel.event.title.text).toBe('搬家');
  next.toTodo();
  // The text typed for a new sub-task has become an entry, followed by an empty one.
  expect([next.panel.todo.title.text, ...next.panel.todo.subTasks.texts]).toEqual(['搬家', '打包', '']);
  next.toEvent();
  expect(await next.panel.event.save()).toBe(true);
  next.panel.sent();
  // The saved panel is emptied, but the event had no place for the sub-task, so the next form
  // offers it. The title is used up and cannot stand for it.
  expect(next.panel.todo.subTasks.isEmpty).toBe(true);
  expect(open().panel.form.left?.offered).toBe('打包');
});

test('a look at another tab leaves no trace there once the item is saved', async () => {
  const { panel, toEvent } = open();
  panel.event.title.onTextChanged('聚餐');
  panel.event.setTexts({ location: '老地方' });
  panel.tabs.moveTo(panel.kinds.indexOf('birthday'));
  // Shows that the look did carry the title over. Without this, the end of the test would prove
  // little.
  expect(panel.specialDay('birthday').fields.name).toBe('聚餐');
  toEvent();
  await panel.event.save();
  panel.sent();
  const next = open().panel;
  expect([next.tabs.index.value, next.form.left?.offered, next.hasUnsavedText]).toEqual([0, null, false]);
});

test('a birthday that has its date keeps its name, whatever another tab is given', async () => {
  const { panel, toEvent } = open();
  const toBirthday = () => panel.tabs.moveTo(panel.kinds.indexOf('birthday'));
  toBirthday();
  const birthday = panel.specialDay('birthday');
  birthday.setName('妈妈');
  // Name and date together make the birthday complete, so the title typed afterwards on the event
  // does not replace its name.
  birthday.pickDate({ year: 1965, month: 8, day: 15, isLunar: true, isLeapMonth: false });
  toEvent();
  panel.event.title.onTextChanged('体检');
  toBirthday();
  expect(await birthday.save()).toBe(true);
  panel.sent();
  expect(services.get(eventManagerKey).events.map(({ title }) => title)).toEqual(['妈妈']);
  // The event is empty on the saved panel, yet its title is not lost: it is now offered.
  expect([panel.event.title.text, panel.form.left?.offered]).toEqual(['', '体检']);
});

test('neither of two titles is lost, however often the user looks at the other tab', async () => {
  const { panel, toEvent } = open();
  const toBirthday = () => panel.tabs.moveTo(panel.kinds.indexOf('birthday'));
  toBirthday();
  panel.specialDay('birthday').setName('妈妈');
  panel.specialDay('birthday').pickDate({ year: 1965, month: 8, day: 15, isLunar: true, isLeapMonth: false });
  toEvent();
  panel.event.title.onTextChanged('体检');
  // The way there and back is the point: neither visit may put one title in place of the other.
  toBirthday();
  toEvent();
  expect(panel.event.title.text).toBe('体检');
  expect(await panel.event.save()).toBe(true);
  panel.sent();
  const next = open().panel;
  next.form.left?.goOn();
  // Saving the event used up only its own title. The birthday comes back with its date.
  expect(next.specialDay('birthday').fields).toMatchObject({ name: '妈妈', date: { year: 1965 } });
});

test('a title that is corrected or deleted on one tab is so on all', () => {
  const { panel, toEvent, toTodo } = open();
  toEvent();
  panel.event.title.onTextChanged('体检');
  toTodo();
  panel.todo.title.onTextChanged('');
  // The text is gone from the panel and also from what a new form would offer.
  expect([panel.hasUnsavedText, open().panel.form.left?.offered]).toEqual([false, null]);
});

test('the tab in sight comes back, also where another one was typed into last', () => {
  const { panel, toTodo } = open();
  toTodo();
  panel.todo.title.onTextChanged('买牛奶');
  panel.tabs.moveTo(panel.kinds.indexOf('newRecord'));
  panel.record.setTexts({ name: '跑步' });
  // Only a change of tab, without typing. It still decides which tab goOn returns to.
  toTodo();
  const next = open().panel;
  next.form.left?.goOn();
  expect([next.form.words[0], next.record.texts.name]).toEqual(['买牛奶', '跑步']);
});

test('dates that nobody has touched stay behind, chosen ones go along without a title', () => {
  const { panel, toEvent, toTodo } = open();
  panel.event.title.onTextChanged('买牛奶');
  toTodo();
  expect(shown(panel.todo)).toBe('买牛奶: no date');
  toEvent();
  panel.event.title.onTextChanged('');
  // Choosing a day or a duration marks the dates as wanted, even while the title is empty.
  panel.event.section.setDay(DateTime.wall(2027, 1, 5));
  panel.event.section.chooseDuration('twoHours');
  toTodo();
  // At 10:00 the next full hour is 11:00, and the two hours chosen end at 13:00.
  expect(shown(panel.todo)).toBe(': 01-05 11:00 – 01-05 13:00');
});

test('a template chosen for a todo makes an event that repeats', () => {
  const { panel, toEvent, toTodo } = open({ start: DateTime.wall(2027, 1, 31, 11) });
  toTodo();
  // Takes the second of the quick templates, whose title is checked below.
  const [, rent] = quickCommonReminderTemplates;
  const day = panel.todo.section.dates.start;
  // Narrows the types, and stops the test with a clear message instead of a later failure.
  if (!rent || !day) throw new Error('no template, or no day');
  panel.todo.takeTemplate(draftFromTemplate(rent, day, day));
  toEvent();
  expect(shown(panel.event)).toBe('交房租: 01-31 00:00 – 01-31 00:00');
  const { dates, reminders } = panel.event.section;
  // The day of the month comes from the date the form was opened with, the 31st.
  expect([dates.allDay, dates.recurrence?.monthlyType]).toEqual([true, { type: 'MonthlyDay', days: [31] }]);
  expect(reminders.map(({ trigger }) => describeReminder(trigger, true))).toEqual(['提前1天上午9点']);
});

test('what has been sent is used up on both tabs', async () => {
  const { panel, toTodo } = open();
  panel.event.title.onTextChanged('买牛奶');
  toTodo();
  // The panel stays in use after this kind of saving, so its fields have to be empty again on both
  // tabs.
  expect(await panel.todo.saveAndGoOn()).toBe(true);
  panel.sent();
  expect([panel.event.title.text, panel.todo.title.text, panel.hasUnsavedText]).toEqual(['', '', false]);
  expect(panel.form.left?.offered).toBeNull();
});

test('a record is of now and not of later today', () => {
  const hourOf = (start: DateTime) => open({ start }).panel.record.time.hour;
  // At 10:00, a start at 11:00 is still to come and a start at midnight only names the day. Both
  // give the present hour.
  expect([DateTime.wall(2026, 12, 30, 11), DateTime.wall(2026, 12, 30)].map(hourOf)).toEqual([10, 10]);
  const earlier = DateTime.wall(2026, 12, 29, 8);
  // A start on an earlier day is taken as it is, with its hour.
  expect(open({ start: earlier }).panel.record.time).toEqual(earlier);
});

test('a form that is still open the next morning stands on that day, unless another one was chosen', () => {
  const evening = DateTime.wall(2026, 12, 30, 23);
  // In turn: no start, this evening, an evening two days ago, and twice this evening again for the
  // cases set up below.
  const starts = [undefined, evening, evening.addDays(-2), evening, evening];
  const panels = starts.map(start => open({ start }).panel);
  // The words name the day themselves, which counts as a choice for the event.
  panels[3]?.event.title.onTextChanged('今晚10点看球');
  // Whoever looks at the other tab has chosen nothing.
  for (const tab of [1, 0]) panels[4]?.tabs.moveTo(tab);
  // From 10:00 on the 30th to 8:00 on the 31st.
  device.clock.instant += 22 * 3_600_000;
  const days = panels.map(panel => {
    panel.followToday();
    // The added words give a time but no day, so the day shown is the one the form stands on.
    panel.event.title.onTextChanged(`${panel.event.title.text}理发下午3点`);
    return [panel.event, panel.todo].map(({ section }) => section.dates.start?.day);
  });
  expect(days).toEqual([
    [31, undefined],
    [31, 31],
    [28, 28],
    [30, 31],
    [31, 31],
  ]);
  expect(panels[0]?.record.time.day).toBe(31);
});

test('a day that was chosen on the calendar stays, also once it is over', () => {
  const { panel } = open({ start: DateTime.wall(2026, 12, 31, 9) });
  // After the second night it is 1 January, so the chosen day has passed. It was tomorrow when the
  // form was opened, and following today must not move it.
  for (let night = 0; night < 2; night++) {
    device.clock.instant += 24 * 3_600_000;
    panel.followToday();
  }
  expect(shown(panel.event)).toBe(': 12-31 09:00 – 12-31 10:00');
});

test('a form that is open until the next morning, or left, stays on its day only where somebody has chosen it', () => {
  const today = DateTime.wall(2026, 12, 30);
  // Pairs a choice with the dates expected on the next morning. All day and a duration say nothing
  // about the day, so the form moves on to the 31st. A start time, a day or the word for today
  // hold it on the 30th, even if that is the day already shown.
  const choices: [(form: EventFormState) => void, string][] = [
    [() => {}, '12-31 09:00 – 12-31 10:00'],
    [({ section }) => section.setAllDay(true), '12-31 00:00 – 12-31 00:00'],
    [({ section }) => section.chooseDuration('twoHours'), '12-31 09:00 – 12-31 11:00'],
    [({ section }) => section.setStartTime(new ClockTime(20, 0)), '12-30 20:00 – 12-30 21:00'],
    [({ section }) => section.setDay(today), '12-30 11:00 – 12-30 12:00'],
    [form => form.setName('今天理发'), '12-30 00:00 – 12-30 00:00'],
  ];
  const forms = choices.map(([choose]) => {
    const { event } = open().panel;
    choose(event);
    // Replaces the words, including those of the last choice. The day they named has to stay.
    event.setName('理发');
    return event;
  });
  // Whoever comes back to it twice has chosen no more.
  const resumed = (drafts: readonly JsonObject[]) =>
    drafts.map(draft => {
      // A draft is taken into a new form, as when the user comes back to it.
      const { event } = open().panel;
      event.take(draft);
      return event;
    });
  const left = (from: readonly EventFormState[]) => from.map(form => form.unsaved?.forms ?? {});
  // Left, resumed and left again, all before the clock moves on. The drafts must not turn an
  // offered day into a chosen one on the way.
  const drafts = left(resumed(left(forms)));
  device.clock.instant += 22 * 3_600_000;
  for (const form of forms) form.followToday();
  // A form that stayed open and one resumed in the morning have to agree on the dates.
  for (const each of [forms, resumed(drafts)]) {
    expect(each.map(shown)).toEqual(choices.map(([, dates]) => `理发: ${dates}`));
  }
});

test('a form of the last hour, which offers midnight, offers the next full hour in the morning', () => {
  // It is now 23:30 on the 30th, so the next full hour is midnight and already belongs to the
  // 31st.
  device.clock.instant += 13.5 * 3_600_000;
  const { event, todo } = open({ start: DateTime.wall(2026, 12, 30) }).panel;
  // A todo for the midnight before would be late at once, so it is one of the whole day.
  expect([shown(todo), todo.section.dates.allDay]).toEqual([': 12-30 00:00 – 12-30 00:00', true]);
  todo.setName('23点50收衣服');
  // The time in the words replaces the whole day, and the day of the form stays.
  expect(shown(todo)).toBe('23点50收衣服: 12-30 23:50 – 12-30 23:50');
  const dated = open({ tab: 'todo' }).panel.todo;
  dated.toggleDates();
  event.setName('理发');
  expect([event, dated].map(shown)).toEqual([
    '理发: 12-31 00:00 – 12-31 01:00',
    ': 12-31 00:00 – 12-31 00:00',
  ]);
  // Taken before the clock moves, so that the draft still holds the offered midnight.
  const draft = event.unsaved?.forms ?? {};
  // Now 8:30 on the 31st. The offered midnight is on this very day but has passed, so the day
  // alone cannot tell that the form has to move on to 9:00.
  device.clock.instant += 9 * 3_600_000;
  for (const form of [event, dated]) form.followToday();
  const resumed = open().panel.event;
  resumed.take(draft);
  expect([event, resumed].map(shown)).toEqual(Array(2).fill('理发: 12-31 09:00 – 12-31 10:00'));
  expect(shown(dated)).toBe(': 12-31 09:00 – 12-31 09:00');
});

test('a title goes along to each kind, and a record keeps its own', async () => {
  const { panel } = open();
  const titles = () => [
    panel.event.title.text,
    panel.todo.title.text,
    ...specialDays.map(kind => panel.specialDay(kind).fields.name),
  ];
  const show = (kind: CreateItemState['kinds'][number]) => panel.tabs.moveTo(panel.kinds.indexOf(kind));
  show('countdown');
  panel.specialDay('countdown').setName('高考');
  show('newRecord');
  show('event');
  panel.event.title.onTextChanged('订蛋糕');
  show('birthday');
  panel.specialDay('birthday').setName('妈妈');
  show('anniversary');
  show('countdown');
  expect(titles()).toEqual(['订蛋糕', '', '妈妈', '妈妈', '妈妈']);

  show('birthday');
  panel.specialDay('birthday').setName('明天给妈妈订蛋糕');
  show('todo');
  expect(shown(panel.todo)).toContain('12-31');
  panel.todo.setTexts({ description: '带蜡烛' });
  show('birthday');
  panel.specialDay('birthday').pickDate(toPickedDate(DateTime.wall(1960, 5, 3)));
  expect(await panel.specialDay('birthday').save()).toBe(true);
  panel.sent();
  // The birthday is from 1960, but the message tells its next return after 30 December 2026.
  expect(services.get(toastCenterKey).toast.value?.text).toContain('已安排在2027年5月3日 周一');
  // What the saved birthday had no place for is offered in the next form.
  const next = open().panel;
  next.form.left?.goOn();
  expect(next.todo.description).toBe('带蜡烛');
});

// Covers a date with a year, one without, a lunar one and an anniversary. The message names the
// title without its date, and the next return in 2027; the lunar date falls on 15 September that
// year.
test.each([
  ['老婆生日1988年5月20日', '「老婆生日」已安排在2027年5月20日 周四'],
  ['妈妈生日3月8日', '「妈妈生日」已安排在2027年3月8日 周一'],
  ['农历八月十五婆婆生日', '「婆婆生日」已安排在2027年9月15日 周三'],
  ['结婚纪念日 5月15日', '「结婚纪念日」已安排在2027年5月15日 周六'],
])('%s becomes one by one press, and leaves nothing behind', async (text, told) => {
  const { panel } = open();
  panel.event.title.onTextChanged(text);
  const kind = panel.specialDayMeant;
  // A kind has to be recognised in the title first. True means that the special day was saved at
  // once, without its tab being filled in by hand.
  expect(kind && (await panel.makeSpecialDay(kind))).toBe(true);
  panel.sent();
  expect(services.get(toastCenterKey).toast.value?.text).toBe(told);
  expect([open().panel.form.left?.offered, panel.event.title.text]).toEqual([null, '']);
});

test('a day that was chosen for an event goes along to a birthday, whose year is still to be told', async () => {
  const { panel } = open();
  panel.event.title.onTextChanged('妈妈生日');
  panel.event.section.setDay(DateTime.wall(2027, 3, 8));
  // The title has no date here, and the day was picked for an event. Other than with a date
  // written in the words, nothing is saved yet.
  expect(await panel.makeSpecialDay('birthday')).toBe(false);
  // Month and day come from the event. Its year 2027 is not taken for a year of birth: 0 stands
  // for one that is still unknown.
  expect(panel.specialDay('birthday').fields.date).toMatchObject({ year: 0, month: 3, day: 8 });
});
