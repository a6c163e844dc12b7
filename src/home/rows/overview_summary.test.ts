/*
 * Checks the parts of the overview summary against real managers and a clock that the tests move
 * by hand. Each test stores items through the managers and then reads the `value` of a part, or
 * listens to it to learn when it changes. The clock starts one minute before midnight, so a small
 * step begins the next day. Rows are mostly compared as the joined text that `texts` makes of
 * them, and as objects where it matters that unchanged rows are kept.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { holidayManagerKey } from '../../calendar_core/festivals/holiday_manager.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { Course, CourseMeeting } from '../../courses/data/course.ts';
import { courseManagerKey } from '../../courses/data/course_manager.ts';
import { Timetable } from '../../courses/data/timetable.ts';
import { CyclePeriod } from '../../cycle/rules/cycle_period.ts';
import { cycleManagerKey } from '../../cycle/store/cycle_manager.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { todoTicksKey } from '../../events/todo_toggle/todo_ticks.ts';
import { Note } from '../../notes/store/note.ts';
import { noteManagerKey } from '../../notes/store/note_manager.ts';
import { newSpecialDay } from '../../special_days/form/special_day_event.ts';
import type { SpecialDayKind } from '../../special_days/form/special_day_kind.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import { recordTimeOf, TrackerRecord } from '../../trackers/data/tracker_record.ts';
import { type OverviewSummary, overviewSummaryOf } from './overview_summary.ts';
import type { SummaryRow } from './summary_row.ts';

let device: TestDevice;
let services: Services;
let summary: OverviewSummary;
const today = DateTime.wall(2027, 1, 6);
/**
 * A time counted from today, at midnight unless an hour is given: `day(-1, 8)` is 5 January,
 * 08:00.
 */
const day = (days: number, hour = 0, minute = 0) => today.addDays(days).with({ hour, minute });

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  // Late enough that timed events of today are over, while what runs past midnight still goes on.
  device = await createTestDevice({ now: day(0, 23, 59) });
  services = await startServices(device);
  summary = overviewSummaryOf(services);
});
afterEach(() => device.dispose());

/**
 * Empty parts are left out together with their separator, so a row without trailing text ends
 * after its line.
 */
function texts(rows: readonly SummaryRow[] | null | undefined): readonly string[] | undefined {
  return rows?.map(({ title, line, trailing, isStarred }) =>
    [isStarred && '★', title, line, trailing].filter(Boolean).join(' | '),
  );
}

test('lists what is planned, and hides what is locked', async () => {
  const event = (title: string, start: DateTime, end = start, more = {}) =>
    new CalendarEvent({ title, start, end, ...more });
  const birthday = new SpecialDateData({ type: 'birthday' });
  // The dates lie on both sides of each limit. The agenda covers today and six more days, so 体检 on
  // day 6 is in and 复查 on day 7 is not. The upcoming rows cover 30 days with today included, so
  // 音乐会 on day 29 is in and 展览 on day 30 is not.
  await services
    .get(eventManagerKey)
    .addEventList([
      event('夜班', day(0, 22), day(1, 6)),
      event('晨会', day(0, 9), day(0, 10), { location: ' 二楼 ' }),
      event('年假', day(0), day(2), { allDay: true }),
      event('出差', day(-1, 8), day(0, 12)),
      event('体检', day(6, 23, 30)),
      event('复查', day(7)),
      event('妈妈', day(2), day(2), { allDay: true, specialData: birthday }),
      event('', day(0, 11), day(0, 12), { isDraft: true }),
      event('音乐会', day(29, 23, 59)),
      event('展览', day(30)),
    ]);
  // One of two entries is ticked, which the agenda shows as `(1/2)` before the title. The upcoming
  // rows use the bare title.
  const checklist = [true, false].map(isCompleted => new TodoChecklistItem({ content: '', isCompleted }));
  await services.get(todoManagerKey).change(edit => {
    edit.addTodo(new TodoItem({ title: '交报告', start: day(0, 9, 5), location: '三楼', checklist }));
    edit.addTodo(new TodoItem({ title: '昨天的', start: day(-1, 8) }));
    edit.addTodo(new TodoItem({ title: '做完了', start: day(0, 8), isCompleted: true }));
  });
  const notes = services.get(noteManagerKey);
  await notes.createNote(
    new Note({ title: '密码', content: '<p>取款口令</p>', isLock: true, ...recordTimeOf(day(1)) }),
  );
  const trackers = services.get(recordManagerKey);
  for (const name of ['体重', '跑步']) {
    await trackers.createRecord(new TrackerRecord({ name, value: '61', ...recordTimeOf(day(0, 7)) }));
  }
  await trackers.changeCategory('体重', item => item.copyWith({ isLock: true }));

  // At 23:59 晨会 and 出差 are over, but 夜班 lasts until the next morning. 昨天的 ended before today, 做完了
  // is completed, and 妈妈 is left out because of its special data.
  expect(texts(summary.agenda.value?.rows)).toEqual([
    '年假 | 全天 | 今天',
    '(1/2) 交报告 | 09:05 · 待办 · 三楼 | 今天',
    '夜班 | 22:00 | 今天',
    '体检 | 23:30 | 1月12日',
  ]);
  // Here 晨会 stays although it is over, since this list has all that begins today. The locked note
  // keeps its place and date but not its words, and the locked record 体重 has no row at all.
  expect(texts(summary.upcoming.value)).toEqual([
    '昨天的 | 待办 · 08:00 | 1月5日',
    '年假 | 全天 | 今天',
    '夜班 | 22:00 | 今天',
    '跑步 61 | 07:00 | 今天',
    '晨会 | 09:00 · 二楼 | 今天',
    '交报告 | 待办 · 09:05 · 三楼 | 今天',
    '已加密便签 | 在便签中解锁后查看 | 1月7日',
    '妈妈的生日 | 全天 | 1月8日',
    '体检 | 23:30 | 1月12日',
    '复查 | 00:00 | 1月13日',
    '音乐会 | 23:59 | 2月4日',
  ]);
  expect(texts(summary.trackers.value)).toEqual(['跑步 | 1月6日 07:00 | 61']);
  expect(texts(summary.notes.value)).toEqual(['已加密便签 | 在便签中解锁后查看']);
  // Searches the whole rows and not just the drawn texts, because a `source` that still held the
  // entry would carry the title of the locked note along.
  expect(JSON.stringify([summary.notes, summary.upcoming].map(({ value }) => value))).not.toMatch(
    /密码|取款口令/,
  );
});

