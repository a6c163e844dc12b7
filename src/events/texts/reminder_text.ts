/*
 * Turns a reminder trigger into a short phrase. Fixed times are written as dates; relative ones
 * are first reduced to a type and an amount without sign, and then become either a time of day,
 * for all-day items, or an amount in days, hours or minutes.
 */
import { ClockTime } from '../../base/time/clock_time.ts';
import { microsPerMinute, microsPerSecond } from '../../base/time/duration.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import type { ReminderTrigger } from '../model/event_reminder.ts';

/** 15分钟前, 当天上午9点, 3月5日 08:30 提醒. */
export function describeReminder(trigger: ReminderTrigger, allDay: boolean): string {
  if (trigger.type === 'absoluteTime') {
    const time = trigger.absoluteTime?.toDeviceTime();
    return time ? `${monthDayText(time)} ${new ClockTime(time.hour, time.minute)} 提醒` : '';
  }
  // Some calendars write "15 minutes before" as "minus 15 minutes after".
  const type = trigger.offset < 0 ? 'beforeStart' : trigger.type;
  const offset = Math.abs(trigger.offset);
  const minutes = Math.floor(offset / microsPerMinute);
  const hours = minutes / 60;

  // All-day items count from midnight: 36 hours before gives 2 days and 48 - 36 = 12, so
  // 提前2天中午12点. Zero before the start has no days and falls through to 准点提醒.
  if (allDay && Number.isInteger(hours)) {
    if (type === 'afterStart' && hours < 24) return `当天${timeOfDayText(hours)}`;
    const days = Math.ceil(hours / 24);
    if (type === 'beforeStart' && days > 0) return `提前${days}天${timeOfDayText(days * 24 - hours)}`;
  }
  if (offset < microsPerSecond) return '准点提醒';

  const amount = offsetAmountText(minutes);
  if (type === 'afterStart') return `开始后${amount}提醒`;
  if (type === 'beforeEnd') return `结束前${amount}提醒`;
  // 12 hours give 12小时前, but 15 hours 提前15小时.
  return amount.endsWith('小时') && hours > 12 ? `提前${amount}` : `${amount}前`;
}

/** 凌晨12点, 上午9点, 中午12点, 晚上8点. */
function timeOfDayText(hour: number): string {
  // Hours 0 and 12 both leave a rest of 0 and are written as 12.
  return `${dayPeriodWord(hour)}${hour % 12 || 12}点`;
}

function dayPeriodWord(hour: number): string {
  if (hour < 6) return '凌晨';
  if (hour < 12) return '上午';
  if (hour === 12) return '中午';
  return hour < 18 ? '下午' : '晚上';
}

/** The time in the largest unit that leaves no rest. */
function offsetAmountText(minutes: number): string {
  // 2880 minutes give 2天, 2160 give 36小时, and 90 stay 90分钟.
  if (minutes >= 1440 && minutes % 1440 === 0) return `${minutes / 1440}天`;
  return minutes >= 60 && minutes % 60 === 0 ? `${minutes / 60}小时` : `${minutes}分钟`;
}
