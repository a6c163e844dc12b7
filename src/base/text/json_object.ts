export type JsonObject = Readonly<Record<string, unknown>>;

export function isJsonObject(value: unknown): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

const mostBytes = 32_768;

/** Reads a value that is stored as an object or as its JSON text. Null for anything else. */
export function decodeJsonObject(value: unknown): JsonObject | null {
  if (typeof value !== 'string') return isJsonObject(value) ? value : null;
  if (new TextEncoder().encode(value).length > mostBytes) return null;
  try {
    const json: unknown = JSON.parse(value);
    return isJsonObject(json) ? json : null;
  } catch {
    return null;
  }
}