test('what comes every day stands there once, and leaves room for what comes later', async () => {
  const recurrence = new RecurrenceRule({ frequency: 'daily' });
  // Three daily series give three items a day. With a row for each of them, the twelve places for
  // later items would be full after days 1 to 4, and the doctor on day 5 would be lost.
  const medicines = [6, 12, 20].map(
    hour => new TodoItem({ title: `吃药${hour}`, start: day(0, hour), recurrence }),
  );
  await services.get(todoManagerKey).change(edit => {
    for (const medicine of medicines) edit.addTodo(medicine);
  });
  await services.get(eventManagerKey).addEvent(new CalendarEvent({ title: '看医生', start: day(5, 9) }));
  const titles = ['吃药6', '吃药12', '吃药20', '看医生'];
  // Each series is known by the part of its id before `__`, so three rows remain, not one. The
  // agenda sorts before it drops repeats, so the earliest occurrence is the one that stays.
  expect(summary.agenda.value?.rows.map(({ title }) => title)).toEqual(titles);
  expect(summary.upcoming.value?.map(({ title }) => title)).toEqual(titles);
});

test('periods are among what comes next, as long as the calendar shows them, but no plans', async () => {
  const cycles = services.get(cycleManagerKey);
  // This period ended 16 days ago, so a row among the upcoming ones can only be a predicted one.
  await cycles.savePeriod(new CyclePeriod({ start: day(-20), end: day(-16) }));
  // A function, since the value has to be read again after the settings have changed.
  const titles = () => summary.upcoming.value?.map(({ title }) => title);
  expect(titles()).toEqual([]);
  await cycles.saveReminderSettings({ show: true });
  expect(titles()).toEqual(['预计经期']);
  expect(summary.agenda.value?.rows).toEqual([]);
});

test('puts first what matters most, and a tick takes its todo away at once', async () => {
  const todos = services.get(todoManagerKey);
  const weekly = new RecurrenceRule({ frequency: 'weekly' });
  await todos.change(edit => {
    edit.addTodo(new TodoItem({ id: 'some day', title: '某天', priority: 'low' }));
    edit.addTodo(new TodoItem({ id: 'late', title: '过期', priority: 'low', start: day(-1), allDay: true }));
    edit.addTodo(new TodoItem({ title: '浇花', start: day(1, 9), recurrence: weekly }));
    edit.addTodo(new TodoItem({ id: 'tax', title: '报税', priority: 'high', start: day(365) }));
    edit.addTodo(new TodoItem({ title: '星标', star: true }));
  });
  // A star outranks priority, and priority outranks the date: 报税 is a year away and still stands
  // before 过期. Of the two with low priority, the one with a date comes first.
  expect(texts(summary.todos.value)).toEqual([
    '星标 | 无优先级',
    '报税 | 高优先级 · 2028年1月6日 00:00',
    '过期 | 低优先级 · 昨天',
    '某天 | 低优先级',
    '浇花 | 无优先级 · 明天 09:00',
  ]);

  const before = summary.todos.value;
  const drawn = vi.fn();
  const hide = summary.todos.listen(drawn);
  const hideNotes = summary.notes.listen(() => expect.unreachable());
  await services.get(todoTicksKey).toggleTodoCompletion('late');
  expect(drawn).toHaveBeenCalledOnce();
  // 过期 is the third row, so the expected list is the old one without index 2.
  expect(summary.todos.value).toEqual(before?.toSpliced(2, 1));
  // Rows that have not changed are not drawn again.
  expect(summary.todos.value?.every(row => before?.includes(row))).toBe(true);
  await services.get(todoTicksKey).toggleTodoCompletion('late');
  expect(summary.todos.value).toEqual(before);
  hide();
  hideNotes();
});

