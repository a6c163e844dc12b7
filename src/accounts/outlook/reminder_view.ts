import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { parseInteger, textForm } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { zonedWallTimeToUtc } from '../../calendar_core/time/zone_conversion.ts';
import type { Graph } from './graph.ts';
import { momentFrom } from './graph_event.ts';

/** Nine in the morning, in minutes. The app rings then where Outlook would ring at midnight. */
const morning = 540;

/**
 * Outlook counts the minutes of all-day reminders from a midnight that need not be the user's. When they really ring is
 * another question to it. Gives the events with the minutes before their start; negative ones come after it.
 */
export async function withRingingMinutes(
  graph: Graph,
  events: readonly JsonObject[],
): Promise<readonly JsonObject[]> {
  const asked = events.filter(isAsked);
  const starts = asked.flatMap(({ start }) => instantOf(start) ?? []).sort((a, b) => a.compareTo(b));
  const [first, last] = [starts[0], starts.at(-1)];
  if (!first || !last) return events;
  const [from, to] = [first.addDays(-1), last.addDays(2)].map(time => `'${time.toIso()}'`);
  const path = `/me/reminderView(startDateTime=${from},endDateTime=${to})`;
  const isMeant = new Set(asked);
  // A long list may take too long, and the events must not wait for it.
  const reminders = await graph.list({ path }).catch(error => {
    console.warn(`[OutlookClient] reminderView failed: ${error}`);
    return null;
  });
  if (!reminders) return events.map(event => (isMeant.has(event) ? toBeAskedAgain(event) : event));
  return events.map(event => {
    const minutes = isMeant.has(event) ? ringingMinutes(event, reminders) : null;
    return minutes === null ? event : { ...event, reminderMinutesBeforeStart: minutes };
  });
}

/** The event without its version, so that the next fetch takes it for changed. */
function toBeAskedAgain(event: JsonObject): JsonObject {
  const minutes = parseInteger(event.reminderMinutesBeforeStart) || -morning;
  return { ...event, changeKey: '', reminderMinutesBeforeStart: minutes };
}

/** Whether to ask when an event rings. A negative number of minutes can only be meant as it is. */
function isAsked({ isAllDay, isReminderOn, reminderMinutesBeforeStart: minutes }: JsonObject): boolean {
  return isAllDay === true && isReminderOn === true && (parseInteger(minutes) ?? 0) >= 0;
}

function ringingMinutes(event: JsonObject, reminders: readonly JsonObject[]): number | null {
  const reminder = reminderOf(event, reminders);
  const start = instantOf(reminder?.eventStartTime) ?? instantOf(event.start);
  const rings = instantOf(reminder?.reminderFireTime);
  if (!start || !rings) return null;
  const minutes = Math.trunc(start.since(rings) / microsPerMinute);
  return minutes === 0 && !parseInteger(event.reminderMinutesBeforeStart) ? -morning : minutes;
}

/** Finds the reminder of an event. A day of a series has another id than the series. */
function reminderOf(event: JsonObject, reminders: readonly JsonObject[]): JsonObject | undefined {
  const isSameText = (one: unknown, other: unknown) => {
    const text = textForm(one)?.trim() ?? '';
    return text !== '' && text === textForm(other)?.trim();
  };
  const start = instantOf(event.start);
  const isSameStart = ({ eventStartTime }: JsonObject) => {
    const other = instantOf(eventStartTime);
    return Boolean(start && other) && Math.abs(start?.since(other as DateTime) ?? 0) < microsPerMinute;
  };
  return (
    reminders.find(({ eventId }) => isSameText(event.id, eventId)) ??
    reminders.find(({ changeKey }) => isSameText(event.changeKey, changeKey)) ??
    reminders.find(one => isSameText(event.subject, one.eventSubject) && isSameStart(one)) ??
    reminders.find(isSameStart)
  );
}

function instantOf(value: unknown): DateTime | null {
  const moment = isJsonObject(value) ? momentFrom(value) : null;
  return moment && zonedWallTimeToUtc(moment.time, moment.zone);
}
