/*
 * Fills a test device with a sample of each kind of data, written through the app's own managers
 * as if a user had entered it. One exported function starts the services and runs the helpers in
 * turn. The samples refer to each other by id across helpers, as events do to calendars and
 * settings to a to-do list and a tag, so ids and order must be changed together. Some samples are
 * states left by an app that ended too early.
 */
import type { TestDevice } from '../../host/testing/test_device.ts';
import { startServices } from '../../src/app/start/fixtures/start_services.ts';
import { deviceKey } from '../../src/app_state/device_services.ts';
import type { Services } from '../../src/app_state/services.ts';
import { appSettingsKey } from '../../src/app_state/settings/app_settings.ts';
import {
  type SettingValues,
  settingNames,
  settingsTable,
} from '../../src/app_state/settings/settings_table.ts';
import { ClockTime } from '../../src/base/time/clock_time.ts';
import { DateTime } from '../../src/base/time/date_time.ts';
import { durationOf } from '../../src/base/time/duration.ts';
import { holidayManagerKey } from '../../src/calendar_core/festivals/holiday_manager.ts';
import { RecurrenceRule } from '../../src/calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../src/calendar_core/recurrence/special_date_data.ts';
import { Course, CourseMeeting } from '../../src/courses/data/course.ts';
import { courseManagerKey } from '../../src/courses/data/course_manager.ts';
import { Timetable } from '../../src/courses/data/timetable.ts';
import { buildWeekMask } from '../../src/courses/data/week_mask.ts';
import { CyclePeriod } from '../../src/cycle/rules/cycle_period.ts';
import { buildAnswerPlan } from '../../src/cycle/rules/day_answer.ts';
import { cycleManagerKey } from '../../src/cycle/store/cycle_manager.ts';
import { CalendarAccount } from '../../src/events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../src/events/calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../../src/events/calendars/calendar_category.ts';
import { calendarDeleter } from '../../src/events/calendars/calendar_deleter.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../src/events/model/event_reminder.ts';
import { TodoChecklistItem } from '../../src/events/model/todo_checklist_item.ts';
import { TodoItem } from '../../src/events/model/todo_item.ts';
import { builtInEventReminderStoreKey } from '../../src/events/range/built_in_event_reminder_store.ts';
import { eventManagerKey } from '../../src/events/store/event_manager.ts';
import { formDraftsKey } from '../../src/form_parts/drafts/form_drafts.ts';
import { noteGroupsKey, recordGroupsKey } from '../../src/groups/store/entity_group_store.ts';
import { Note } from '../../src/notes/store/note.ts';
import { draftOf } from '../../src/notes/store/note_draft_file.ts';
import { noteManagerKey } from '../../src/notes/store/note_manager.ts';
import { notificationManagerKey } from '../../src/reminders/plan/notification_manager.ts';
import { ShiftKind } from '../../src/special_days/shifts/plan/shift_kind.ts';
import { ShiftPlan } from '../../src/special_days/shifts/plan/shift_plan.ts';
import { arrangeManagerKey } from '../../src/special_days/shifts/store/arrange_manager.ts';
import { todoManagerKey } from '../../src/todos/changes/todo_manager.ts';
import { todoAccountStoreKey } from '../../src/todos/store/todo_account_store.ts';
import { TodoDatabase } from '../../src/todos/store/todo_database.ts';
import { TodoList } from '../../src/todos/store/todo_list.ts';
import { TodoTag } from '../../src/todos/store/todo_tag.ts';
import { todoTagManagerKey } from '../../src/todos/store/todo_tag_manager.ts';
import { lifeSettingsKey } from '../../src/tools/progress/life_settings.ts';
import { recordManagerKey } from '../../src/trackers/data/record_manager.ts';
import { TrackerRecord } from '../../src/trackers/data/tracker_record.ts';

/**
 * Shared by several samples, among them events, a to-do and a built-in event.
 */
const reminder = new EventReminder({
  trigger: ReminderTrigger.relative('beforeStart', durationOf({ minutes: 15 })),
});
const weekly = new RecurrenceRule({ frequency: 'weekly' });
const yearly = new RecurrenceRule({ frequency: 'yearly' });
/**
 * The day is passed on unchecked. keepCycles gives days below one and relies on DateTime.wall to
 * count them back into May.
 */
