import type { DateTime } from '../../base/time/date_time.ts';
import { occurrenceEnd } from '../../calendar_core/recurrence/occurrence_times.ts';
import { endTimezoneOf, pickEndTimezoneDefinition } from '../../calendar_core/recurrence/repeating_item.ts';
import { wallTimeInZone } from '../../calendar_core/time/zone_conversion.ts';
import { type EventReminder, ReminderTrigger } from '../model/event_reminder.ts';
import { shiftRuleForMovedStart } from './repeat_alignment.ts';
import type { SeriesItem } from './series_item.ts';

/** What the device's clock shows at the item's new place. */
interface NewTimes {
  readonly start: DateTime;
  /** Without one the item lasts as long as before. */
  readonly end?: DateTime | undefined;
  readonly allDay?: boolean | undefined;
}

/** The item at another time, with its rule and its lunar date. It keeps its own zones. */
export function moveItem<Item extends SeriesItem<Item>>(item: Item, times: NewTimes): Item {
  const { allDay = item.allDay } = times;
  const start = allDay
    ? startOnDay(item, times.start)
    : wallTimeInZone(times.start, item.startTimezone, item.startTimezoneDefinition);
  const end = times.end
    ? wallTimeInZone(times.end, endTimezoneOf(item), pickEndTimezoneDefinition(item))
    : occurrenceEnd(item, start);
  const { recurrence: rule, specialData, reminders } = item;
  return item.copyWith({
    allDay,
    start,
    end: allDay && times.end ? times.end.date : end,
    recurrence: item.start && rule ? shiftRuleForMovedStart(rule, item.start, start, specialData) : undefined,
    specialData: specialData?.forOccurrence(start, end),
    reminders: reminders && item.start ? movedReminders(reminders, start.daysSince(item.start)) : undefined,
  });
}

/** Reminders at a time of their own go along: the evening before stays the evening before. */
function movedReminders(reminders: readonly EventReminder[], days: number): readonly EventReminder[] {
  if (days === 0 || !reminders.some(({ trigger }) => trigger.absoluteTime)) return reminders;
  return reminders.map(reminder => {
    const { absoluteTime } = reminder.trigger;
    return absoluteTime
      ? reminder.copyWith({ trigger: ReminderTrigger.at(absoluteTime.addDays(days)) })
      : reminder;
  });
}

/** A birthday keeps the hour of birth. */
function startOnDay({ start, allDay }: SeriesItem<unknown>, day: DateTime): DateTime {
  return start && allDay ? start.addDays(day.daysSince(start)) : day.date;
}