test('begins another day at midnight wherever today shows', () => {
  const { agenda, upcoming, todos, importantDays, festivals, trackers, courses, notes } = summary;
  // The notes stand last because they show nothing that depends on today. The expected result
  // relies on this order: seven parts told, then one that is not.
  const told = [agenda, upcoming, todos, importantDays, festivals, trackers, courses, notes].map(part => {
    const listener = vi.fn();
    part.listen(listener);
    return listener;
  });
  // From 23:59:00 this leads to one second after midnight.
  device.clock.advance(61_000);
  expect(told.map(({ mock }) => mock.calls.length > 0)).toEqual([...Array(7).fill(true), false]);
});

test('what is over never hides what is coming', async () => {
  const add = async (kind: SpecialDayKind, name: string, { year, month, day }: DateTime) => {
    const date = { year, month, day, isLunar: false, isLeapMonth: false };
    const event = newSpecialDay(kind, { name, date }, today);
    if (event) await services.get(eventManagerKey).addEvent(event);
  };
  // A festival with the name and day of a solar term. Both get the same key, so a single row
  // remains, and it says 节日.
  await services
    .get(holidayManagerKey)
    .create({ name: '大寒', type: 'solar', month: 1, day: 20, enable: true });
  await add('countdown', '考试', day(-400));
  await add('countdown', '搬家', day(-1));
  await add('birthday', '妈妈', day(3).with({ year: 1970 }));
  await add('anniversary', '结婚', day(0).with({ year: 2020 }));
  const { festivals, importantDays } = summary;
  // Compares by identity: the important days hold the very row objects of the festivals, so what
  // is left are the user's own days.
  const own = importantDays.value?.filter(row => !festivals.value?.includes(row));
  expect(texts(own)).toEqual([
    '结婚 | 1月6日 | 今天',
    '妈妈 | 生日 · 1月9日 | 3 天',
    '搬家 | 1月5日 | 已过 1 天',
    '考试 | 12月2日 | 已过 400 天',
  ]);
  // 搬家 was only yesterday, yet it stands behind 大寒 in 14 days, since what is over comes after all
  // that is to come.
  expect(texts(importantDays.value?.slice(0, 4))).toEqual([
    '结婚 | 1月6日 | 今天',
    '妈妈 | 生日 · 1月9日 | 3 天',
    '腊八节 | 节日 · 1月15日 | 9 天',
    '大寒 | 节日 · 1月20日 | 14 天',
  ]);
  expect(festivals.value?.filter(({ title }) => title === '大寒')).toHaveLength(1);

  device.clock.advance(60_000);
  // With the new day the anniversary of 6 January is no longer due, and the birthday moves to the
  // front with one day less.
  expect(texts(importantDays.value?.slice(0, 1))).toEqual(['妈妈 | 生日 · 1月9日 | 2 天']);
});

