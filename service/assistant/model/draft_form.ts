import type { Draft } from '../../../src/ai/rules/items/draft_fields.ts';
import { readSaidDates } from '../../../src/ai/words/said_dates.ts';
import { reminderAt, usualMorning } from '../../../src/ai/words/said_reminders.ts';
import { DateTime } from '../../../src/base/time/date_time.ts';
import type { EventReminder } from '../../../src/events/model/event_reminder.ts';
import { integer, moment, optional, text, type Values } from './answer_forms.ts';

/** An event or todo in everyday units. */
export const draftForm = {
  title: text,
  start: optional(moment),
  end: optional(moment),
  location: optional(text),
  notes: optional(text),
  repeat: optional(text),
  remind_minutes: optional(integer),
  calendar: optional(text),
};

/**
 * A year of 365 days, which is 525600 minutes.
 */
const mostMinutes = 365 * 24 * 60;

/** A reminder that many minutes before an item. 提前一天 of a whole day means the morning, not midnight. */
export function reminderBefore(minutes: number, allDay: boolean): EventReminder {
  // For a whole day, 1440 gives the usual morning of the day before and 0 that of the day itself.
  // 90 is no full day, so it counts back from midnight to 22:30.
  return reminderAt((allDay && minutes % 1440 === 0 ? usualMorning : 0) - minutes);
}

export function draftOf(values: Values<typeof draftForm>): Draft {
  const { title, location, notes, repeat, remind_minutes: minutes } = values;
  // A date without a T has no clock time, which makes the item last the whole day. Without a start
  // it does not count as one.
  const allDay = values.start !== undefined && !values.start.includes('T');
  const start = values.start ? DateTime.parse(values.start) : null;
  const end = values.end ? DateTime.parse(values.end) : null;
  const rule = repeat && start ? readSaidDates(repeat, start.date) : null;
  // A number out of range only loses the reminder; the draft itself is kept.
  const hasReminder = minutes !== undefined && minutes >= 0 && minutes <= mostMinutes;
  // An end before the start is dropped. Without a start the end is compared with itself, which is
  // never earlier, so it stays.
  return {
    title,
    location,
    details: notes,
    start,
    end: end?.isBefore(start ?? end) ? null : end,
    allDay,
    reminders: hasReminder ? [reminderBefore(minutes, allDay)] : undefined,
    recurrence: rule?.recurrence ?? null,
    specialData: rule?.specialData,
  };
}
