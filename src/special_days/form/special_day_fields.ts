import type { Duration } from '../../base/time/duration.ts';
import { microsPerMillisecond } from '../../base/time/duration.ts';
import { type PickedDate, toPickedDate } from '../../calendar_core/lunar/picked_date.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { type EventReminder, ReminderTrigger } from '../../events/model/event_reminder.ts';
import { AnniversaryMilestones } from '../../events/special_days/anniversary_milestones.ts';
import { pickedDateOf } from '../../events/special_days/special_dates.ts';
import { shownCoverKey } from '../covers/cover_presets.ts';
import { type CountdownRepeat, countdownRepeatOf } from './countdown_repeat.ts';

/** What the user says of a birthday, an anniversary or a countdown. */
export interface SpecialDayFields {
  readonly name: string;
  /** The date. Its year is 0 where the year of birth is unknown. */
  readonly date: PickedDate | null;
  /** The reminders, counted from the midnight of the day. */
  readonly reminders: readonly EventReminder[];
  readonly coverKey: string;
  /** The milestones of an anniversary. */
  readonly milestones: AnniversaryMilestones;
  /** The repeat of a countdown. */
  readonly repeat: CountdownRepeat;
}

export function specialDayFieldsOf(event: CalendarEvent, currentYear: number): SpecialDayFields {
  const { title, specialData, reminders, recurrence } = event;
  const date = dateOf(event, currentYear);
  return {
    name: title,
    date,
    reminders: shiftReminders(reminders ?? [], timeOfBirth(event)),
    coverKey: shownCoverKey(specialData?.type ?? 'none', specialData?.coverPresetKey ?? null),
    milestones: AnniversaryMilestones.fromItem(event),
    repeat: countdownRepeatOf(recurrence, date),
  };
}

function dateOf({ specialData: data, start }: CalendarEvent, currentYear: number): PickedDate | null {
  if (!data || !start) return null;
  // Moving a countdown to another day changes only its start, so the date is read from there.
  if (data.type === 'countdown') return toPickedDate(start, data.isLunar);
  const date = pickedDateOf(data, start);
  const isKnown = data.type !== 'birthday' || data.hasKnownOriginYear(currentYear);
  return isKnown ? date : { ...date, year: 0 };
}

/** The time of day at which a birthday is stored, if it has an hour of birth. Its reminders then count from there. */
export function timeOfBirth({ start, specialData }: CalendarEvent): Duration {
  if (!start || specialData?.type !== 'birthday') return 0;
  return start.timeOfDay * microsPerMillisecond + start.microsecond;
}

/** The same reminders, counted from a moment that is so much earlier. A negative shift leads back. */
export function shiftReminders(
  reminders: readonly EventReminder[],
  shift: Duration,
): readonly EventReminder[] {
  if (shift === 0) return reminders;
  return reminders.map(reminder => {
    const { type, offset } = reminder.trigger;
    if (type !== 'beforeStart' && type !== 'afterStart') return reminder;
    const moment = shift + (type === 'beforeStart' ? -offset : offset);
    const trigger = ReminderTrigger.relative(moment < 0 ? 'beforeStart' : 'afterStart', Math.abs(moment));
    return reminder.copyWith({ trigger });
  });
}