const june = (day: number, hour = 0, minute = 0) => DateTime.wall(2025, 6, day, hour, minute);

/**
 * Stores one of everything that the user can keep in the app, as of this moment. Whoever adds a store adds to it here.
 */
export async function keepEveryKindOfData(device: TestDevice): Promise<void> {
  // Everything is stored as of ten minutes ago. The same span is added again below, so the clock
  // ends where it began and the data is a little older than now.
  device.clock.instant -= durationOf({ minutes: 10 }) / 1_000;
  // Must be written before the services start, so that they find the policies accepted.
  await device.preferences.write({ policiesAccepted: true });
  const services = await startServices(device);
  // Calendars come first, because the events name them. To-dos come before trackers, whose last
  // record belongs to the to-do "run".
  await keepCalendars(services);
  await keepEvents(services);
  await keepTodos(services);
  await keepNotes(services);
  await keepTrackers(services);
  await keepCycles(services);
  await keepCourses(services);
  await keepSpecialDays(services);
  await keepSettings(services);
  // Runs after all helpers, so the plan covers everything stored, and before the clock moves on.
  await services.get(notificationManagerKey).rebuildLocalReminders();
  device.clock.advance(durationOf({ minutes: 10 }) / 1_000);
  // Snoozes whatever reminders were told by now, so that reminders put off by the user are among
  // the data too.
  for (const { reminder: call } of device.reminders.told.value) await device.reminders.snooze(call.id);
}

/**
 * Covers a calendar of the user's own, an account with a calendar, a built-in calendar that was
 * changed and one that was deleted.
 */
async function keepCalendars(services: Services): Promise<void> {
  const calendars = services.get(calendarAccountManagerKey);
  const travel = { id: 'travel', name: '旅行', accountId: 'default_account', color: 0xff00897b };
  await calendars.addCategory(new CalendarCategory(travel));
  // Cannot be written to. The event "standup" is put into it later, with a remote id and an etag
  // as if it came from the server.
  const team = new CalendarCategory({ id: 'team', name: '团队', accountId: 'nas', isWritable: false });
  await calendars.addAccount(
    new CalendarAccount({
      ...{ id: 'nas', type: 'caldav', displayName: '家里的服务器', calendars: [team] },
      ...{ url: 'https://nas.example/dav', username: 'lin', password: 'correct horse' },
    }),
  );
  // Picks the built-in calendar by its id, as its name is about to change.
  await calendars.updateCategoriesAndSync(
    calendars.allCalendarCategories.filter(({ id }) => id === 'default_category_work'),
    work => work.copyWith({ name: '客户', isEnabled: false }),
  );
  // Comes before any events are added, so no sample is deleted along with the calendar.
  await calendarDeleter(services).deleteCalendarCategory('default_category_family');
}

