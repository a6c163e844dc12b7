import type { DateTime } from '../../base/time/date_time.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { type Duration, microsPerHour } from '../../base/time/duration.ts';
import type { CalendarItem } from '../../events/model/calendar_item.ts';
import type { ReminderTrigger } from '../../events/model/event_reminder.ts';

const microsPerDay = 24 * microsPerHour;

/** When a reminder of the item, or of its occurrence with this start and end, rings. */
export function itemReminderFireTime(
  item: CalendarItem,
  { type, offset, absoluteTime }: ReminderTrigger,
  start: DateTime | null,
  end: DateTime | null,
): DateTime | null {
  if (type === 'absoluteTime') return absoluteTime;
  const from = type === 'beforeEnd' ? item.deviceEnd(end) : item.deviceStart(start);
  if (!from) return null;
  const distance = type === 'afterStart' ? offset : -offset;
  // 当天上午9点 means what the clock shows, ten minutes before means ten minutes, also in the night when clocks change.
  const moves = item.allDay || from.kind === 'zoned' ? from : from.toZone(deviceTimeZone());
  return movedBy(moves, distance);
}

/** A day before a meeting at ten is at ten, whatever the clocks did in between. */
function movedBy(time: DateTime, distance: Duration): DateTime {
  const days = Math.trunc(distance / microsPerDay);
  const day = days === 0 ? time : time.addDays(days);
  return day.add(distance - days * microsPerDay);
}
