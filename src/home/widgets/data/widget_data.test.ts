/*
 * Checks the content of the widgets from end to end: real services start on a test device, data
 * goes in through their managers, and the content is read back as a widget would get it. The clock
 * stands at noon on a fixed day, and dates are given as offsets from that day. Most tests reduce
 * content to short lines of text, so that order and wording are compared at once. Later steps of a
 * test build on the settings, data and clock left by earlier ones.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../../host/testing/test_device.ts';
import { startServices } from '../../../app/start/fixtures/start_services.ts';
import type { Services } from '../../../app_state/services.ts';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { RecurrenceRule } from '../../../calendar_core/recurrence/recurrence_rule.ts';
import { Course, CourseMeeting } from '../../../courses/data/course.ts';
import { courseManagerKey } from '../../../courses/data/course_manager.ts';
import { PeriodTime, Timetable } from '../../../courses/data/timetable.ts';
import { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { TodoItem } from '../../../events/model/todo_item.ts';
import { AnniversaryMilestones, milestoneDays } from '../../../events/special_days/anniversary_milestones.ts';
import { eventManagerKey } from '../../../events/store/event_manager.ts';
import { Note } from '../../../notes/store/note.ts';
import { noteManagerKey } from '../../../notes/store/note_manager.ts';
import { newSpecialDay } from '../../../special_days/form/special_day_event.ts';
import type { SpecialDayKind } from '../../../special_days/form/special_day_kind.ts';
import { todoManagerKey } from '../../../todos/changes/todo_manager.ts';
import { recordManagerKey } from '../../../trackers/data/record_manager.ts';
import { recordTimeOf, TrackerRecord } from '../../../trackers/data/tracker_record.ts';
import type {
  WidgetContentOf,
  WidgetItem,
  WidgetKind,
  WidgetRow,
  WidgetSize,
  WidgetSpecialDay,
} from '../kinds/widget_content.ts';
import { widgetContentOf } from './widget_data.ts';

let device: TestDevice;
let services: Services;
/** Today is a Wednesday. */
const today = DateTime.wall(2027, 1, 6);
/**
 * Day 0 is today, negative days are past, and the time is midnight unless given.
 */
const day = (days: number, hour = 0, minute = 0) => today.addDays(days).with({ hour, minute });

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  // Noon matters: the morning meeting is over by then, while the evening is still to come.
  device = await createTestDevice({ now: day(0, 12) });
  services = await startServices(device);
});
afterEach(() => device.dispose());

/**
 * The cast ties the content to the kind asked for, which lets each test read its fields without
 * narrowing.
 */
function contentOf<Kind extends WidgetKind>(kind: Kind, size: WidgetSize = 'large') {
  return widgetContentOf(services, kind, size) as WidgetContentOf<Kind>;
}

function texts(rows: readonly WidgetRow[] = []): readonly string[] {
  return rows.map(({ title, time }) => `${title} ${time}`.trim());
}

async function fillCalendar(): Promise<void> {
  // The title doubles as the id, so titles have to differ. Without an end, an event ends when it
  // starts.
  const event = (title: string, start: DateTime, end = start, more = {}) =>
    new CalendarEvent({ id: title, title, start, end, ...more });
  // Each event has a case to cover: several days, already over, across midnight, close to
  // midnight, some days off, beyond the usual range, and a blank title that no list should show.
  await services
    .get(eventManagerKey)
    .addEventList([
      event('年假', day(-1), day(1), { allDay: true }),
      event('晨会', day(0, 9), day(0, 10, 30)),
      event('夜班', day(0, 22), day(1, 6)),
      event('早退', day(1, 23, 50)),
      event('体检', day(5, 8)),
      event('复查', day(14, 8)),
      event(' ', day(0, 13)),
    ]);
  await services.get(todoManagerKey).change(edit => {
    const weekly = new RecurrenceRule({ frequency: 'weekly' });
    edit.addTodo(new TodoItem({ id: 'late', title: '过期', priority: 'low', start: day(-2), allDay: true }));
    edit.addTodo(new TodoItem({ id: 'tax', title: '报税', priority: 'high' }));
    edit.addTodo(new TodoItem({ title: '浇花', priority: 'high', start: day(0, 18), recurrence: weekly }));
    edit.addTodo(new TodoItem({ title: '某天', priority: 'none' }));
    edit.addTodo(new TodoItem({ title: '做完了', start: day(0, 8), isCompleted: true }));
  });
}

