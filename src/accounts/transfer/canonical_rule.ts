import { Weekday } from '../../app_state/enumerations.ts';
import { compareTexts } from '../../base/text/compare_texts.ts';
import { valueAfterParameters } from '../../calendar_core/ics/properties.ts';
import { parseIcsUntil } from '../../calendar_core/ics/values.ts';
import type { ZonedSpan } from '../../calendar_core/recurrence/repeating_item.ts';
import { toTimeZone } from '../../calendar_core/time/zone_conversion.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { writeIcsRecurrenceRule } from '../../exchange/ics/write/rule_text.ts';

type RepeatedSpan = Pick<ZonedSpan, 'start' | 'startTimezone' | 'startTimezoneDefinition' | 'allDay'>;

/** Programs write the same RRULE in many ways: this is one text for all of them, without what follows from the start. */
export function canonicalRecurrenceRule(rule: string, item: RepeatedSpan): string {
  const parts = new Map(
    rule
      .trim()
      .toUpperCase()
      .replace(/^RRULE:/, '')
      .split(';')
      .flatMap(readPart),
  );
  splitOrdinal(parts);
  if (parts.get('INTERVAL') === '1') parts.delete('INTERVAL');
  // The first day of a week counts only where weeks are left out.
  const countsWeeks = parts.get('FREQ') === 'WEEKLY' && parts.has('INTERVAL');
  if (!countsWeeks || parts.get('WKST') === 'MO') parts.delete('WKST');
  relateToStart(parts, item);
  return [...parts]
    .map(([key, value]) => `${key}=${value}`)
    .sort(compareTexts)
    .join(';');
}

/** Whether the app's own rule says the same as the server's lines. */
export function keepsRule(lines: readonly string[], event: CalendarEvent): boolean {
  const { recurrence } = event;
  const [line] = lines;
  if (!line || !recurrence) return !line && !recurrence;
  const isSame =
    canonicalRecurrenceRule(valueAfterParameters(line), event) ===
    canonicalRecurrenceRule(writeIcsRecurrenceRule(recurrence, event), event);
  return lines.length === 1 && isSame;
}

function readPart(text: string): [string, string][] {
  const [key = '', ...value] = text.split('=');
  if (value.length === 0) return [];
  return [[key.trim(), value.join('=').split(',').sort(compareTexts).join()]];
}

/** Writes "the last Friday" in one of its two forms: BYDAY=-1FR becomes BYDAY=FR with BYSETPOS=-1. */
function splitOrdinal(parts: Map<string, string>): void {
  const [, position, day] = /^([+-]?\d+)(MO|TU|WE|TH|FR|SA|SU)$/.exec(parts.get('BYDAY') ?? '') ?? [];
  if (!position || !day) return;
  parts.set('BYDAY', day).set('BYSETPOS', String(Number(position)));
}

function relateToStart(parts: Map<string, string>, item: RepeatedSpan): void {
  const { start } = item;
  if (!start) return;
  const frequency = parts.get('FREQ');
  const until = parts.get('UNTIL');
  if (until) parts.set('UNTIL', lastDay(until, item));
  if (frequency === 'WEEKLY' && !parts.has('BYDAY')) {
    parts.set('BYDAY', (Weekday.values[start.weekday - 1] ?? 'mo').toUpperCase());
  }
  if (parts.has('BYDAY') || parts.has('BYSETPOS')) return;
  if (frequency === 'YEARLY' && parts.get('BYMONTH') === String(start.month)) parts.delete('BYMONTH');
  const isMonthDay = frequency === 'YEARLY' || frequency === 'MONTHLY';
  if (isMonthDay && parts.get('BYMONTHDAY') === String(start.day)) parts.delete('BYMONTHDAY');
}

/** The last day on which an occurrence can still begin. */
function lastDay(
  text: string,
  { start, startTimezone, startTimezoneDefinition, allDay }: RepeatedSpan,
): string {
  const until = parseIcsUntil(text);
  if (!until || !start) return text;
  const last = toTimeZone(until, startTimezone, startTimezoneDefinition);
  const endsBefore = !allDay && text.includes('T') && last.timeOfDay < start.timeOfDay;
  return last.addDays(endsBefore ? -1 : 0).formatDateKey();
}
