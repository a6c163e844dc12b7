import { TodoPriority } from '../../app_state/enumerations.ts';
import type { Changes, FieldsOf, StoredForm } from '../../base/record/record_fields.ts';
import { decodeJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import {
  isSet,
  readDate,
  readExactDate,
  readInteger,
  readStoredList,
  readText,
} from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { CalendarItem, changedItemFields } from './calendar_item.ts';
import {
  type PendingCloudRelations,
  readPendingRelations,
  reconcilePendingRelations,
} from './pending_relations.ts';
import { readItemFields } from './read_item_fields.ts';
import { TodoChecklistItem } from './todo_checklist_item.ts';
import { readTrackingLink, type TrackingLink, trackingLinkToJson } from './tracking_link.ts';

export type TodoFields = FieldsOf<TodoItem>;
export type TodoRow = StoredForm<TodoFields>;

/** The calendar that shows the todos. */
export const todoCategoryId = 'default_category_todo';

/** For `copyWith`: takes a todo off the calendar. */
export const noSchedule = {
  start: null,
  startTimezone: null,
  startTimezoneDefinition: null,
  end: null,
  endTimezone: null,
  endTimezoneDefinition: null,
  recurrence: null,
} as const;

export class TodoItem extends CalendarItem {
  readonly needsCloudSync: boolean;
  readonly listId: string;
  readonly tagIds: readonly string[];
  readonly pendingCloudRelations: PendingCloudRelations;
  /** For a repeating todo, ask `isCompletedFor` instead. */
  readonly isCompleted: boolean;
  /** An instant in UTC, so that it stays the same in another time zone. */
  readonly completedAt: DateTime | null;
  readonly priority: TodoPriority;
  /** All occurrences of a repeating todo up to this day are done. */
  readonly repeatOffsetDate: DateTime | null;
  readonly sortOrder: number;
  /** Beside which other todo the user has put this one by hand; see `hand_place.ts` of the todos. */
  readonly handPlace: JsonObject | null;
  readonly trackingLink: TrackingLink | null;
  readonly checklist: readonly TodoChecklistItem[];

  constructor(values: Changes<TodoFields>) {
    super(values, todoCategoryId);
    this.needsCloudSync = values.needsCloudSync ?? false;
    this.listId = values.listId ?? '';
    this.tagIds = values.tagIds ?? [];
    this.pendingCloudRelations = values.pendingCloudRelations ?? {};
    this.isCompleted = values.isCompleted ?? false;
    this.completedAt = values.completedAt?.toUtc() ?? null;
    this.priority = values.priority ?? 'none';
    this.repeatOffsetDate = values.repeatOffsetDate ? this.inStartZone(values.repeatOffsetDate) : null;
    this.sortOrder = values.sortOrder ?? 0;
    this.handPlace = values.handPlace ?? null;
    this.trackingLink = values.trackingLink ?? null;
    this.checklist = values.checklist ?? [];
  }

  copyWith(changes: Changes<TodoFields>): TodoItem {
    const fields = changedItemFields<TodoFields>(this, changes);
    const pendingCloudRelations =
      changes.pendingCloudRelations ?? reconcilePendingRelations(this.pendingCloudRelations, this, fields);
    return new TodoItem({ ...fields, pendingCloudRelations });
  }

  isCompletedFor(date = this.start): boolean {
    if (!this.recurrence) return this.isCompleted;
    return date !== null && this.repeatOffsetDate !== null && date.daysSince(this.repeatOffsetDate) <= 0;
  }

  /**
   * The sub-tasks on one day. Those of a series are open again once the day is done, but keep when they were last
   * ticked.
   */
  checklistFor(date = this.start): readonly TodoChecklistItem[] {
    if (!this.recurrence || !this.isCompletedFor(date)) return this.checklist;
    return this.checklist.map(entry => entry.copyWith({ isCompleted: entry.completedAt !== null }));
  }

  /**
   * Where a list puts the todo, on the device's clock. A repeating one stands at its next open occurrence, which the
   * caller has looked up.
   */
  localStartTime(nextDueDate: DateTime | null): DateTime | null {
    const doneDate = this.isCompleted ? this.repeatOffsetDate : null;
    return this.deviceStart(doneDate ?? (this.recurrence ? nextDueDate : this.start));
  }

  override toBriefMap(): JsonObject {
    return {
      ...super.toBriefMap(),
      type: 'todo',
      is_completed: this.isCompleted,
      priority: this.priority,
      list_id: this.listId,
    };
  }

  /** The todo as a row, with all its columns. */
  toJson(): TodoRow {
    const { exDates, ...columns } = this.toColumns();
    const hasPending = Object.keys(this.pendingCloudRelations).length > 0;
    return {
      exDates: exDates && JSON.stringify(exDates),
      needsCloudSync: this.needsCloudSync,
      listId: this.listId,
      tagIds: this.tagIds.join(','),
      pendingCloudRelations: hasPending ? JSON.stringify(this.pendingCloudRelations) : null,
      isCompleted: this.isCompleted,
      completedAt: this.completedAt?.toIso() ?? null,
      priority: TodoPriority.indexOf(this.priority),
      repeatOffsetDate: this.repeatOffsetDate?.toIso() ?? null,
      sortOrder: this.sortOrder,
      handPlace: this.handPlace && JSON.stringify(this.handPlace),
      trackingLink: this.trackingLink && JSON.stringify(trackingLinkToJson(this.trackingLink)),
      checklist: JSON.stringify(this.checklist.map(entry => entry.toJson())),
      ...columns,
    };
  }

  static fromJson(json: JsonObject): TodoItem {
    const tagIds = readText(json.tagIds);
    const stored: TodoFields = {
      needsCloudSync: isSet(json.needsCloudSync),
      listId: readText(json.listId) ?? '',
      tagIds: tagIds ? tagIds.split(',') : [],
      pendingCloudRelations: readPendingRelations(json.pendingCloudRelations),
      isCompleted: isSet(json.isCompleted),
      completedAt: readDate(json.completedAt),
      priority: TodoPriority.at(json.priority ?? 0),
      repeatOffsetDate: readExactDate(json.repeatOffsetDate),
      sortOrder: readInteger(json.sortOrder) ?? 0,
      handPlace: decodeJsonObject(json.handPlace),
      trackingLink: readTrackingLink(json.trackingLink),
      checklist: readStoredList(json.checklist)?.map(entry => TodoChecklistItem.fromJson(entry)) ?? [],
      ...readItemFields(json),
    };
    return new TodoItem(stored);
  }
}
