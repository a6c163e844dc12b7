import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';

// What a later version of the app has written beside the fields that this one knows goes back as it came.

/**
 * The fields that this version does not know; null when there are none. `known` is any record of the kind as this
 * version writes it; of a list of objects, it has one with all fields.
 */
export function unknownFieldsOf(data: JsonObject, known: JsonObject): JsonObject | null {
  const unknown = Object.entries(data).flatMap(([name, value]) => {
    if (!(name in known)) return [[name, value] as const];
    const rest = unknownPartOf(value, known[name]);
    return rest ? [[name, rest] as const] : [];
  });
  return unknown.length > 0 ? Object.fromEntries(unknown) : null;
}

function unknownPartOf(value: unknown, known: unknown): JsonObject | null {
  if (isJsonObject(value) && isJsonObject(known)) return unknownFieldsOf(value, known);
  const [sample]: readonly unknown[] = Array.isArray(known) ? known : [];
  if (!Array.isArray(value) || !isJsonObject(sample)) return null;
  // Each rest is kept by what this version knows of its object: others may be added or deleted before that.
  const rests = value.flatMap(item => {
    const rest = unknownPartOf(item, sample);
    return rest ? [[JSON.stringify(knownPartOf(item, sample)), rest] as const] : [];
  });
  return rests.length > 0 ? Object.fromEntries(rests) : null;
}

function knownPartOf(value: unknown, known: unknown): unknown {
  if (!isJsonObject(value) || !isJsonObject(known)) return value;
  const names = Object.keys(known).filter(name => name in value);
  return Object.fromEntries(names.map(name => [name, knownPartOf(value[name], known[name])]));
}

export function withUnknownFields(data: JsonObject, unknown: JsonObject | null): JsonObject {
  const added = Object.entries(unknown ?? {}).map(([name, value]) => {
    const own = data[name];
    if (!isJsonObject(value) || !(name in data)) return [name, value] as const;
    if (isJsonObject(own)) return [name, withUnknownFields(own, value)] as const;
    // What has no object any more to which it belonged is dropped.
    return [name, Array.isArray(own) ? own.map(item => withRestOf(item, value)) : own] as const;
  });
  return { ...data, ...Object.fromEntries(added) };
}

function withRestOf(item: unknown, rests: JsonObject): unknown {
  const rest = rests[JSON.stringify(item)];
  return isJsonObject(item) && isJsonObject(rest) ? withUnknownFields(item, rest) : item;
}