test('lists what is planned for as many days as the user wants', async () => {
  await fillCalendar();
  const labels = (items: readonly (WidgetItem & { readonly dayLabel: string })[]) =>
    items.map(({ title, dayLabel, time }) => `${title} ${dayLabel} ${time}`);
  expect(labels(contentOf('upcoming').items)).toEqual([
    '年假 今天 全天',
    '晨会 今天 09:00',
    '浇花 今天 18:00',
    '夜班 今天 22:00',
    '早退 明天 23:50',
    '体检 周一 08:00',
    '浇花 1月13日 18:00',
  ]);
  services.get(appSettingsKey).change({ upcomingWidgetDays: 1 });
  // The small size leaves out 晨会, which ended at 10:30, until the setting below brings it back as
  // the fourth item.
  expect(texts(contentOf('upcoming', 'small').items)).toEqual(['年假 全天', '浇花 18:00', '夜班 22:00']);
  services.get(appSettingsKey).change({ widgetHideEndedItems: false });
  expect(contentOf('upcoming', 'small').items).toHaveLength(4);
  // Tomorrow is in the summary although the widget range was set to one day above, so the summary
  // follows a range of its own.
  expect(contentOf('info', 'medium')).toMatchObject({ summary: '今天：年假、晨会、浇花、夜班  明天：早退' });
});

test('days have what goes on on them, today also what is overdue or matters', async () => {
  await fillCalendar();
  const ofToday = ['年假 全天', '晨会 09:00', '浇花 18:00', '夜班 22:00', '报税', '过期 前天'];
  expect(texts(contentOf('monthAgenda').agenda.filter(({ title }) => title !== '做完了'))).toEqual(ofToday);
  // Index 1 is tomorrow, where the night shift shows the time it runs until instead of its start.
  expect(texts(contentOf('week').days[1])).toEqual(['年假 全天', '夜班 至06:00', '早退 23:50']);

  const { allDay, timed, startMinute, endMinute } = contentOf('threeDay');
  expect(allDay.map(({ title, firstDay, lastDay }) => [title, firstDay, lastDay])).toEqual([
    ['年假', today.epochDay - 1, today.epochDay + 1],
    ['☐ 报税', today.epochDay, today.epochDay],
    ['☐ 过期', today.epochDay, today.epochDay],
  ]);
  // The night shift is split at midnight into 1320 to 1440 and 0 to 360. 早退 starts at minute 1430
  // and has no length, yet it gets a block of 20 minutes, moved up to 1420 so that it fits in the
  // day.
  expect(timed.filter(({ title }) => '夜班早退'.includes(title))).toMatchObject([
    { day: today.epochDay, start: 22 * 60, end: 24 * 60 },
    { day: today.epochDay + 1, start: 0, end: 6 * 60 },
    { day: today.epochDay + 1, start: 24 * 60 - 20, end: 24 * 60 },
  ]);
  expect([startMinute, endMinute]).toEqual([0, 24 * 60]);

  // The month keeps a night shift on the day it starts, though it ends at 06:00 on the next.
  const night = contentOf('monthSchedule').spans.find(({ title }) => title === '夜班');
  expect(night).toMatchObject({ firstDay: today.epochDay, lastDay: today.epochDay });
});

