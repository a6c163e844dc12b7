import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import type { EventReminder } from '../../../events/model/event_reminder.ts';
import { readIcsAlarm } from '../read/ics_alarm.ts';
import { writeIcsAlarm } from '../write/alarm_text.ts';
import { IcsBlock } from './ics_block.ts';

/** Takes away the alarms that the user has removed and adds the new ones. False when there is nothing to do. */
export function editAlarms(
  block: IcsBlock,
  before: Pick<CalendarEvent, 'reminders'> | null,
  { reminders, title }: CalendarEvent,
): boolean {
  const known = keysOf(before?.reminders ?? []);
  const wanted = keysOf(reminders ?? []);
  const keyOf = (alarm: IcsBlock) => {
    const reminder = alarm.name === 'VALARM' ? readIcsAlarm(alarm.lines) : null;
    return reminder && keyOfReminder(reminder);
  };
  const isRemoved = (part: IcsBlock) => {
    const key = keyOf(part);
    return key !== null && known.has(key) && !wanted.has(key);
  };
  const there = new Set(block.parts.map(keyOf));
  const added = (reminders ?? []).filter(reminder => {
    const key = keyOfReminder(reminder);
    return !known.has(key) && !there.has(key);
  });
  if (added.length === 0 && !block.parts.some(isRemoved)) return false;
  block.removeParts(isRemoved);
  for (const reminder of added) {
    for (const alarm of IcsBlock.read(writeIcsAlarm(reminder, title)).parts) block.addPart(alarm);
  }
  return true;
}

export function hasSameAlarms(one: CalendarEvent, other: CalendarEvent): boolean {
  const [keys, others] = [one, other].map(({ reminders }) => keysOf(reminders ?? []));
  return JSON.stringify([...(keys ?? [])].sort()) === JSON.stringify([...(others ?? [])].sort());
}

function keysOf(reminders: NonNullable<CalendarEvent['reminders']>): ReadonlySet<string> {
  return new Set(reminders.map(keyOfReminder));
}

/** What tells reminders apart. The text of a notification does not: it must have one in a file, and needs none here. */
function keyOfReminder(reminder: EventReminder): string {
  const isTold = reminder.action !== 'notification';
  return JSON.stringify({ ...reminder.toJson(), ...(!isTold && { description: null }) });
}
