import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { parseInteger, textForm } from '../../base/text/stored_values.ts';
import type { PulledRow } from '../../cloud/cloud_kind.ts';
import type { SqlRow } from '../../platform/sqlite.ts';
import type { Color } from '../../ui_common/look/color.ts';

/** Marks a deletion among `dirtyFields`. */
const deletion = '_delete';

export const defaultsKey = 'defaults';
export const standardGroupColor: Color = 0xff2196f3;

interface EntityFields {
  /** The group as the cloud has it, with keys that only a newer version may know. */
  readonly data: JsonObject;
  /** The cloud's id. Empty until the cloud has the group. */
  readonly remoteId?: string;
  /** The cloud's revision of `data`. */
  readonly serverRevision?: number;
  readonly isDeleted?: boolean;
  /** The keys of `data` that were changed here, until the cloud confirms them. */
  readonly dirtyFields?: ReadonlySet<string>;
}

/**
 * A group, or name and colour of the default group. A deleted group stays stored: what lies in it finds the way to the
 * group above through it.
 */
export class NoteGroupEntity {
  readonly data: JsonObject;
  readonly remoteId: string;
  readonly serverRevision: number;
  readonly isDeleted: boolean;
  readonly dirtyFields: ReadonlySet<string>;

  constructor(fields: EntityFields) {
    this.data = fields.data;
    this.remoteId = fields.remoteId ?? '';
    this.serverRevision = fields.serverRevision ?? 0;
    this.isDeleted = fields.isDeleted ?? false;
    this.dirtyFields = fields.dirtyFields ?? new Set();
  }

  get stableKey(): string {
    return groupEntityStableKey(this.data);
  }

  get isGroup(): boolean {
    return this.data.entity_type === 'group';
  }

  get uuid(): string {
    return textForm(this.data.uuid) ?? '';
  }

  get name(): string {
    return textForm(this.data.name) ?? '';
  }

  get parentUuid(): string {
    return textForm(this.data.parent_uuid) ?? '';
  }

  get color(): Color {
    return isOpaqueColor(this.data.color) ? this.data.color : standardGroupColor;
  }

  get sortOrder(): number {
    return parseInteger(this.data.sort_order) ?? 0;
  }

  /** The group with changes of the user's. The cloud's confirmation is known by the new operation id. */
  changed(changes: JsonObject): NoteGroupEntity {
    return new NoteGroupEntity({
      ...this,
      data: { ...this.data, ...changes, operation_id: crypto.randomUUID() },
      dirtyFields: new Set([...this.dirtyFields, ...Object.keys(changes)]),
    });
  }

  deleted(): NoteGroupEntity {
    const { data, dirtyFields } = this.changed({});
    return new NoteGroupEntity({
      ...this,
      data,
      isDeleted: true,
      dirtyFields: new Set([...dirtyFields, deletion]),
    });
  }

  /** The fields that the cloud has yet to hear of. `previous` is the group as the cloud has it; null: not known. */
  changedSince(previous: NoteGroupEntity | null): ReadonlySet<string> {
    if (!previous) return this.dirtyFields;
    const isChanged = (name: string) =>
      name === deletion ? this.isDeleted !== previous.isDeleted : this.data[name] !== previous.data[name];
    return new Set([...this.dirtyFields].filter(isChanged));
  }

  /** The group with all changes since `previous` marked as unsent: the cloud has lost what it had heard of them. */
  asChangedSince(previous: NoteGroupEntity | null): NoteGroupEntity {
    const all = new NoteGroupEntity({ ...this, dirtyFields: new Set([...Object.keys(this.data), deletion]) });
    return new NoteGroupEntity({ ...this, dirtyFields: all.changedSince(previous) });
  }

  toRow(): SqlRow {
    return {
      stable_key: this.stableKey,
      remote_id: this.remoteId,
      server_revision: this.serverRevision,
      is_deleted: this.isDeleted ? 1 : 0,
      data: JSON.stringify(this.data),
      dirty_fields: JSON.stringify([...this.dirtyFields]),
    };
  }

  /** Reads a stored row. Fails when it cannot be read. */
  static fromDb(row: SqlRow): NoteGroupEntity {
    const data: unknown = JSON.parse(String(row.data));
    if (!isJsonObject(data)) throw new TypeError('No group');
    const dirtyFields: unknown = JSON.parse(textForm(row.dirty_fields) ?? '[]');
    return new NoteGroupEntity({
      data,
      remoteId: textForm(row.remote_id) ?? '',
      serverRevision: parseInteger(row.server_revision) ?? 0,
      isDeleted: row.is_deleted === 1,
      dirtyFields: new Set(Array.isArray(dirtyFields) ? dirtyFields.map(String) : []),
    });
  }

  /** Reads a row from the cloud. Fails for what this version cannot use. */
  static fromCloud({ id, data, isDeleted, updateTime }: PulledRow): NoteGroupEntity {
    if (!isJsonObject(data) || data.schema_version !== 1 || !isKnownType(data.entity_type)) {
      throw new Error('暂不支持此便签分组数据版本');
    }
    if (!isWhole(data, isDeleted)) throw new Error('便签分组缺少同步标识');
    const { base_revision, changed_fields, ...content } = data;
    return new NoteGroupEntity({ data: content, remoteId: id, serverRevision: updateTime, isDeleted });
  }
}

const uuid = /^[\da-f]{8}-[\da-f]{4}-[1-5][\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/;
const uuidOrNone = new RegExp(`^$|${uuid.source}`);
const positive = /^[1-9]\d*$/;

function isKnownType(type: unknown): boolean {
  return type === 'group' || type === defaultsKey || type === 'membership';
}

function isWhole(data: JsonObject, isDeleted: boolean): boolean {
  const has = (name: string, form: RegExp) => form.test(textForm(data[name]) ?? '');
  if (data.entity_type === defaultsKey) return !isDeleted && isOpaqueColor(data.color);
  if (data.entity_type === 'group') return has('uuid', uuid) && has('parent_uuid', uuidOrNone);
  return has('note_remote_id', positive) && has('group_uuid', uuidOrNone);
}

export function groupEntityStableKey(data: JsonObject): string {
  if (data.entity_type === defaultsKey) return defaultsKey;
  return data.entity_type === 'group' ? `group:${data.uuid}` : `membership:${data.note_remote_id}`;
}

export function isOpaqueColor(color: unknown): color is Color {
  return Number.isInteger(color) && Number(color) >= 0xff000000 && Number(color) <= 0xffffffff;
}

export function isValidEntityName(name: string): boolean {
  const trimmed = name.trim();
  const { length } = [...trimmed];
  return length > 0 && length <= 80 && !/\p{Cc}/u.test(trimmed);
}
