/*
 * Seeds the examples on a test device and checks what is stored, that nothing is queued for
 * sending, and what a later start changes. Each test gets a new device; start builds the managers
 * on it, and restart reopens the same device, moves its clock and builds them again, so that later
 * checks see what came through storage. The managers are shared variables that start replaces, so
 * one that a test took out before a restart belongs to the earlier run. A gap of one day leaves
 * the examples in place, while 100 days make them move.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../host/testing/test_device.ts';
import { deviceKey } from '../app_state/device_services.ts';
import { type ChangeEffects, noEffects } from '../app_state/effects.ts';
import { Services } from '../app_state/services.ts';
import { DateTime } from '../base/time/date_time.ts';
import { recurrenceExpanderKey } from '../calendar_core/recurrence/recurrence_expander.ts';
import { CourseManager, courseManagerKey } from '../courses/data/course_manager.ts';
import {
  CalendarAccountManager,
  calendarAccountManagerKey,
} from '../events/calendars/calendar_account_manager.ts';
import { CalendarEvent } from '../events/model/calendar_event.ts';
import { seriesContext } from '../events/series/fixtures/series.ts';
import { buildAnniversaryEntries } from '../events/special_days/anniversaries.ts';
import { buildBirthdayEntries } from '../events/special_days/birthdays.ts';
import { EventDatabase } from '../events/store/event_database.ts';
import { EventManager, eventManagerKey } from '../events/store/event_manager.ts';
import { recordTagsKey } from '../groups/store/entity_group_store.ts';
import { openNotes, type TestNotes } from '../notes/store/fixtures/test_notes.ts';
import { noteManagerKey } from '../notes/store/note_manager.ts';
import { noteTitleFromText } from '../notes/store/note_title.ts';
import { DayChanges } from '../storage/day_changes.ts';
import { openTodos, type TestTodos } from '../todos/changes/fixtures/test_todos.ts';
import { todoManagerKey } from '../todos/changes/todo_manager.ts';
import { groupTodosByDate, groupTodosByList, groupTodosByTag } from '../todos/store/group_todos.ts';
import { TodoAccountStore, todoAccountStoreKey } from '../todos/store/todo_account_store.ts';
import { todoTagManagerKey } from '../todos/store/todo_tag_manager.ts';
import { openTrackers, type TestTrackers } from '../trackers/data/fixtures/test_trackers.ts';
import { recordManagerKey } from '../trackers/data/record_manager.ts';
import { seedDemoData } from './seed_demo_data.ts';

let device: TestDevice;
let services: Services;
let events: EventManager;
let calendars: CalendarAccountManager;
let accounts: TodoAccountStore;
let open: TestTodos;
let openedNotes: TestNotes;
let openedTrackers: TestTrackers;
let courses: CourseManager;
let queued: object[];

beforeEach(async () => {
  device = await createTestDevice();
  await start();
});
afterEach(() => device.dispose());

async function start(): Promise<void> {
  // Emptied at each start, so it holds only what was queued since then.
  queued = [];
  // Everything but the queue does nothing. The void drops the number that push returns, since the
  // effect promises no value.
  const effects: ChangeEffects = { ...noEffects, queue: async changes => void queued.push(...changes) };
  calendars = new CalendarAccountManager(device, effects);
  events = new EventManager({
    changes: new DayChanges(device.clock),
    storage: new EventDatabase(device.databases),
    calendars,
    clock: device.clock,
    effects,
    usage: { record() {} },
  });
  accounts = new TodoAccountStore(device, effects);
  open = await openTodos(device);
  openedNotes = await openNotes(device);
  openedTrackers = await openTrackers(device);
  courses = new CourseManager({ device, days: new DayChanges(device.clock), effects });
  services = new Services()
    .provide(deviceKey, device)
    .provide(recurrenceExpanderKey, seriesContext.expander)
    .provide(calendarAccountManagerKey, calendars)
    .provide(eventManagerKey, events)
    .provide(todoAccountStoreKey, accounts)
    .provide(todoTagManagerKey, open.tags)
    .provide(todoManagerKey, open.todos)
    .provide(noteManagerKey, openedNotes.notes)
    .provide(recordManagerKey, openedTrackers.trackers)
    .provide(recordTagsKey, openedTrackers.tags)
    .provide(courseManagerKey, courses);
  // These four are made here by hand and so are loaded here, before a test can read them.
  await Promise.all([calendars.load(), events.load(), accounts.load(), courses.load()]);
}

async function restart(daysLater = 0): Promise<void> {
  device = await device.reopen();
  // Counts from the time the clock shows after the reopening, so the days of several restarts in
  // one test add up.
  device.clock.instant = device.clock.now.addDays(daysLater).instant;
  await start();
}

/**
 * Finds the one event with this title in the current manager. It throws when there is none or more
 * than one, so each use also checks that a second seeding has not doubled that example.
 */