async function keepEvents(services: Services): Promise<void> {
  // 14 July 1966, the start of the birthday below, was the 26th day of the fifth lunar month. In
  // 2025 that day falls on 21 June.
  const lunar = { isLunar: true, lunarMonth: 5, lunarDay: 26 };
  // Each event shows another form. The flight has two time zones: 16:00 in Shanghai to 19:30 in
  // New York is 15.5 hours, not 3.5. The piano lesson is weekly on Wednesdays and leaves out 18
  // June at 19:00, its own hour; "moved" stands a day later as an event of its own. The last three
  // carry special data: a lunar birthday, an anniversary and a countdown.
  await services.get(eventManagerKey).addEventList([
    new CalendarEvent({
      ...{ id: 'checkup', title: '体检', start: june(20, 8, 30), end: june(20, 10), star: true },
      ...{ location: '市一医院', description: '空腹', color: 0xffe53935, reminders: [reminder] },
    }),
    new CalendarEvent({
      ...{
        id: 'flight',
        title: '飞往纽约',
        categoryId: 'travel',
        start: june(21, 16),
        end: june(21, 19, 30),
      },
      ...{ startTimezone: 'Asia/Shanghai', endTimezone: 'America/New_York' },
    }),
    new CalendarEvent({ id: 'call', title: '打电话', start: june(18, 9, 15), reminders: [reminder] }),
    new CalendarEvent({
      ...{ id: 'trip', title: '看海', allDay: true, start: june(27), end: june(29) },
      fileMark: 'a b c d e 0',
    }),
    new CalendarEvent({
      ...{ id: 'piano', title: '钢琴课', start: june(4, 19), end: june(4, 20), exDates: [june(18, 19)] },
      recurrence: weekly.copyWith({ until: DateTime.wall(2025, 7, 2) }),
    }),
    new CalendarEvent({ id: 'moved', title: '钢琴课（改期）', start: june(19, 19), end: june(19, 20) }),
    new CalendarEvent({
      ...{ id: 'standup', title: '晨会', categoryId: 'team', remoteId: 'standup.ics', etag: '"7"' },
      ...{ icsUid: 'standup@nas', start: june(23, 9), end: june(23, 9, 15), hasLocalReminderOverride: true },
    }),
    new CalendarEvent({
      ...{ id: 'mother', title: '妈妈', categoryId: 'default_category_birthday', allDay: true },
      ...{ start: DateTime.wall(1966, 7, 14), recurrence: yearly },
      specialData: new SpecialDateData({ type: 'birthday', originYear: 1966, ...lunar }),
    }),
    new CalendarEvent({
      ...{ id: 'wedding', title: '结婚', categoryId: 'default_category_anniversary', allDay: true },
      ...{ start: DateTime.wall(2014, 6, 21), recurrence: yearly },
      specialData: new SpecialDateData({ type: 'anniversary', originYear: 2014 }),
    }),
    new CalendarEvent({
      ...{ id: 'exam', title: '雅思考试', categoryId: 'default_category_countdown', allDay: true },
      ...{ start: june(28), specialData: new SpecialDateData({ type: 'countdown' }) },
    }),
  ]);
}

async function keepTodos(services: Services): Promise<void> {
  const lists = services.get(todoAccountStoreKey);
  await lists.addList(new TodoList({ id: 'home', name: '家务', color: 0xff8d6e63 }));
  // Names "home" as its parent, so that list is added first.
  await lists.addList(new TodoList({ id: 'garden', name: '阳台', color: 0xff7cb342, parentId: 'home' }));
  await services
    .get(todoTagManagerKey)
    .addTag(new TodoTag({ id: 'urgent', name: '加急', color: 0xffd81b60 }));

  const todos = services.get(todoManagerKey);
  // Links the to-do "run" to a tracker. The series id is the to-do's own id, and the project name
  // is the one that keepTrackers uses for its last record.
  const run = { seriesId: 'run', projectName: '跑步', projectRemoteId: '', recordType: '', unit: '' };
  // Between them these have a half-done checklist, a tag, a completed to-do with a reminder, and a
  // series. The flowers repeat every two days from 16 June, and their offset date, 18 June, is the
  // next time after that.
  const kept = [
    new TodoItem({
      ...{ id: 'curtains', title: '洗窗帘', listId: 'home', tagIds: ['urgent'], priority: 'high' },
      checklist: [
        new TodoChecklistItem({ content: '取下', isCompleted: true }),
        new TodoChecklistItem({ content: '晾干' }),
      ],
    }),
    new TodoItem({
      ...{ id: 'flowers', title: '浇花', listId: 'garden', allDay: true, start: june(16) },
      ...{ recurrence: new RecurrenceRule({ frequency: 'daily', interval: 2 }), repeatOffsetDate: june(18) },
    }),
    new TodoItem({
      id: 'rent',
      title: '交房租',
      start: june(17, 12),
      isCompleted: true,
      reminders: [reminder],
    }),
    new TodoItem({
      ...{ id: 'run', title: '跑步', start: june(19, 7), trackingLink: { ...run, isCheckIn: true } },
    }),
  ];
  for (const todo of kept) await todos.addTodo(todo);
}

async function keepNotes(services: Services): Promise<void> {
  const groups = services.get(noteGroupsKey);
  await groups.editDefaultGroup('随手记');
  // The id of the new group is needed by the first note, so the group is made before it.
  const groupUuid = await groups.createGroup('菜谱', 0xffff7043);
  const notes = services.get(noteManagerKey);
  await notes.createNote(
    new Note({
      ...{ title: '红烧肉', content: '<p><strong>五花肉</strong> 500 克</p>', groupUuid, tag: '晚饭' },
      ...{ isStar: true, colorValue: 0xffffb300, year: 2025, month: 6, day: 22 },
    }),
  );
  // A locked note, without a group or a colour.
  await notes.createNote(new Note({ title: '门锁', content: '<p>钥匙在老地方</p>', isLock: true }));
  // The app ended before this note was saved.
  const unsaved = await notes.createNote(new Note({ title: '购物', content: '<p>牛奶</p>' }));
  // The draft has a line more than the saved note, so the two can be told apart: the note has only
  // the milk, the draft also the eggs.
  await draftOf(notes.drafts, unsaved).write([{ insert: '牛奶\n鸡蛋\n' }]);
}

