import type { ReminderAction } from '../../../app_state/enumerations.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { escapeIcsText, formatIcsDateTime, formatIcsDuration } from '../../../calendar_core/ics/values.ts';
import type { EventReminder } from '../../../events/model/event_reminder.ts';

const actions: Readonly<Record<ReminderAction, string>> = {
  notification: 'DISPLAY',
  email: 'EMAIL',
  audio: 'AUDIO',
  custom: 'CUSTOM',
};

/** The VALARM of a reminder, each line with its break. */
export function writeIcsAlarm(reminder: EventReminder, title: string): string {
  const { action, continuous, repeatCount, repeatInterval } = reminder;
  // A notification must have a text.
  const description =
    action === 'notification' ? reminder.description || title || 'Reminder' : reminder.description;
  const lines = [
    'BEGIN:VALARM',
    `ACTION:${actions[action]}`,
    continuous && 'X-CVCAL-CONTINUOUS:TRUE',
    formatIcsTrigger(reminder),
    description !== null && `DESCRIPTION:${escapeIcsText(description)}`,
    ...(repeatCount !== null && repeatInterval !== null
      ? [`REPEAT:${repeatCount}`, `DURATION:${formatIcsDuration(repeatInterval)}`]
      : []),
    'END:VALARM',
  ];
  return lines.map(line => (line ? `${line}\r\n` : '')).join('');
}

function formatIcsTrigger({ trigger }: EventReminder): string {
  const offset = formatIcsDuration(trigger.offset);
  switch (trigger.type) {
    case 'beforeStart':
      return `TRIGGER:-${offset}`;
    case 'afterStart':
      return `TRIGGER:${offset}`;
    case 'beforeEnd':
      return `TRIGGER;RELATED=END:-${offset}`;
    case 'absoluteTime': {
      const time = trigger.absoluteTime ?? DateTime.fromInstant(0);
      return `TRIGGER;VALUE=DATE-TIME:${formatIcsDateTime(time.toUtc())}Z`;
    }
  }
}