function find(title: string): CalendarEvent {
  const [found, ...others] = events.events.filter(event => event.title === title);
  if (!found || others.length > 0) throw new Error(`${others.length} others: ${title}`);
  return found;
}

test('the examples last, are made once and are sent nowhere', async () => {
  await seedDemoData(services);
  expect(queued).toEqual([]);
  const seeded = events.events;
  // One day later is still within the two weeks, so the second seeding leaves the events alone and
  // they must equal the first ones, days included.
  await restart(1);
  await seedDemoData(services);
  expect(events.events).toEqual(seeded);
  expect(seeded).toHaveLength(90);
  // Each event must point to a calendar that exists, which is why the calendars are seeded before
  // the events.
  expect(seeded.filter(({ categoryId }) => !calendars.findCalendarCategory(categoryId))).toEqual([]);
  expect(calendars.allCalendarCategories.filter(({ id }) => id.startsWith('demo'))).toHaveLength(5);
});

test('special days are due in these two weeks, and lunar ones keep their lunar date', async () => {
  await seedDemoData(services);
  const { today } = device.clock;
  const next = [buildBirthdayEntries(events.events, today), buildAnniversaryEntries(events.events, today)];
  // Today is a Wednesday, so 11 days ahead is the Sunday of the next week, and fewer than 12 days
  // left means due by the end of these two weeks.
  expect(
    next.map(entries => entries.filter(({ daysLeft }) => daysLeft < 12).map(({ item }) => item.title)),
  ).toEqual([
    ['表妹 圆圆', '岳母', '同事 Vivian', '邻居家的豆豆'],
    ['领证', '新家入住', '第一次带孩子去海边', '创业项目签下首单'],
  ]);
  // The solar day of birth and the lunar one are both kept: 6 October 1968 was the 15th day of the
  // 8th lunar month.
  expect(find('妈妈')).toMatchObject({
    start: DateTime.wall(1968, 10, 6),
    specialData: { isLunar: true, originYear: 1968, lunarMonth: 8, lunarDay: 15 },
  });
});

test('months later the examples are around the new day, without what the user did being lost', async () => {
  await seedDemoData(services);
  // A minute passes, so that what the user does next has a later time than the seeding.
  device.clock.advance(60_000);
  await events.saveEvent(find('夜跑训练').id, event => event.copyWith({ title: '晨跑' }));
  await events.deleteEvent(find('桌游夜').id);
  await events.addEvent(new CalendarEvent({ id: 'own', title: '看牙' }));

  // Far beyond the two weeks, so all the seeding functions run again.
  await restart(100);
  await seedDemoData(services);
  // Opens the device once more, so that the checks read what was stored and not what the seeding
  // left in memory.
  await restart();
  // The 90 examples and the user's own event. The renamed one still counts as an example and is
  // not added a second time, and the deleted one is back.
  expect(events.events).toHaveLength(91);
  expect(find('雅思考试').start).toEqual(device.clock.today.addDays(72));
  // The changed event keeps its day. It was 45 days before the first seeding, which is now 145
  // days ago.
  expect(find('晨跑').start).toEqual(device.clock.today.addDays(-145).with({ hour: 19, minute: 30 }));
  expect(find('看牙').id).toBe('own');
});

// Without a stored date of seeding, a single item that is no example is enough to stop before the
// first function runs, so not even the calendars are made.
test("a folder with the user's own events is left as it is", async () => {
  await events.addEvent(new CalendarEvent({ id: 'own' }));
  await seedDemoData(services);
  expect(events.events).toHaveLength(1);
  expect(calendars.findCalendarCategory('demo_category_study')).toBeNull();
});

