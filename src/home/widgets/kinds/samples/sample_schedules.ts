/*
 * Builds sample schedules for three days, a week, one day's agenda and a month. Small tables hold
 * days and times relative to today, to 8:00 or to the month, and the functions turn them into
 * items with epoch days and minutes, so the samples move along with the day they are given. Only
 * the agenda is a fixed list, as its items carry no day.
 */
import { DateTime } from '../../../../base/time/date_time.ts';
import { clockText } from '../../../../calendar_core/days/date_texts.ts';
import { monthGeometry } from '../../../../month_grid/month_geometry.ts';
import type { WidgetItem, WidgetSpan, WidgetTimedItem } from '../widget_content.ts';
import { blue, green, orange, purple, sampleEvent, sampleItem } from './sample_items.ts';

const morning = 8 * 60;

/**
 * The place in this list is the day: the first is today, the third the day after tomorrow.
 */
const allDayItems = [
  ['☐ 整理计划', orange],
  ['团队外出', purple],
  ['版本上线', green],
] as const;

/** Items with their day, the start after 8:00 and the duration, both in minutes. */
const timedItems = [
  [0, 90, 90, '设计评审', blue],
  [0, 180, 60, '项目讨论', green],
  [0, 300, 90, '客户沟通', purple],
  [1, 0, 55, '晨间阅读', orange],
  [1, 120, 90, '团队例会', blue],
  [1, 240, 55, '午后复盘', green],
  [1, 300, 90, '方案讨论', purple],
  [2, 0, 90, '晨间课程', orange],
  [2, 120, 55, '邮件处理', blue],
  [2, 180, 90, '产品评审', green],
  [2, 300, 90, '版本发布', purple],
] as const;

export function sampleThreeDays(today: number) {
  const allDay = allDayItems.map(([title, color], place): WidgetSpan => {
    const day = today + place;
    return { ...sampleItem(title, title, '全天', color), firstDay: day, lastDay: day };
  });
  const timed = timedItems.map(([day, after, minutes, title, color]): WidgetTimedItem => {
    // The first entry starts at 480 + 90 = 570, which is hour 9 and minute 30, and ends at 570 +
    // 90 = 660.
    const start = morning + after;
    const time = clockText({ hour: Math.floor(start / 60), minute: start % 60 });
    return {
      ...{ ...sampleItem(title, title, time, color), day: today + day },
      ...{ start, end: start + minutes },
    };
  });
  // The hours shown run from 480 to 900. The latest items end at 480 + 300 + 90 = 870, so they
  // fit; a later one in the table needs a longer range here, as timed items have to lie between
  // the two.
  return { allDay, timed, startMinute: morning, endMinute: morning + 7 * 60 };
}

const weekTimes = ['08:30', '09:30', '10:45', '12:00', '14:00', '15:30', '17:30', '20:00'];
/** How many items last all day, by column. The others have none. */
const allDayCounts: Readonly<Record<number, number>> = { 4: 3, 6: 2 };

export function sampleWeek(): readonly (readonly WidgetItem[])[] {
  return Array.from({ length: 7 }, (_, column) => {
    const allDayCount = allDayCounts[column] ?? 0;
    return weekTimes.map((_, place) => {
      const isAllDay = place < allDayCount;
      // Places that last all day alternate between events 2 and 6, whose own time is 全天. The
      // others start two events further on in each column: place 1 of column 3 takes event 1 + 6 =
      // 7.
      const { title, color } = sampleEvent(isAllDay ? (place % 2 === 0 ? 2 : 6) : place + 2 * column);
      // The times begin anew after the items that last all day: in column 4, which has three of
      // them, place 3 reads weekTimes[0], 08:30.
      return sampleItem(place, title, isAllDay ? '全天' : (weekTimes[place - allDayCount] ?? ''), color);
    });
  });
}

export const sampleAgenda: readonly WidgetItem[] = [
  sampleItem(0, '整理本周计划', '全天', blue),
  sampleItem(1, '设计评审', '09:30', blue),
  sampleItem(2, '客户沟通', '10:00', green),
  sampleItem(3, '项目讨论', '14:00', purple),
  sampleItem(4, '版本发布', '15:00', orange),
  sampleItem(5, '健身训练', '17:30', green),
  sampleItem(6, '阅读计划', '19:00', blue),
];

/** Items with their first and last day of the month. */
const longItems = [
  [3, 5, '产品设计周', blue],
  [9, 11, '团队出差', green],
  [15, 18, '版本冲刺', orange],
  [22, 24, '客户项目', purple],
  [27, 29, '假期旅行', blue],
] as const;

export function sampleMonth(today: number): readonly WidgetSpan[] {
  const { year, month } = DateTime.ofEpochDay(today);
  const long = longItems.map(([first, last, title, color]): WidgetSpan => {
    // Only the first day is looked up in the month; the last is counted on from it. In a February
    // of 28 days, 27 to 29 therefore ends on 1 March.
    const firstDay = DateTime.wall(year, month, first).epochDay;
    return { ...sampleItem(title, title, '全天', color), firstDay, lastDay: firstDay + last - first };
  });
  // Days of the neighbouring months have items too, whichever weekday begins the weeks.
  const { firstDay } = monthGeometry(DateTime.ofEpochDay(today), 1);
  // Eight weeks from a week before the grid cover a grid of up to six weeks, even if its weeks
  // begin up to six days earlier or later.
  const short = Array.from({ length: 7 * 8 }, (_, place) => {
    const day = firstDay.epochDay - 7 + place;
    const number = DateTime.ofEpochDay(day).day;
    // Days whose number can be divided by 3 have three items, the others two. Steps of 3 keep the
    // events of a day different: day 6 asks for 6, 9 and 12, which are events 6, 0 and 3.
    return Array.from({ length: number % 3 === 0 ? 3 : 2 }, (_, at): WidgetSpan => {
      const { title, time, color } = sampleEvent(number + 3 * at);
      return { ...sampleItem(`${day}.${at}`, title, time, color), firstDay: day, lastDay: day };
    });
  });
  return [...long, ...short.flat()];
}