test('shows the two latest notes, the latest of each tracker and the lessons of today', async () => {
  const notes = services.get(noteManagerKey);
  for (const title of ['旧的', '新的', '']) {
    await notes.createNote(
      new Note({ title, content: `<p>${title}</p><p>a \t b</p><p>${'😀'.repeat(400)}</p>` }),
    );
    // Gives each note a time of its own. With equal times the order of the latest notes would not
    // be settled.
    device.clock.advance(1000);
  }
  const [oldest] = notes.notes.filter(({ title }) => title === '旧的');
  // The oldest of three notes would miss the two places, but the star counts before the time of
  // the last change.
  await notes.saveNote(oldest?.id ?? '', note => note.copyWith({ isStar: true }), { touch: false });
  // The limit is 300 characters: `a b` and the line break take 4, which leaves 296 emoji. As an
  // emoji takes two code units, the first cut at 600 units keeps 298 of them, and the second one
  // counts whole characters.
  const text = `a b\n${'😀'.repeat(296)}`;
  expect(texts(summary.notes.value)).toEqual([`旧的 | ${text}`, `无标题便签 | ${text}`]);

  const trackers = services.get(recordManagerKey);
  const add = (name: string, time: DateTime, more = {}) =>
    trackers.createRecord(new TrackerRecord({ name, ...recordTimeOf(time), ...more }));
  // The newer record is stored first, so the row shows that the time of a record decides and not
  // the order of storing.
  await add('跑步', day(-1, 7), { value: '3', unit: '公里', type: '晨跑' });
  await add('跑步', day(-2, 7));
  await add('阅读', day(-6, 21));
  await add('体重', day(0, 7), { value: '61' });
  await trackers.changeCategory('阅读', item => item.copyWith({ isStar: true }));
  // 阅读 is the oldest but has a star. The others follow from the latest to the earliest, with value
  // and unit joined at the end.
  expect(texts(summary.trackers.value)).toEqual([
    '★ | 阅读 | 12月31日 21:00',
    '体重 | 1月6日 07:00 | 61',
    '跑步 | 1月5日 07:00 · 晨跑 | 3公里',
  ]);

  expect(summary.courses.value).toMatchObject({ termName: '', rows: [] });
  const courses = services.get(courseManagerKey);
  // The term starts on Monday, 4 January, so its first week holds both today and tomorrow.
  await courses.saveTimetable(
    new Timetable({ uuid: 'spring', name: '春季', timezone: '', termStart: day(-2) }),
  );
  // Weekday 4 is Thursday, which is tomorrow.
  const meetings = [new CourseMeeting({ uuid: 'today', weekday: 4, weekMask: '1', location: '教三' })];
  await courses.saveCourse(new Course({ uuid: 'maths', timetableUuid: 'spring', name: '数学', meetings }));
  expect(summary.courses.value?.termName).toBe('春季');
  // A day without lessons does not count as over, so the lesson of tomorrow is not shown yet. It
  // appears once midnight has made it a lesson of today.
  expect(summary.courses.value?.rows).toEqual([]);
  device.clock.advance(60_000);
  expect(texts(summary.courses.value?.rows)).toEqual(['数学 | 08:00–08:45 · 教三']);
});

test('what is over gives way to what is to come, at last to tomorrow', async () => {
  const event = (title: string, from: DateTime, to = from) =>
    new CalendarEvent({ title, start: from, end: to });
  // 出差 began the day before and ends at 09:00, 晨会 ends at 10:00, and 取件 has no length.
  await services
    .get(eventManagerKey)
    .addEventList([
      event('出差', day(0, 8), day(1, 9)),
      event('晨会', day(1, 9), day(1, 10)),
      event('取件', day(1, 10)),
      event('复查', day(2, 9)),
    ]);
  const courses = services.get(courseManagerKey);
  await courses.saveTimetable(
    new Timetable({ uuid: 'spring', name: '春季', timezone: '', termStart: day(-2) }),
  );
  const lesson = (weekday: number, startPeriod: number) =>
    new CourseMeeting({
      uuid: `${weekday} ${startPeriod}`,
      weekday,
      startPeriod,
      endPeriod: startPeriod,
      weekMask: '1',
    });
  const addCourse = (name: string, ...meetings: CourseMeeting[]) =>
    courses.saveCourse(new Course({ uuid: name, timetableUuid: 'spring', name, meetings }));
  // 数学 has the first period on Thursday and the second on Friday, 英语 the second on Thursday. So
  // only 数学 is left for the day after.
  await addCourse('数学', lesson(4, 1), lesson(5, 2));
  await addCourse('英语', lesson(4, 2));

  const listed = (hour: number, minute = 0) => {
    // The clock only goes forward, so the calls need rising times. The difference is in
    // microseconds and `advance` takes milliseconds.
    device.clock.advance(day(1, hour, minute).since(device.clock.now) / 1000);
    const { agenda, courses } = summary;
    return [agenda, courses].map(({ value }) =>
      [value?.isTodayOver && '已结束', ...(value?.rows.map(row => row.title + row.trailing) ?? [])]
        .filter(Boolean)
        .join(' '),
    );
  };
  expect(listed(8, 30)).toEqual(['出差今天 晨会今天 取件今天 复查1月8日', '数学 英语']);
  // An event that ends at this very minute is over, so 出差 is gone at 09:00 sharp.
  expect(listed(9)).toEqual(['晨会今天 取件今天 复查1月8日', '英语']);
  // What has no length is still listed in its own minute and goes in the next one. The lessons of
  // today are over, so those of tomorrow take their place.
  expect(listed(10)).toEqual(['取件今天 复查1月8日', '已结束 数学明天']);
  // Only now is nothing of today left in the agenda. Its later rows were listed all along, while
  // the lessons switch to another day.
  expect(listed(10, 1)).toEqual(['已结束 复查1月8日', '已结束 数学明天']);
});
