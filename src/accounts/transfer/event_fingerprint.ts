import { canonicalJson } from '../../base/text/canonical_json.ts';
import { compareTexts } from '../../base/text/compare_texts.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { endTimezoneOf, pickEndTimezoneDefinition } from '../../calendar_core/recurrence/repeating_item.ts';
import { zonedWallTimeToUtc } from '../../calendar_core/time/zone_conversion.ts';
import { normalizeTimeZoneId } from '../../calendar_core/time/zone_names.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { EventReminder } from '../../events/model/event_reminder.ts';
import { detachedExceptionsOf, type EventSeriesContext } from '../../events/series/detached_exceptions.ts';
import { writeIcsRecurrenceRule } from '../../exchange/ics/write/rule_text.ts';
import { canonicalRecurrenceRule } from './canonical_rule.ts';
import { TransferError } from './transfer_error.ts';
import type { TransferSnapshot } from './transfer_snapshot.ts';

/** When an event is, in a form that is the same however a server writes it. */
export function scheduleFingerprint(event: CalendarEvent): JsonObject {
  const { start, startTimezone, startTimezoneDefinition, end, allDay, recurrence, exDates } = event;
  const moment = (time: DateTime | null, zone: string | null, definition: string | null) =>
    allDay ? time?.formatDateKey() : time && zonedWallTimeToUtc(time, zone, definition).toIso();
  const zones = recurrence !== null && !allDay;
  return {
    start: moment(start, startTimezone, startTimezoneDefinition) ?? null,
    end: moment(end ?? start, endTimezoneOf(event), pickEndTimezoneDefinition(event)) ?? null,
    allDay,
    rule: recurrence && canonicalRecurrenceRule(writeIcsRecurrenceRule(recurrence, event), event),
    ...(zones && {
      recurrenceTimezone: normalizeTimeZoneId(startTimezone),
      recurrenceEndTimezone: normalizeTimeZoneId(endTimezoneOf(event)),
    }),
    exDates: [...new Set(exDates?.map(date => date.formatDateKey()))].sort(compareTexts),
    specialData: event.specialData?.toJson() ?? null,
  };
}

/** All that a move has to keep. */
export function eventFingerprint(event: CalendarEvent): JsonObject {
  return {
    title: plainText(event.title),
    description: plainText(event.description),
    location: plainText(event.location),
    reminders: (event.reminders ?? []).map(plainReminder).sort(compareTexts),
    ...scheduleFingerprint(event),
  };
}

/** What a move has to keep of a stored event: the user may have changed more than any server knows. */
export function storeFingerprint(event: CalendarEvent): JsonObject {
  const { star, hasLocalReminderOverride: localReminderOverride } = event;
  return { ...eventFingerprint(event), star, localReminderOverride };
}

/** Fails unless the copy says the same as what was sent: only then may the event go that it was made of. */
export function compareTransferCopy(expected: TransferSnapshot, found: TransferSnapshot): void {
  const fields = differingFields(
    serverFingerprint(expected.master),
    serverFingerprint(found.master, expected.master),
  );
  if (fields.length > 0) console.warn(`[EventTransfer] copy_mismatch fields=${fields.join()}`);
  const { exceptions } = expected;
  const hasSameDays =
    exceptions.size === found.exceptions.size &&
    [...found.exceptions.keys()].every(key => exceptions.has(key));
  if (fields.length > 0 || !hasSameDays) {
    throw new TransferError('目标内容或重复规则尚未完整确认，原日程未删除，请重试');
  }
  for (const [date, event] of exceptions) {
    const copy = found.exceptions.get(date);
    if (copy && isSameContent(event, copy)) continue;
    throw new TransferError('目标重复系列的例外项未完整确认，原系列未删除');
  }
}

interface SourceCheck extends EventSeriesContext {
  /** Some of them may be gone meanwhile, but none may have joined or changed. */
  readonly allowMissing?: boolean;
}

/** Whether the events are still those that were noted, the series first and its changed days after it. */
export function verifySourceSnapshot(noted: readonly CalendarEvent[], context: SourceCheck): boolean {
  const ids = new Set(noted.map(({ id }) => id));
  const stored = new Map(context.events.flatMap(event => (ids.has(event.id) ? [[event.id, event]] : [])));
  for (const event of noted) {
    const current = stored.get(event.id);
    if (!current && context.allowMissing) continue;
    if (!current) {
      console.warn('[EventTransfer] source_snapshot_mismatch missing=true');
      return false;
    }
    const fields = differingFields(storeFingerprint(event), storeFingerprint(current));
    if (event.categoryId !== current.categoryId) fields.push('category');
    if (fields.length === 0) continue;
    console.warn(`[EventTransfer] source_snapshot_mismatch fields=${fields.join()}`);
    return false;
  }
  const series = noted[0] && (stored.get(noted[0].id) ?? noted[0]);
  return (
    series !== undefined && detachedExceptionsOf(series, context).every(({ event }) => ids.has(event.id))
  );
}

/** Whether two events say the same, as far as a server can know it. */
export function isSameContent(one: CalendarEvent, other: CalendarEvent): boolean {
  return differingFields(serverFingerprint(one), serverFingerprint(other, one)).length === 0;
}

/** What a server knows of an event, without the reminders that belong to this device alone. */
function serverFingerprint(event: CalendarEvent, wanted = event): JsonObject {
  return { ...eventFingerprint(event), ...(wanted.hasLocalReminderOverride && { reminders: null }) };
}

function differingFields(one: JsonObject, other: JsonObject): string[] {
  const keys = new Set([...Object.keys(one), ...Object.keys(other)]);
  return [...keys].filter(key => canonicalJson(one[key] ?? null) !== canonicalJson(other[key] ?? null));
}

/** Servers change line ends and drop blanks where nobody sees them. */
function plainText(text: string | null): string {
  return (text ?? '')
    .replace(/\r\n?/g, '\n')
    .replace(/[^\S\n]+$/gm, '')
    .trim();
}

/**
 * A reminder in a form that is the same however a server writes it. At the start is at the start, whichever side it is
 * counted from. A notification must have a text in a calendar file, and programs put in what they like.
 */
function plainReminder(reminder: EventReminder): string {
  const { type, offset } = reminder.trigger;
  const { trigger, ...others } = reminder.toJson();
  return canonicalJson({
    ...others,
    ...(reminder.action === 'notification' && { description: null }),
    trigger: type !== 'absoluteTime' && type !== 'beforeEnd' && offset === 0 ? 'start' : trigger,
  });
}