test('a start that was interrupted is made good by the next', async () => {
  // The date is written last, after all the examples. This fails just that step and leaves a
  // folder that is full but not marked as seeded.
  vi.spyOn(device.preferences, 'write').mockImplementation(async values => {
    if ('demo_seeded_on' in values) throw new Error('disk full');
  });
  await expect(seedDemoData(services)).rejects.toThrow('disk full');
  await restart(1);
  // With no date stored, the folder is checked for the user's own items. It holds only examples,
  // so the seeding runs again over them, and there are 90 events and not twice as many.
  await seedDemoData(services);
  expect(events.events).toHaveLength(90);
  expect(find('雅思考试').start).toEqual(device.clock.today.addDays(72));
});

test('the todos lie around today, in lists and with tags that exist, and habits are done until now', async () => {
  // Set before the seeding, early in January, so that days shortly before today belong to the year
  // before.
  device.clock.instant = DateTime.wall(2027, 1, 6, 10).instant;
  await seedDemoData(services);
  const { todos, tags, log } = open;
  expect(log.filter(entry => entry.startsWith('queue'))).toEqual([]);
  expect(todos.todos).toHaveLength(49);
  const ofList = groupTodosByList(todos.todos, accounts.allTodoLists);
  expect(ofList.map(({ label, todos: { length } }) => `${label} ${length}`).join()).toBe(
    '收集箱 0,工作 21,个人 5,阅读清单 4,健身计划 4,财务事务 3,家庭安排 12',
  );
  expect(groupTodosByTag(todos.todos, tags.tags).map(({ label }) => label)).not.toContain('无标签');
  // The first group holds what is overdue. It is exactly these three, so no other example may slip
  // into the past unfinished.
  const overdue = groupTodosByDate(todos.sortedTodos(), todos.nextOccurrence, device.clock.today)[0];
  expect(overdue?.todos.map(({ title }) => title)).toEqual([
    '更新供应商对账表并附上差异说明',
    '提交 3 月报销单',
    '补录近两周跑步、游泳和睡眠数据到追踪表',
  ]);
  const run = todos.todos.find(({ title }) => title === '晨跑 5 公里');
  // Today is 6 January, so the habit has come as far as yesterday's run.
  expect(run?.repeatOffsetDate).toEqual(DateTime.wall(2027, 1, 5, 6, 50));
});

test('later the todos are around the new day; what the user did stays', async () => {
  await seedDemoData(services);
  device.clock.advance(60_000);
  const find = (title: string) => open.todos.todos.find(todo => todo.title === title);
  const { id = '' } = find('本周游泳打卡') ?? {};
  await open.todos.updateTodo(id, todo => todo.copyWith({ isCompleted: true }));
  await open.tags.updateTag('demo_tag_running', tag => tag.copyWith({ name: '慢跑' }));

  await restart(100);
  await seedDemoData(services);
  expect(open.todos.todos).toHaveLength(49);
  // Completed by the user, so it stays on its day: 4 days ahead at first, and 96 days ago after
  // 100 days.
  expect(find('本周游泳打卡')).toMatchObject({
    isCompleted: true,
    start: device.clock.today.addDays(-96).with({ hour: 19 }),
  });
  expect(find('预约父母年度体检')?.start).toEqual(device.clock.today.addDays(8).with({ hour: 10 }));
  expect(open.tags.findTag('demo_tag_running')?.name).toBe('慢跑');
});

test('the notes lie around today, sent nowhere; later around the new day, but for those that the user changed', async () => {
  await seedDemoData(services);
  const { notes, log } = openedNotes;
  expect(log.filter(entry => entry.startsWith('queue'))).toEqual([]);
  expect(Object.fromEntries(notes.tagCounts)).toEqual({
    ...{ 工作: 5, 出行: 3, 健康: 3, 阅读: 2, 家庭: 2, 规划: 2, 亲子: 2, 财务: 2 },
  });
  // The fourth example, which has the id -4. The title comes first because it was put before the
  // text as a heading, and each block has a line of its own.
  expect(notes.notes[3]?.plainText.split('\n').slice(0, 3)).toEqual([
    '家庭采购清单',
    '周末采购',
    '牛奶 2 箱',
  ]);
  // If the title taken from the text differed from the stored one, a note would change its title
  // on the first edit.
  expect(notes.notes.map(({ plainText }) => noteTitleFromText(plainText))).toEqual(
    notes.notes.map(({ title }) => title),
  );
  // A note counts as unchanged while its two times are the same moment, so the edit must come
  // later than the seeding.
  device.clock.advance(60_000);
  await notes.saveNote('-4', note => note.copyWith({ title: '已买' }));

  await restart(100);
  await seedDemoData(services);
  // Taken anew, since the manager above belongs to the run before the restart.
  const later = openedNotes.notes;
  expect(later.notes).toHaveLength(21);
  expect(later.getNoteById('-1')?.date).toEqual(device.clock.today.addDays(-2));
  // The changed note was 2 days ahead and stays there, which is 98 days ago by now, while the note
  // before took the new day.
  expect(later.getNoteById('-4')).toMatchObject({ title: '已买', date: device.clock.today.addDays(-98) });
});

