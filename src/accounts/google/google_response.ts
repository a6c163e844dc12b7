import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';

export interface GoogleResponse {
  readonly status: number;
  readonly headers: ReadonlyMap<string, readonly string[]>;
  readonly text: string;
}

/** The code by which the service says why it refuses. */
export function googleErrorReason({ text }: GoogleResponse): string | null {
  const { error } = parsedObject(text) ?? {};
  if (!isJsonObject(error)) return null;
  const errors = Array.isArray(error.errors) ? error.errors : [];
  const first = errors.find(one => isJsonObject(one) && typeof one.reason === 'string');
  const reason: unknown = first?.reason ?? error.reason ?? error.status;
  return reason === undefined || reason === null ? null : String(reason);
}

/** Reads a text as a JSON object. Null for anything else. */
export function parsedObject(text: string): JsonObject | null {
  try {
    const json: unknown = JSON.parse(text);
    return isJsonObject(json) ? json : null;
  } catch {
    return null;
  }
}
