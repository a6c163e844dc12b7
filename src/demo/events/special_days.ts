/*
 * Makes the birthdays, anniversaries and countdowns of the demo. Birthdays and anniversaries start
 * as short entries with the year in which it all began, and yearlyEvent turns them into all-day
 * events that repeat each year. Some have fixed dates; others take month and day from the clock,
 * so that a few fall in this week or the next. Countdowns are placed from today on or in the
 * current month and get their shared fields from countdown.
 */
import { Month } from '../../app_state/enumerations.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { CalendarEvent, type EventFields } from '../../events/model/calendar_event.ts';
import { demoReminderDaysBefore } from '../demo_reminders.ts';
import type { DemoSeedClock } from '../demo_seed_clock.ts';

/** A special day with the date on which it all began. */
interface YearlyDay {
  readonly title: string;
  /**
   * The year of origin, not the current one. For a lunar day it is the lunar year.
   */
  readonly year: number;
  readonly month: number;
  readonly day: number;
  /**
   * When set, month and day are numbers of the lunar calendar. When left out, the date is solar.
   */
  readonly isLunar?: boolean;
}

export function demoBirthdays(clock: DemoSeedClock): readonly CalendarEvent[] {
  // The last three follow the clock. Made on Wednesday 2025-06-18, the first of them is on Friday
  // of that week and so becomes 20 June 1998.
  const days: readonly YearlyDay[] = [
    { title: '爸爸', year: 1965, month: 9, day: 12 },
    { title: '小满', year: 2016, month: 4, day: 21 },
    { title: '妈妈', year: 1968, month: 8, day: 15, isLunar: true },
    { title: '林书怡', year: 1991, month: 2, day: 19, isLunar: true },
    { title: '岳父', year: 1963, month: 12, day: 4 },
    { title: '岳母', year: 1966, month: 5, day: 26, isLunar: true },
    { title: '产品负责人 Kevin', year: 1988, month: 6, day: 9 },
    { title: '大学同学 阿哲', year: 1990, month: 11, day: 2 },
    { title: '表妹 圆圆', year: 1998, ...dateOf(clock.dayInWeek(0, 5)) },
    { title: '同事 Vivian', year: 1992, ...dateOf(clock.dayInWeek(1, 1)) },
    { title: '邻居家的豆豆', year: 2019, ...dateOf(clock.dayInWeek(1, 6)) },
  ];
  const reminders = [demoReminderDaysBefore(1, 9)];
  return days.map(day => yearlyEvent('birthday', day, reminders));
}

export function demoAnniversaries(clock: DemoSeedClock): readonly CalendarEvent[] {
  // As with the birthdays, the last three move with the clock: one on this Sunday, two in the next
  // week.
  const days: readonly YearlyDay[] = [
    { title: '结婚', year: 2014, month: 10, day: 18 },
    { title: '入职', year: 2019, month: 7, day: 8 },
    { title: '搬家', year: 2020, month: 11, day: 6, isLunar: true },
    { title: '领证', year: 2014, month: 6, day: 21 },
    { title: '创业项目启动', year: 2021, month: 3, day: 15 },
    { title: '第一次全家旅行', year: 2018, month: 9, day: 3, isLunar: true },
    { title: '新家入住', year: 2020, ...dateOf(clock.dayInWeek(0, 7)) },
    { title: '第一次带孩子去海边', year: 2021, ...dateOf(clock.dayInWeek(1, 4)) },
    { title: '创业项目签下首单', year: 2022, ...dateOf(clock.dayInWeek(1, 7)) },
  ];
  const reminders = [demoReminderDaysBefore(3, 9)];
  return days.map(day => yearlyEvent('anniversary', day, reminders));
}

export function demoCountdowns(clock: DemoSeedClock): readonly CalendarEvent[] {
  // Most are a fixed number of days from today. The quarterly one is on the 28th, a day that every
  // month has, so dayOfMonthAhead never has to shorten it; it repeats every three months until the
  // 28th a year later.
  return [
    countdown({
      title: '雅思考试',
      start: clock.daysFromToday(72),
      reminders: [demoReminderDaysBefore(7, 9), demoReminderDaysBefore(1, 9)],
    }),
    countdown({
      title: '日本旅行出发',
      start: clock.daysFromToday(128),
      reminders: [demoReminderDaysBefore(3, 10)],
    }),
    countdown({
      title: '季度 OKR 提交截止',
      start: clock.dayOfMonthAhead(0, 28),
      recurrence: new RecurrenceRule({
        frequency: 'monthly',
        interval: 3,
        monthlyType: { type: 'MonthlyDay', days: [28] },
        until: clock.dayOfMonthAhead(12, 28),
      }),
      reminders: [demoReminderDaysBefore(2, 10)],
    }),
    countdown({
      title: '重点客户联合发布会',
      start: clock.daysFromToday(46),
      reminders: [demoReminderDaysBefore(5, 9), demoReminderDaysBefore(1, 9)],
    }),
    countdown({
      title: '孩子暑期科学营开营',
      start: clock.daysFromToday(108),
      reminders: [demoReminderDaysBefore(7, 9), demoReminderDaysBefore(2, 9)],
    }),
    countdown({
      title: '公司十周年庆典',
      start: clock.daysFromToday(196),
      reminders: [demoReminderDaysBefore(10, 9), demoReminderDaysBefore(3, 9)],
    }),
  ];
}

function dateOf({ month, day }: DateTime): Pick<YearlyDay, 'month' | 'day'> {
  // The year of the clock is dropped, because the entry brings its own year of origin.
  return { month, day };
}

function yearlyEvent(
  type: 'birthday' | 'anniversary',
  { title, year, month, day, isLunar = false }: YearlyDay,
  reminders: EventFields['reminders'],
): CalendarEvent {
  // A lunar date is converted first, as the event needs a solar start.
  const start = isLunar ? LunarDate.fromLunar(year, month, day).solar : DateTime.wall(year, month, day);
  // The recurrence is built from the solar start, also for lunar days; their lunar month and day
  // are kept in the special data. Month.at counts from 0, so September is 9 - 1 = 8.
  return new CalendarEvent({
    title,
    categoryId: `default_category_${type}`,
    start,
    allDay: true,
    recurrence: new RecurrenceRule({
      frequency: 'yearly',
      byMonths: [Month.at(start.month - 1)],
      monthlyType: { type: 'MonthlyDay', days: [start.day] },
    }),
    reminders,
    specialData: new SpecialDateData({
      type,
      originYear: year,
      ...(isLunar && { isLunar, lunarMonth: month, lunarDay: day }),
    }),
  });
}

function countdown(fields: ConstructorParameters<typeof CalendarEvent>[0]): CalendarEvent {
  // The given fields come first, so the category, the whole day and the special data set below win
  // over them. The clock's default of nine o'clock therefore does not make a countdown a timed
  // event.
  return new CalendarEvent({
    ...fields,
    categoryId: 'default_category_countdown',
    allDay: true,
    specialData: new SpecialDateData({ type: 'countdown' }),
  });
}