async function keepTrackers(services: Services): Promise<void> {
  const trackers = services.get(recordManagerKey);
  const groupUuid = await services.get(recordGroupsKey).createGroup('身体', 0xff5c6bc0);
  // Spread first in each record, so a later field replaces its own: the second record is of day 16
  // instead of 17.
  const at = { year: 2025, month: 6, day: 17, hour: 7, minute: 5 };
  await trackers.createRecords([
    new TrackerRecord({ ...at, name: '体重', value: '61.5', unit: 'kg', type: '早', desc: '空腹' }),
    new TrackerRecord({ ...at, name: '早睡', day: 16 }),
    new TrackerRecord({ ...at, name: '戒烟' }),
  ]);
  // Trackers are addressed by name, so their records have to be created before this.
  await trackers.changeCategory('体重', item =>
    item.copyWith({ isLock: true, isStar: true, groupUuid, colorValue: 0xff26a69a, iconCodePoint: 0xe28d }),
  );
  await trackers.setCategoryTag('体重', '健康');
  await trackers.changeCategory('早睡', item => item.copyWith({ isCheckIn: true }));
  // Locked first and deleted next, so the deleted tracker is one that had choices of its own.
  await trackers.changeCategory('戒烟', item => item.copyWith({ isLock: true }));
  await trackers.deleteItem('戒烟');
  // The app ended before the trackers had this record.
  const ticked = { ...at, name: '跑步', day: 18, todo_occurrence_key: 'run', todo_auto_check_in: 1 };
  const todos = new TodoDatabase(services.get(deviceKey).databases);
  // Goes straight into the to-do database, past the record manager. Creating it through the
  // manager would give the trackers the record, and the unfinished state would be gone.
  await todos.write([], [], todos.statementsFor([ticked]));
}

async function keepCycles(services: Services): Promise<void> {
  const cycles = services.get(cycleManagerKey);
  // Twenty-eight days before 17 June, the day answered with yes below, if the days count back from
  // June: -11 is 20 May and -7 is 24 May.
  await cycles.savePeriod(new CyclePeriod({ start: june(-11), end: june(-7), notes: '比上次轻' }));
  // The plan is built from the cycles as they stand, so the earlier period must be saved first.
  // The same holds for the second answer, which is a no.
  await cycles.applyDayAnswer(buildAnswerPlan(june(17), true, cycles));
  const symptoms = ['headache', 'sleep'];
  // Adds details to the day that was just answered with yes.
  await cycles.saveDayRecord(june(17), { flowLevel: 1, painLevel: 5, symptoms, notes: '早点睡' });
  await cycles.applyDayAnswer(buildAnswerPlan(june(3), false, cycles));
  await cycles.saveSettings({ cycleLength: 30 });
  await cycles.saveReminderSettings({ reminders: true, lead: 3, show: true });
}

async function keepCourses(services: Services): Promise<void> {
  const courses = services.get(courseManagerKey);
  const rule = { weekMask: buildWeekMask(20, 'every'), startPeriod: 3, endPeriod: 4 };
  // Gives two meetings, "day3" and "day5", that differ only in weekday and id. The second id is
  // used again for the adjustment below.
  const meetings = [3, 5].map(weekday => new CourseMeeting({ ...rule, uuid: `day${weekday}`, weekday }));
  // The course names the timetable "spring", and both are handed over in one call.
  await courses.saveTogether([
    new Timetable({ uuid: 'autumn', name: '秋季学期', termStart: DateTime.wall(2025, 9) }),
    new Timetable({ uuid: 'spring', name: '春季学期', termStart: DateTime.wall(2025, 2, 17) }),
    new Course({
      ...{ uuid: 'maths', timetableUuid: 'spring', name: '高等数学', teacher: '林老师', meetings },
      ...{ defaultLocation: 'A305', colorArgb: 'FF5F6FAE', remindersMinutesBefore: [10] },
    }),
  ]);
  // Moves one lesson only: 20 June 2025 is a Friday, weekday 5, and lies in the 18th week of a
  // term that starts on 17 February. It goes to Thursday in another room, while the other lessons
  // keep the rule.
  await courses.adjustCourseOccurrence(
    { course: { uuid: 'maths' }, meeting: { uuid: 'day5' }, ruleDate: june(20), date: june(20) },
    { scope: 'occurrence', action: 'reschedule', targetDate: june(19), targetLocation: 'B201' },
  );
  // Selects the timetable without courses, so the selected one and the one that holds the course
  // are different.
  await courses.selectTimetable('autumn');
}

