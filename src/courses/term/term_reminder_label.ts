import { noReminders, remindersOfCourses, type Timetable } from '../data/timetable.ts';

/** When the lessons of a term remind: "按课程设置", "不提醒", "统一：准时提醒", "统一：提前 10 分钟". */
export function termReminderLabel({
  reminderMinutesBefore,
}: Pick<Timetable, 'reminderMinutesBefore'>): string {
  if (reminderMinutesBefore === remindersOfCourses) return '按课程设置';
  if (reminderMinutesBefore === noReminders) return '不提醒';
  return reminderMinutesBefore === 0 ? '统一：准时提醒' : `统一：提前 ${reminderMinutesBefore} 分钟`;
}
