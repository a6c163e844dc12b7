import { endTimezoneOf, type RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import type { CalendarItem } from '../model/calendar_item.ts';
import { byDeviceClock, isInUtc } from './utc_dates.ts';

/** Whether an edit touches anything that says when an item takes place. Forms know no seconds. */
export function isRescheduled(before: RepeatingItem, after: RepeatingItem): boolean {
  return scheduleText(before) !== scheduleText(after);
}

/** Whether an edit of a repeating todo concerns its dates, so that the user must say which ones are meant. */
export function todoSeriesFieldsChanged(before: CalendarItem, after: CalendarItem): boolean {
  return isRescheduled(before, after) || reminderText(before) !== reminderText(after);
}

/** Whether a series is to repeat in another way. Dates of the other calendar have their rule written anew by themselves. */
export function hasNewRepeat(before: RepeatingItem, after: RepeatingItem): boolean {
  // What stays in UTC keeps the rule that is stored.
  const [rule, old] = [after, before].map(item => (isInUtc(after) ? item : byDeviceClock(item)).recurrence);
  const isSameCalendar = Boolean(before.specialData?.isLunar) === Boolean(after.specialData?.isLunar);
  return rule !== null && old !== null && isSameCalendar && JSON.stringify(rule) !== JSON.stringify(old);
}

function scheduleText(item: RepeatingItem): string {
  const { start, end, allDay, startTimezone, recurrence, specialData } = item;
  const times = [start, end].map(time => time?.toIso().slice(0, 'yyyy-MM-ddTHH:mm'.length));
  return JSON.stringify([
    times,
    allDay,
    startTimezone || null,
    endTimezoneOf(item) || null,
    recurrence,
    specialData,
  ]);
}

/** The reminders as one text, whatever their order. */
function reminderText({ reminders }: CalendarItem): string {
  const texts = (reminders ?? []).map(reminder => JSON.stringify(reminder.toJson()));
  return [...new Set(texts)].sort().join();
}
