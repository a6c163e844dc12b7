type Method = (...args: never[]) => unknown;

/** The fields of a record class, without its methods. */
export type FieldsOf<Record> = {
  readonly [Name in keyof Record as Record[Name] extends Method ? never : Name]: Record[Name];
};

/** Changes of some fields. undefined leaves a field as it is, null clears it. */
export type Changes<Fields> = { readonly [Name in keyof Fields]?: Fields[Name] | undefined };

export function changedFields<Fields extends object>(fields: Fields, changes: Changes<Fields>): Fields {
  const result = { ...fields };
  for (const name in changes) {
    const value = changes[name];
    if (value !== undefined) result[name] = value;
  }
  return result;
}

/** The fields with which to take back a change. Those that have been changed again since are left out. */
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
 * What a record class has to write: a value for each of its fields, but for those named as unstored. Used for rows and
 * for the columns of tables, it makes the compiler find a new field that was forgotten there.
 */
export type StoredForm<Fields, Unstored extends keyof Fields = never, Value = unknown> = {
  readonly [Name in Exclude<keyof Fields, Unstored>]: Value;
};
