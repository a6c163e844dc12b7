import type { CalendarEvent } from '../model/calendar_event.ts';

/** In place of the fingerprint, for a rule that the app has no words for: what is shown of it must not be sent back. */
export const unheldRuleFingerprint = 'unheld';

/** Equal for events that repeat alike and leave out the same days. */
export function recurrenceFingerprint({ recurrence, exDates }: CalendarEvent): string {
  const excludedDays = (exDates ?? []).map(date => date.formatDateKey()).sort();
  return JSON.stringify({ rule: recurrence?.toJson() ?? null, excludedDays });
}
