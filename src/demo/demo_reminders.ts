/*
 * Builds reminders that go off a given time before an event starts. Both exported functions turn
 * their numbers into one duration for the same relative trigger.
 */
import { durationOf } from '../base/time/duration.ts';
import { EventReminder, ReminderTrigger } from '../events/model/event_reminder.ts';

/** A reminder so many days and hours before the start. */
export function demoReminderDaysBefore(days: number, hours: number): EventReminder {
  // The hours add to the days: 1 day and 9 hours are 33 hours.
  return reminderBefore(durationOf({ hours: days * 24 + hours }));
}

export function demoReminderMinutesBefore(minutes: number): EventReminder {
  return reminderBefore(durationOf({ minutes }));
}

function reminderBefore(offset: number): EventReminder {
  return new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', offset) });
}
