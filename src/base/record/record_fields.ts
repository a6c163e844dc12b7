type Method = (...args: never[]) => unknown;

/** What a record is made of, without its methods. */
export type FieldsOf<Record> = {
  readonly [Name in keyof Record as Record[Name] extends Method ? never : Name]: Record[Name];
};

/** undefined leaves a field as it is, null clears it. */
export type Changes<Fields> = { readonly [Name in keyof Fields]?: Fields[Name] | undefined };

export function changedFields<Fields extends object>(fields: Fields, changes: Changes<Fields>): Fields {
  const result = { ...fields };
  for (const name in changes) {
    const value = changes[name];
    if (value !== undefined) result[name] = value;
  }
  return result;
}

/** What a change that is taken back gives back to the record: not what was changed otherwise since. */
export function formerFields<Thing extends object>(
  now: Thing,
  { before, after }: { readonly before: Thing; readonly after: Thing },
): Partial<Thing> {
  const isFormer = (name: string, value: unknown) =>
    value !== Reflect.get(after, name) && Reflect.get(now, name) === Reflect.get(after, name);
  return Object.fromEntries(
    Object.entries(before).filter(([name, value]) => isFormer(name, value)),
  ) as Partial<Thing>;
}

/**
 * A record as it is written: a value for each of its fields but those named, which are known to be unstored. With it as
 * the type of what a record writes, and of the columns of its table, the compiler finds a new field that is forgotten.
 */
export type StoredForm<Fields, Unstored extends keyof Fields = never, Value = unknown> = {
  readonly [Name in Exclude<keyof Fields, Unstored>]: Value;
};