test('todos stand in their quadrants, each with its next day', async () => {
  await fillCalendar();
  expect(contentOf('todo').quadrants.map(({ title, todos }) => [title, ...texts(todos)])).toEqual([
    ['重要且紧急', '浇花 今天 18:00', '报税'],
    ['重要不紧急'],
    ['不重要但紧急', '过期 前天'],
    ['不重要不紧急', '某天'],
  ]);
});

test('what is locked is not for whoever sees the desktop', async () => {
  await services
    .get(noteManagerKey)
    .createNote(new Note({ title: '密码', content: '<p>1234</p>', isLock: true, ...recordTimeOf(today) }));
  const trackers = services.get(recordManagerKey);
  await trackers.createRecord(new TrackerRecord({ name: '体重', value: '61', ...recordTimeOf(today) }));
  // The lock is set on the category after the record was made, so it has to cover records that
  // exist already.
  await trackers.changeCategory('体重', item => item.copyWith({ isLock: true }));
  // A locked note leaves a neutral line behind, whereas a locked tracker leaves none.
  expect(texts(contentOf('monthAgenda').agenda)).toEqual(['已加密便签 全天']);
  const kinds: readonly WidgetKind[] = [
    'upcoming',
    'threeDay',
    'week',
    'monthAgenda',
    'monthSchedule',
    'info',
  ];
  // Searching the whole content as text also covers keys and targets. The digits would match
  // inside longer numbers too, such as the day numbers in targets, so moving today can make this
  // fail.
  expect(JSON.stringify(kinds.map(kind => contentOf(kind, 'extraLarge')))).not.toMatch(/密码|1234|体重|61/);
});

test('special days count calendar days, and the nearest countdown is one to come', async () => {
  const add = async (kind: SpecialDayKind, name: string, { year, month, day }: DateTime, more = {}) => {
    const date = { year, month, day, isLunar: false, isLeapMonth: false };
    const event = newSpecialDay(kind, { name, date, ...more }, today);
    // The star goes to the countdown that is over, to show that it leads the list even so.
    if (event) await services.get(eventManagerKey).addEvent(event.copyWith({ star: name === '考试' }));
  };
  await add('countdown', '考试', day(-3));
  await add('countdown', '旅行', day(12));
  await add('birthday', '妈妈', day(0).with({ year: 1970 }));
  await add('anniversary', '结婚', day(1).with({ year: 2020 }));
  const milestones = new AnniversaryMilestones({ enabled: true, nodes: [milestoneDays(100, '')] });
  await add('anniversary', '初见', day(-95), { milestones });
  const lines = (days: readonly WidgetSpecialDay[]) =>
    days.map(({ title, days, date, tag }) => `${title} ${days} ${date} ${tag}`);
  // The year is shown for countdowns, but not for the birthdays and anniversaries below.
  expect(lines(contentOf('countdown').days)).toEqual([
    '考试 -3 2027年1月3日 倒数日',
    '旅行 12 2027年1月18日 倒数日',
  ]);
  expect(lines(contentOf('countdown', 'small').days)).toEqual(['旅行 12 2027年1月18日 倒数日']);
  expect(lines(contentOf('birthday').days)).toEqual(['妈妈 0 1月6日 57岁']);
  // The second start is 3 October 2026, 95 days back. Its hundredth day is thus 5 days ahead, on
  // 11 January, and the milestone takes the place of the years.
  expect(lines(contentOf('remember').days)).toEqual(['结婚 1 1月7日 7周年', '初见 5 1月11日 100天']);
  expect(lines(contentOf('holiday').days).slice(0, 2)).toEqual([
    '腊八节 9 1月15日 节日',
    '大寒 14 1月20日 节气',
  ]);
  const { countdown, lists } = contentOf('info', 'extraLarge');
  // The headline passes over the starred countdown of three days ago, while the list below keeps
  // it.
  expect(countdown).toBe('旅行·12天');
  expect(texts(lists.countdowns)).toEqual(['考试 3天前', '旅行 12天']);
  expect(texts(lists.birthdays)).toEqual(['妈妈 今天']);

  // 春节 of 2028 is over, and that of 2029 is more than a year away.
  device.clock.instant = day(386).instant;
  // Day 386 is 27 January 2028. It is 366 days to the same date in 2029, as 2028 is a leap year,
  // and 17 more to 13 February, which gives 383.
  expect(lines(contentOf('holiday').days)).toContain('春节 383 2月13日 节日');
});

