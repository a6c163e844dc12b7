import {
  type Changes,
  changedFields,
  type FieldsOf,
  type StoredForm,
} from '../../base/record/record_fields.ts';
import { compareTexts } from '../../base/text/compare_texts.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { readDate } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { syncFieldsToJson } from '../../events/model/sync_record.ts';
import { type NewLabel, readLabelFields, TodoLabel } from './todo_label.ts';

type TagFields = FieldsOf<TodoTag>;
export type TagRow = StoredForm<TagFields>;

const defaultColor = 0xff9e9e9e;

export class TodoTag extends TodoLabel {
  /** When a todo was last given the tag. */
  readonly lastUsedAt: DateTime | null;

  constructor(values: NewLabel<TagFields>) {
    super(values);
    this.lastUsedAt = values.lastUsedAt ?? null;
  }

  copyWith(changes: Changes<TagFields>): TodoTag {
    return new TodoTag(changedFields<TagFields>(this, changes));
  }

  toMap(): TagRow {
    return {
      id: this.id,
      cloudId: this.cloudId,
      name: this.name,
      color: this.color,
      sortOrder: this.sortOrder,
      isSystem: this.isSystem,
      unknownCloudFields: this.unknownCloudFields && JSON.stringify(this.unknownCloudFields),
      lastUsedAt: this.lastUsedAt?.toUtc().toIso() ?? null,
      ...syncFieldsToJson(this),
    };
  }

  static fromMap(json: JsonObject): TodoTag {
    const stored: TagFields = {
      lastUsedAt: readDate(json.lastUsedAt),
      ...readLabelFields(json, defaultColor),
    };
    return new TodoTag(stored);
  }
}

export function compareTodoTags(a: TodoTag, b: TodoTag): number {
  return (
    a.sortOrder - b.sortOrder ||
    compareTexts(a.name, b.name) ||
    compareTexts(a.cloudIdOrId(), b.cloudIdOrId())
  );
}
