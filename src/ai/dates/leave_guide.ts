import type { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import type { LeavePlan, LeavePlanData } from './leave_plan_data.ts';

/** Writes a date like 5月1日(周六). */
export function formatLeaveDate(date: DateTime): string {
  return `${monthDayText(date)}(${weekdayLabel(date.weekday, '周')})`;
}

/** Writes a range like 5月1日(周六) ~ 5月5日(周三). */
export function formatLeaveRange(start: DateTime, end: DateTime): string {
  return start.isSameDay(end)
    ? formatLeaveDate(start)
    : `${formatLeaveDate(start)} ~ ${formatLeaveDate(end)}`;
}

export function formatLeaveDates(dates: readonly DateTime[]): string {
  return dates.map(formatLeaveDate).join('、');
}

/** Writes in Markdown what `LeavePlanCard` shows. */
export function formatLeaveGuide(data: LeavePlanData): string {
  const { holidayName, holidayStart, holidayEnd, holidayDays, plans, makeupWorkdays } = data;
  return [
    `## 🎉 ${holidayName} 拼假攻略\n`,
    `📅 **官方假期**：${formatLeaveRange(holidayStart, holidayEnd)}，共 **${holidayDays} 天**\n`,
    ...(plans.length > 0
      ? ['**拼假方案**（日历中的蓝色为假期，橙色为请假）\n', '---\n', ...plans.map(planText)]
      : ['> 本次节假日前后已无可拼接的免费连休日，无需特别规划请假。\n']),
    ...(makeupWorkdays.length > 0
      ? [
          '---\n',
          '⚠️ **调休上班提醒**',
          ...makeupWorkdays.map(day => `- ${formatLeaveDate(day)} 需正常上班`),
          '',
        ]
      : []),
  ].join('\n');
}

const numerals = ['一', '二', '三', '四', '五', '六', '七', '八', '九', '十'];

function planText(plan: LeavePlan, index: number): string {
  const { leaveDays, totalDays, extraFreeDays, start, end, leaveDates } = plan;
  return [
    `### 方案${numerals[index] ?? index + 1}：请假 ${leaveDays} 天`,
    `请 ${formatLeaveDates(leaveDates)}`,
    `连休 **${totalDays} 天**（${formatLeaveRange(start, end)}），多出 **${extraFreeDays} 天**免费假\n`,
  ].join('\n');
}