test('the trackers have long histories up to today, in one write; later around the new day', async () => {
  await seedDemoData(services);
  const { trackers, log } = openedTrackers;
  expect(log.filter(entry => /^queue record(Category)? /.test(entry))).toEqual([]);
  expect(trackers.categories).toHaveLength(25);
  expect(trackers.records.length).toBeGreaterThan(3400);
  const { today } = device.clock;
  // The newest record comes first, and for sleep that is one of today.
  expect(trackers.recordsOfName('睡眠')[0]).toMatchObject({ value: '7.5', epochDay: today.epochDay });
  // The balance of a month is known only when that is over, so the last one is of May.
  expect(trackers.recordsOfName('月度结余')[0]).toMatchObject({ month: 5, day: 31 });
  // No tracker is locked, since nobody could open it again here.
  expect(trackers.categories.filter(({ isLock }) => isLock)).toEqual([]);

  device.clock.advance(60_000);
  const [coffee] = trackers.recordsOfName('咖啡');
  await trackers.updateRecord(coffee?.id ?? '', record => record.copyWith({ value: '99' }));
  await trackers.changeCategory('跑步', item => item.copyWith({ isStar: false }));
  await restart(100);
  await seedDemoData(services);
  const later = openedTrackers.trackers;
  // The day was read before the restart, so the new today is 100 days after it.
  expect(later.recordsOfName('睡眠')[0]).toMatchObject({ epochDay: today.epochDay + 100 });
  expect(later.findRecordById(coffee?.id ?? '')).toMatchObject({ value: '99', day: coffee?.day });
  expect(later.categoryByName('跑步').isStar).toBe(false);
});

test('the autumn term holds today, sent nowhere; later the new day, with what the user changed in it', async () => {
  // For each term, the days from today to its start, negative once it has begun, and the number of
  // its courses.
  const termsNow = () =>
    courses.timetables.map(({ uuid, termStart }) => [
      termStart.daysSince(device.clock.today),
      courses.coursesOfTimetable(uuid).length,
    ]);
  await seedDemoData(services);
  expect(queued).toEqual([]);
  // Today is a Wednesday.
  const laid = [
    [-44, 19],
    [-226, 19],
  ];
  expect(termsNow()).toEqual(laid);
  const chinese = courses.courseById('demo_course_chinese');
  expect(chinese?.meetings[3]).toMatchObject({
    ...{ uuid: 'demo_course_chinese_meeting_4', weekday: 3, startPeriod: 8, location: '图书馆 2F 阅读教室' },
  });
  expect(courses.currentTimetable?.name).toBe('秋季学期 · 八年级（3）班');

  await courses.saveCourse((chinese ?? expect.fail()).copyWith({ teacher: '我' }));
  await courses.deleteEntity('demo_timetable_2026_spring_grade_7_class_3');
  await restart(1);
  await seedDemoData(services);
  // Still within the two weeks, so only ensureDemoTimetables runs. That is enough to bring the
  // deleted term back.
  expect(termsNow()).toHaveLength(2);
  // With the day before, 105 days or 15 whole weeks have passed. Today is a Wednesday again, so
  // the terms lie at the same distances as at first.
  await restart(104);
  await seedDemoData(services);
  expect(termsNow()).toEqual(laid);
  expect(courses.courseById('demo_course_chinese')?.teacher).toBe('我');
  // The days are worked out from the current day, so that the clock lands on 6 January 2027.
  await restart(DateTime.wall(2027, 1, 6).daysSince(device.clock.today));
  await seedDemoData(services);
  // The term began 128 days earlier, in the year before, and must still be the one that holds
  // today.
  expect(courses.currentTimetable?.termStart).toEqual(DateTime.wall(2026, 8, 31));
});
