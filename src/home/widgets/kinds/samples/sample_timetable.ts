/*
 * Builds a sample timetable around today. The two smaller sizes get four lessons of today, the
 * larger ones a week from Monday to Friday that is read from weekPlan. Both ways end in
 * sampleLesson, which makes the key from day and period, so no two lessons may share both.
 */
import { DateTime } from '../../../../base/time/date_time.ts';
import { firstDayOfWeek } from '../../../../calendar_core/days/weeks.ts';
import type { WidgetLesson, WidgetSize, WidgetTimetable } from '../widget_content.ts';
import { blue, green, orange, purple, sampleItem } from './sample_items.ts';

const lessons = [
  ['高等数学', '08:00–09:35', '教学楼 A201', blue],
  ['大学英语', '10:00–11:35', '综合楼 B106', purple],
  ['计算机基础', '14:00–15:35', '实验楼 302', green],
  ['数据结构', '16:00–17:35', '教学楼 C205', orange],
  ['线性代数', '08:50–09:35', '教学楼 A305', blue],
  ['程序设计', '10:35–12:10', '机房 B208', green],
  ['大学体育', '14:10–15:45', '体育馆', orange],
  ['计算机网络', '16:40–18:15', '实验楼 306', purple],
] as const;

const periods = [
  ...['08:00', '08:50', '09:40', '10:35', '11:30', '12:20'],
  ...['13:20', '14:10', '15:00', '15:50', '16:40', '17:30'],
];

/** Lessons from Monday to Friday, by their numbers. Each row fills two periods. */
const weekPlan = ['01234', '56701', '13425', '62574', '01367', '47503'];

const weeksBefore = 3;

/** The lessons of today, or of a week in as many periods as there is room for. */
export function sampleTimetable(today: number, size: WidgetSize): WidgetTimetable {
  const monday = firstDayOfWeek(DateTime.ofEpochDay(today), 1).epochDay;
  // The term began three weeks before this Monday, so today lies in its fourth week.
  const term = { firstWeekStart: monday - 7 * weeksBefore, weekCount: 18, hasWeekNumbers: true };
  if (size === 'small' || size === 'medium') {
    const ofToday = [0, 1, 2, 3].map(index => sampleLesson(index, today, index));
    return { ...term, periods, lessons: ofToday };
  }
  // The largest size keeps all twelve periods, while large keeps 0, 3, 6 and 9 and so has four
  // rows.
  const shown = periods
    .map((_, period) => period)
    .filter(period => size === 'extraLarge' || period % 3 === 0);
  return {
    ...{ ...term, periods: shown.map(period => periods[period] ?? '') },
    lessons: shown.flatMap((period, row) =>
      [...(weekPlan[Math.floor(period / 2)] ?? '')].map((index, weekday) =>
        sampleLesson(Number(index), monday + weekday, row),
      ),
    ),
  };
}

function sampleLesson(index: number, day: number, period: number): WidgetLesson {
  const [title, time, place, color] = lessons[index] ?? lessons[0];
  return {
    ...{ ...sampleItem(`${day}.${period}`, title, time, color), place, day },
    ...{ firstPeriod: period, lastPeriod: period },
  };
}
