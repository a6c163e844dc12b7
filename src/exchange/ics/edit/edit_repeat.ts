import { valueAfterParameters } from '../../../calendar_core/ics/properties.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { unheldRepeat } from '../../../events/series/unheld_repeat.ts';
import { rhythmText, writeIcsRecurrenceRule } from '../write/rule_text.ts';
import { IcsEditError } from './ics_edit_error.ts';

/** Fails for an event that repeats in a way that no calendar server can hold. */
export function refuseUnheldRepeat(event: CalendarEvent): void {
  const refusal = unheldRepeat(event);
  if (refusal) throw new IcsEditError(refusal);
}

/**
 * The RRULE of an event that repeats in another way than before, or from another time on. The days that it names stay as
 * they are written where only its end has changed: some have more to say than the app shows.
 */
export function editedRule(
  line: string | undefined,
  before: CalendarEvent | null,
  event: CalendarEvent,
): string[] {
  const { recurrence: rule } = event;
  if (!rule) return [];
  refuseUnheldRepeat(event);
  const written = writeIcsRecurrenceRule(rule, event);
  const isSame =
    before?.recurrence && rhythmText(before.recurrence, before.start) === rhythmText(rule, event.start);
  if (line === undefined || !isSame) return [written];
  const isEnd = (part: string) => /^(?:UNTIL|COUNT)=/i.test(part);
  const days = valueAfterParameters(line)
    .split(';')
    .filter(part => part !== '' && !isEnd(part));
  return [`RRULE:${[...days, ...written.split(';').filter(isEnd)].join(';')}`];
}
