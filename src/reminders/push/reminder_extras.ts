import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';

const ownKeys = ['client_id', 'event_id', 'todo_id', 'payload'];
const usualPlaces = ['extra', 'extras', 'data'];
/** An event or a todo, by the service's id. */
const sourceForm = /^source:[12]:[1-9]\d*$/;

/** What the service says of a reminder, wherever it lies in the message. */
export function findReminderExtras(message: JsonObject): JsonObject | null {
  if (ownKeys.some(key => key in message)) return message;
  for (const value of [...usualPlaces.map(key => message[key]), ...Object.values(message)]) {
    const part = objectOf(value);
    const extras = part && findReminderExtras(part);
    if (extras) return extras;
  }
  return null;
}

/** The item that it is about: its id, or "source:" with kind and id of the service. */
export function pushClientId({ task_client_id: source, client_id: id }: JsonObject): string | null {
  const sourceId = textForm(source) ?? '';
  return sourceForm.test(sourceId) ? sourceId : textForm(id) || null;
}

function objectOf(value: unknown): JsonObject | null {
  if (typeof value !== 'string' || !value.startsWith('{')) return isJsonObject(value) ? value : null;
  try {
    return JSON.parse(value);
  } catch {
    return null;
  }
}
