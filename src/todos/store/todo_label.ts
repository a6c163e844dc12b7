import type { Changes, FieldsOf } from '../../base/record/record_fields.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { isSet, parseInteger, readStoredObject, textForm } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { readLooseSyncFields, SyncRecord } from '../../events/model/sync_record.ts';
import type { ChangeOptions } from '../../events/store/event_edit.ts';

type LabelFields = FieldsOf<TodoLabel>;
export type NewLabel<Fields extends LabelFields> = Changes<Fields> & Pick<Fields, 'name' | 'color'>;

/** What lists and tags have in common: the user files todos under them. */
export abstract class TodoLabel extends SyncRecord {
  readonly id: string;
  /** The id by which the cloud knows it, where that is another one. */
  readonly cloudId: string;
  readonly name: string;
  /** ARGB */
  readonly color: number;
  readonly sortOrder: number;
  /** Whether it came with the app, and the user has not touched it yet. */
  readonly isSystem: boolean;
  /** Fields that a later version of the app has written in the cloud. They are sent back as they came. */
  readonly unknownCloudFields: JsonObject | null;

  constructor(values: NewLabel<LabelFields>) {
    super(values);
    this.id = values.id ?? crypto.randomUUID();
    this.cloudId = values.cloudId ?? '';
    this.name = values.name;
    this.color = values.color;
    this.sortOrder = values.sortOrder ?? 0;
    this.isSystem = values.isSystem ?? false;
    this.unknownCloudFields = values.unknownCloudFields ?? null;
  }

  cloudIdOrId(): string {
    return this.cloudId || this.id;
  }
}

/** Reads what lists and tags have in common. Fails without id or name. */
export function readLabelFields(json: JsonObject, defaultColor: number): LabelFields {
  const id = textForm(json.id);
  const name = textForm(json.name);
  if (!id || name === null) throw new TypeError('A list or tag needs id and name');
  return {
    id,
    cloudId: textForm(json.cloudId) ?? '',
    name,
    color: parseInteger(json.color) ?? defaultColor,
    sortOrder: parseInteger(json.sortOrder) ?? 0,
    isSystem: isSet(json.isSystem),
    unknownCloudFields: readStoredObject(json.unknownCloudFields),
    ...readLooseSyncFields(json),
  };
}

/**
 * The marks that every change sets. A change that must reach the cloud is marked in the row, too, should the queue lose
 * it.
 */
export function labelMarks(
  { sync = true, touch = true }: ChangeOptions,
  now: DateTime,
): Changes<LabelFields> {
  return { updatedAt: touch ? now : undefined, ...(sync && { isSystem: false, syncStatus: 'pending' }) };
}

/** Makes lists or tags known by id, else by cloud id; the first of several counts. */
export function indexLabels<Label extends TodoLabel>(labels: readonly Label[]): ReadonlyMap<string, Label> {
  // The last entry that is set counts, so the first ones come last.
  const backwards = labels.toReversed();
  return new Map([
    ...backwards.map(label => [label.cloudIdOrId(), label] as const),
    ...backwards.map(label => [label.id, label] as const),
  ]);
}

/** A number that puts a new list or tag behind all others. */
export function nextSortOrder(labels: readonly TodoLabel[]): number {
  return Math.max(-1, ...labels.map(({ sortOrder }) => sortOrder)) + 1;
}
