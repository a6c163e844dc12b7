import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';

// What a later version of the app has written beside the fields that this one knows goes back as it came.

/** Null: there is nothing else. `known` is any record of the kind as this version writes it. */
export function unknownFieldsOf(data: JsonObject, known: JsonObject): JsonObject | null {
  const unknown = Object.entries(data).flatMap(([name, value]) => {
    if (!(name in known)) return [[name, value] as const];
    const inside = known[name];
    const rest = isJsonObject(value) && isJsonObject(inside) ? unknownFieldsOf(value, inside) : null;
    return rest ? [[name, rest] as const] : [];
  });
  return unknown.length > 0 ? Object.fromEntries(unknown) : null;
}

export function withUnknownFields(data: JsonObject, unknown: JsonObject | null): JsonObject {
  const added = Object.entries(unknown ?? {}).map(([name, value]) => {
    const own = data[name];
    return [name, isJsonObject(own) && isJsonObject(value) ? withUnknownFields(own, value) : value] as const;
  });
  return { ...data, ...Object.fromEntries(added) };
}
