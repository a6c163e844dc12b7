import { parseInteger } from '../../base/text/stored_values.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { EventReminder, ReminderTrigger } from '../model/event_reminder.ts';

// The cloud knows reminders by numbers from 1 on, which stand for these minutes before the start. For a countdown the
// last five are other ones.
const steps = [0, 1, 5, 10, 15, 30, 60, 1440];
const standardMinutes = [...steps, 900, 2340, 3780, 5220, 10_980];
const countdownMinutes = [...steps, -540, 900, 2340, 3780, 9540];
const usualMinutes = 15;

interface CodeOptions {
  readonly countdownCodes?: boolean;
}

/**
 * The cloud's number for a reminder; 0 when it has none. A countdown takes exact times only, all else the nearest
 * shorter one.
 */
export function reminderToCloudCode(
  { trigger }: EventReminder,
  { countdownCodes = false }: CodeOptions = {},
): number {
  const minutes = trigger.offset / microsPerMinute;
  if (countdownCodes) {
    if (trigger.type === 'beforeStart') return countdownMinutes.indexOf(minutes) + 1;
    return trigger.type === 'afterStart' ? countdownMinutes.indexOf(-minutes) + 1 : 0;
  }
  if (trigger.type !== 'beforeStart') return 0;
  const exact = standardMinutes.indexOf(Math.trunc(minutes)) + 1;
  return exact || steps.findLastIndex(step => step <= minutes) + 1;
}

export function reminderFromCloudCode(
  code: number,
  { countdownCodes = false }: CodeOptions = {},
): EventReminder {
  const minutes = (countdownCodes ? countdownMinutes : standardMinutes)[code - 1] ?? usualMinutes;
  const trigger = ReminderTrigger.relative(
    minutes < 0 ? 'afterStart' : 'beforeStart',
    Math.abs(minutes) * microsPerMinute,
  );
  return new EventReminder({ trigger });
}

/** Reads numbers with commas between them. */
export function parseRemindList(text: string, options?: CodeOptions): readonly EventReminder[] {
  return text
    .split(',')
    .map(code => parseInteger(code) ?? 0)
    .filter(code => code > 0)
    .map(code => reminderFromCloudCode(code, options));
}
