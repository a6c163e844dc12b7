import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { decodeText } from '../../base/text/stored_values.ts';

// Reads what the app sends along with a question: a value or its JSON text.

export function sentObject(value: unknown): JsonObject {
  const data = decode(value);
  return isJsonObject(data) ? data : {};
}

export function sentObjects(value: unknown): readonly JsonObject[] {
  return sentList(value).filter(isJsonObject);
}

export function sentList(value: unknown): readonly unknown[] {
  const data = decode(value);
  return Array.isArray(data) ? data : [];
}

function decode(value: unknown): unknown {
  try {
    return decodeText(value);
  } catch {
    return null;
  }
}
