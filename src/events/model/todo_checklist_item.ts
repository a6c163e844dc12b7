import { type Changes, changedFields, type FieldsOf } from '../../base/record/record_fields.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { isSet, readDate, readText } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';

type ChecklistItemFields = FieldsOf<TodoChecklistItem>;

export class TodoChecklistItem {
  readonly content: string;
  readonly isCompleted: boolean;
  // Both times are instants in UTC, as `completedAt` of the todo is.
  readonly completedAt: DateTime | null;
  readonly createdAt: DateTime | null;

  constructor(values: Changes<ChecklistItemFields>) {
    this.content = values.content ?? '';
    this.isCompleted = values.isCompleted ?? false;
    this.completedAt = values.completedAt?.toUtc() ?? null;
    this.createdAt = values.createdAt?.toUtc() ?? null;
  }

  copyWith(changes: Changes<ChecklistItemFields>): TodoChecklistItem {
    return new TodoChecklistItem(changedFields<ChecklistItemFields>(this, changes));
  }

  toJson(): JsonObject {
    return {
      content: this.content,
      isCompleted: this.isCompleted,
      completedAt: this.completedAt?.toIso() ?? null,
      createdAt: this.createdAt?.toIso() ?? null,
    };
  }

  static fromJson(json: unknown): TodoChecklistItem {
    if (!isJsonObject(json)) throw new TypeError('An entry of a checklist was expected');
    return new TodoChecklistItem({
      content: readText(json.content) ?? '',
      isCompleted: isSet(json.isCompleted),
      completedAt: readDate(readText(json.completedAt)),
      createdAt: readDate(readText(json.createdAt)),
    });
  }
}
