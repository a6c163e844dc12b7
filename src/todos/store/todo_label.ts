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
  /** Where the cloud knows it under another id. */
  readonly cloudId: string;
  readonly name: string;
  /** ARGB */
  readonly color: number;
  readonly sortOrder: number;
  /** Came with the app, and the user has not touched it yet. */
  readonly isSystem: boolean;
  /** What a later version of the app has written in the cloud. It is sent back as it came. */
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

/** Fails without id or name. */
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

/** What every change sets. One that must reach the cloud is marked, should the queue lose it. */
export function labelMarks(
  { sync = true, touch = true }: ChangeOptions,
  now: DateTime,
): Changes<LabelFields> {
  return { updatedAt: touch ? now : undefined, ...(sync && { isSystem: false, syncStatus: 'pending' }) };
}

/** By id, else by cloud id; the first of several. */
export function indexLabels<Label extends TodoLabel>(labels: readonly Label[]): ReadonlyMap<string, Label> {
  // The last that is set counts.
  const backwards = labels.toReversed();
  return new Map([
    ...backwards.map(label => [label.cloudIdOrId(), label] as const),
    ...backwards.map(label => [label.id, label] as const),
  ]);
}

/** After the last one. */
export function nextSortOrder(labels: readonly TodoLabel[]): number {
  return Math.max(-1, ...labels.map(({ sortOrder }) => sortOrder)) + 1;
}