test('the timetable leaves out what is over today', async () => {
  expect(contentOf('course').timetable).toBeNull();
  const courses = services.get(courseManagerKey);
  await courses.saveTimetable(
    new Timetable({ uuid: 'spring', name: '春季', timezone: '', termStart: day(-2), weekStart: 1 }),
  );
  // Both meetings are on Wednesday and end with period 6. The mask has one digit for each week, so
  // they take place in the first two weeks of the term.
  const meetings = [1, 5].map(
    startPeriod =>
      new CourseMeeting({ uuid: `${startPeriod}`, weekday: 3, startPeriod, endPeriod: 6, weekMask: '11' }),
  );
  await courses.saveCourse(new Course({ uuid: 'maths', timetableUuid: 'spring', name: '数学', meetings }));
  const week = contentOf('course').timetable;
  expect(week).toMatchObject({ firstWeekStart: today.epochDay - 2, weekCount: 20, hasWeekNumbers: true });
  // Period 1 is row 0 and period 5 is row 4. The days are 0 and 7, with nothing after the second
  // week.
  expect(
    week?.lessons.map(({ time, day, firstPeriod }) => [time, day - today.epochDay, firstPeriod]),
  ).toEqual([
    ['08:00–15:35', 0, 0],
    ['14:00–15:35', 0, 4],
    ['08:00–15:35', 7, 0],
    ['14:00–15:35', 7, 4],
  ]);
  // It is now 16:00, past the end at 15:35. The two lessons of today go, and the two of next week
  // stay.
  device.clock.advance(4 * 3_600_000);
  expect(contentOf('course', 'medium').timetable?.lessons).toHaveLength(2);

  const periods = [new PeriodTime({ index: 1, start: '08:30', end: '09:10' })];
  const other = new Timetable({ uuid: 'sister', name: '妹妹', timezone: '', termStart: day(-9), periods });
  // This term began a week before the other, so the second digit of its mask stands for the
  // current week and puts the lesson on today.
  const meeting = new CourseMeeting({
    uuid: 'hers',
    weekday: 3,
    startPeriod: 1,
    endPeriod: 1,
    weekMask: '01',
  });
  await courses.saveTogether([
    other,
    new Course({ uuid: 'hers', timetableUuid: 'sister', name: '数学', meetings: [meeting] }),
  ]);
  const both = contentOf('course').timetable;
  expect(both?.hasWeekNumbers).toBe(false);
  const ofToday = both?.lessons.slice(0, 3);
  // With two terms, titles gain the name of the school. The start at 08:30 adds a row after 08:00,
  // which moves period 5 from row 4 to row 5.
  expect(ofToday?.map(({ title, firstPeriod, lastPeriod }) => [title, firstPeriod, lastPeriod])).toEqual([
    ['数学·春季', 0, 6],
    ['数学·妹妹', 1, 2],
    ['数学·春季', 5, 6],
  ]);

  // A lesson that is over keeps its row when its periods get new times.
  device.clock.advance(86_400_000);
  const later = periods.map(period => period.copyWith({ start: '08:40' }));
  await courses.saveTimetable(other.copyWith({ periods: later }));
  const hers = contentOf('course').timetable?.lessons.find(({ title }) => title === '数学·妹妹');
  // The time shown is the one the lesson had, but its row is found through the new start of 08:40.
  // The old 08:30 is no longer among the rows, so looking for that would give -1.
  expect(hers).toMatchObject({ time: '08:30–09:10', firstPeriod: 1, lastPeriod: 2 });
});
