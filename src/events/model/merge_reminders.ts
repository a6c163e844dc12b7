import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { decodeText, readList } from '../../base/text/stored_values.ts';
import { EventReminder, ReminderTrigger } from './event_reminder.ts';

type Reminders = readonly EventReminder[] | null;

/**
 * Takes in a new list of reminders (JSON or its text). Fields that a new reminder leaves out are those of the present
 * one with the same trigger, else of the one at its place. One without either is continuous when any present one is.
 */
export function mergeReminderTriggers(existing: Reminders, incoming: unknown): Reminders {
  const changes = readList(decodeText(incoming))?.map(readReminderChange);
  if (!changes) return existing;
  const unused = new Map(existing?.entries());
  const partners = changes.map(({ trigger }) => {
    if (!isJsonObject(trigger)) return undefined;
    const wanted = ReminderTrigger.fromJson(trigger);
    const [position, partner] = [...unused].find(([, reminder]) => reminder.trigger.equals(wanted)) ?? [-1];
    unused.delete(position);
    return partner;
  });
  const continuous = existing?.some(reminder => reminder.continuous) ?? false;
  return changes.map((change, position) => {
    const partner = partners[position] ?? unused.get(position);
    return EventReminder.fromJson({ ...(partner?.toJson() ?? { continuous }), ...change });
  });
}

/**
 * The cloud's list of reminders knows only their times. The other fields come from its extra data where that has them,
 * else from the reminders that the item has here.
 */
export function mergeCloudReminders(local: Reminders, cloud: Reminders, cloudJson: JsonObject): Reminders {
  if (!cloud?.length) return cloud;
  const extraData = decodeText(cloudJson.ext_data);
  const known = isJsonObject(extraData) ? decodeText(extraData.reminders) : null;
  return mergeReminderTriggers(
    local,
    cloud.map((reminder, index) => {
      const extra: unknown = Array.isArray(known) ? known[index] : null;
      const fields = Object.entries(reminder.toJson());
      return Object.fromEntries(fields.filter(([name]) => !localFields.has(name) || hasField(extra, name)));
    }),
  );
}

const localFields = new Set(['continuous', 'description', 'repeatCount', 'repeatInterval']);

function hasField(json: unknown, name: string): boolean {
  return isJsonObject(json) && name in json;
}

function readReminderChange(change: unknown): JsonObject {
  if (isJsonObject(change)) return change;
  throw new TypeError('A list of reminders was expected');
}
