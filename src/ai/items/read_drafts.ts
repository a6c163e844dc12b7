import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { decodeText, isSet, textForm } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { microsPerHour } from '../../base/time/duration.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { mergeReminderTriggers } from '../../events/model/merge_reminders.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { parseAiDate } from '../dates/tool_dates.ts';

// Proposed items get ids of their own: one that the service names may belong to an item of the user.

/** The event that the service proposes. Null when it names no day. */
export function eventFromDraft(draft: JsonObject): CalendarEvent | null {
  const { start, end, ...fields } = fieldsOf(draft);
  if (!start) return null;
  const usualEnd = fields.allDay ? start : start.add(microsPerHour);
  return new CalendarEvent({ ...fields, start, end: end && !end.isBefore(start) ? end : usualEnd });
}

export function todoFromDraft(draft: JsonObject): TodoItem {
  const { start, end, recurrence, specialData, reminders, ...fields } = fieldsOf(draft);
  if (!start) return new TodoItem({ ...fields, allDay: false });
  const dates = { start, end: end?.isBefore(start) ? start : end, recurrence, specialData };
  return new TodoItem({ ...fields, ...dates, reminders });
}

const zone = /(?:Z|[+-]\d{2}:?\d{2})$/i;

/** A time as the user's clock shows it. Null for what does not exist, such as 30 February or 25:00. */
export function readAiTime(value: unknown): DateTime | null {
  const text = textForm(value)?.trim().replace(' ', 'T') ?? '';
  const isReal = DateTime.parse(text.replace(zone, ''))?.date.equals(parseAiDate(text));
  return isReal ? (DateTime.parse(text)?.toDeviceTime() ?? null) : null;
}

function fieldsOf(draft: JsonObject) {
  return {
    title: trimmed(draft.title) || '（无标题）',
    description: trimmed(draft.description) || null,
    location: trimmed(draft.location) || null,
    allDay: isSet(draft.allDay),
    start: readAiTime(draft.start),
    end: readAiTime(draft.end),
    reminders: readOrNull(() => mergeReminderTriggers(null, draft.reminders)),
    recurrence: readOrNull(() => readRule(draft.recurrence)),
    specialData: lunarDay(draft.specialData),
  };
}

/** The lunar day of an item that repeats by it. Birthdays are made elsewhere. */
function lunarDay(value: unknown): SpecialDateData | null {
  const data = isJsonObject(value) ? SpecialDateData.fromJson(value) : null;
  return data?.isLunar ? data.copyWith({ type: 'none' }) : null;
}

/** Reads a repeat rule, given as an object or as its text. Fails for anything else. */
export function readRule(value: unknown): RecurrenceRule | null {
  const rule = decodeText(value);
  return isJsonObject(rule) ? RecurrenceRule.fromJson(rule) : null;
}

/** A field that cannot be read is left out, so that it does not cost the draft. */
function readOrNull<T>(read: () => T): T | null {
  try {
    return read();
  } catch {
    return null;
  }
}

function trimmed(value: unknown): string {
  return textForm(value)?.trim() ?? '';
}