async function keepSpecialDays(services: Services): Promise<void> {
  const holidays = services.get(holidayManagerKey);
  await holidays.create({ type: 'lunar', name: '祭祖', month: 6, day: 6, priority: 3, enable: true });
  // Found by its name, because the ids of built-in holidays are not known here.
  const lanterns = holidays.holidays.find(({ name }) => name === '元宵节');
  await holidays.update(lanterns?.id ?? 0, { isStar: true, enable: false });
  // Reminders for an event that the app itself provides are kept in a store of their own, apart
  // from the user's events.
  await services
    .get(builtInEventReminderStoreKey)
    .save({ categoryId: 'default_category_solar_term', id: '', title: '夏至' }, [reminder]);

  // The night shift ends at an earlier hour than it starts, so it runs into the next day: 22:00 to
  // 6:00 is eight hours. The third kind is a day off and has no hours.
  const kinds = [
    new ShiftKind({ id: 1, index: 1, name: '早班', start: new ClockTime(7, 0), end: new ClockTime(15, 0) }),
    new ShiftKind({ id: 2, index: 2, name: '夜班', start: new ClockTime(22, 0), end: new ClockTime(6, 0) }),
    new ShiftKind({ id: 3, index: 3, name: '休息', skip: true }),
  ];
  // The map makes an exception for one day: 19 June gets kind 3, the day off, whatever the order
  // of the list gives.
  await services.get(arrangeManagerKey).addPlan(
    new ShiftPlan({
      ...{ name: '三班倒', start: june(16), end: june(30), workList: kinds },
      dateWorkMap: new Map([['20250619', 3]]),
    }),
  );
}

/** Sets each switch the other way round, and choices of every form. */
async function keepSettings(services: Services): Promise<void> {
  const settings = services.get(appSettingsKey);
  // Found by the type of the initial value, so a switch added to the table is covered without a
  // change here. Settings of other types must be added by hand below.
  const switches = settingNames.filter(name => typeof settingsTable[name].initial === 'boolean');
  // Later entries win: the two set to true stay on even if flipping had turned them off. The view
  // "list:home" and the tag "urgent" exist because keepTodos ran before.
  const choices: Partial<SettingValues> = {
    ...Object.fromEntries(switches.map(name => [name, !settingsTable[name].initial])),
    // Some of the other choices show only with these.
    ...{ enableAppNotifications: true, showCompletedTodosInCalendar: true },
    ...{ weekStart: 7, customWeekStartDate: DateTime.wall(2025, 2, 17), calendarEventColorMode: 'solid' },
    ...{ weekendRestShowTypes: [1, 3], dayFontSize: 18.5, themeMode: 'dark', colorPresetKey: 'ocean' },
    ...{ cloudSyncModules: { notes: false }, mobileNavTabs: ['todo', 'calendar', 'note'] },
    ...{ widgetAppearance: { theme: 'frost', opacity: 0.5 }, calendarView: 'week', todoView: 'list:home' },
    ...{ homeTabMode: 'todo', lastTodoPriority: 'high', lastTodoTagIds: ['urgent'], allDayReminderHour: 8 },
  };
  settings.change(choices);
  // Awaited, so the choices are stored before this helper ends.
  await settings.saveAllSettings();
  await services.get(lifeSettingsKey).saveLifeSettings(90, {
    ...{ year: 1990, month: 5, day: 26, isLunar: true, isLeapMonth: false },
  });
  const drafts = services.get(formDraftsKey);
  drafts.keep('event', { title: '还没写完' });
  // keep is not awaited, so this waits until the draft has been written.
  await drafts.finishWrites();
}
