import type { ReminderAction } from '../../../app_state/enumerations.ts';
import { parseInteger } from '../../../base/text/stored_values.ts';
import { icsLinesByName, valueAfterParameters } from '../../../calendar_core/ics/properties.ts';
import {
  parseIcsDuration,
  parseIcsTriggerDateTime,
  unescapeIcsText,
} from '../../../calendar_core/ics/values.ts';
import { EventReminder, ReminderTrigger } from '../../../events/model/event_reminder.ts';

const actions: Readonly<Record<string, ReminderAction>> = {
  EMAIL: 'email',
  AUDIO: 'audio',
  CUSTOM: 'custom',
};

/** The reminder that the lines of a VALARM stand for; null when it rings never. */
export function readIcsAlarm(lines: readonly string[]): EventReminder | null {
  const byName = icsLinesByName(lines);
  const read = (name: string) => valueAfterParameters(byName.get(name)?.[0] ?? '');
  const action = read('ACTION').toUpperCase();
  const trigger = readTrigger(byName.get('TRIGGER')?.[0] ?? '');
  if (action === 'NONE' || !trigger) return null;
  const interval = parseIcsDuration(read('DURATION'));
  return new EventReminder({
    trigger,
    action: actions[action] ?? 'notification',
    description: byName.has('DESCRIPTION') ? unescapeIcsText(read('DESCRIPTION')) : null,
    continuous: read('X-CVCAL-CONTINUOUS').toUpperCase() === 'TRUE',
    repeatCount: parseInteger(read('REPEAT')),
    repeatInterval: interval && Math.abs(interval),
  });
}

/** Reads when an alarm rings. Some programs give a time without saying that it is one. */
function readTrigger(line: string): ReminderTrigger | null {
  const value = valueAfterParameters(line);
  const offset = parseIcsDuration(value);
  if (offset === null) {
    const time = parseIcsTriggerDateTime(value);
    return time && ReminderTrigger.at(time);
  }
  if (/;RELATED=END/i.test(line)) return ReminderTrigger.relative('beforeEnd', offset);
  return ReminderTrigger.relative(value.startsWith('-') ? 'beforeStart' : 'afterStart', offset);
}
