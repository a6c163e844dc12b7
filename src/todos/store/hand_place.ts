import type { JsonObject } from '../../base/text/json_object.ts';
import { TodoItem, type TodoRow } from '../../events/model/todo_item.ts';
import type { FindNextOccurrence } from '../changes/next_occurrences.ts';

// A todo that is moved by hand says beside which other one it stands, with all that the order asked of that one then.
// Numbers would not do: among todos that were never moved, and among those that earlier versions have numbered, none is
// free between two of them. So nothing but the moved todo is written, and what two devices have moved apart holds on
// both.

/** Where a todo was put by hand. */
export interface HandPlace {
  /** The other todo as it stood, which may have gone elsewhere since. */
  readonly beside: TodoItem;
  /** Below 0 before the other todo, above 0 behind it, and 0 in its place. */
  readonly step: number;
}

const orderFields: readonly (keyof TodoRow)[] = [
  ...(['id', 'remoteId', 'createdAt', 'sortOrder', 'priority', 'star'] as const),
  ...(['start', 'startTimezone', 'startTimezoneDefinition', 'allDay'] as const),
];

/**
 * The place that was chosen by hand, or null. It does not count where an earlier version has given the todo another
 * number since.
 */
export function readHandPlace({ handPlace, sortOrder }: TodoItem): HandPlace | null {
  const beside = handPlace && TodoItem.fromJson(handPlace);
  return beside?.sortOrder === sortOrder ? { beside, step: Number(handPlace?.step) || 0 } : null;
}

/** The place of a todo, for another one that takes it or comes beside it. */
export function handPlaceOf(todo: TodoItem, nextOccurrence: FindNextOccurrence): HandPlace {
  return (
    readHandPlace(todo) ?? {
      beside: todo.copyWith({ start: nextOccurrence(todo).date, recurrence: null }),
      step: 0,
    }
  );
}

/** The fields to write for a todo that is put there. */
export function atHandPlace({ beside, step }: HandPlace): Pick<TodoItem, 'sortOrder' | 'handPlace'> {
  return { sortOrder: beside.sortOrder, handPlace: { ...besideForm(beside), step } };
}

export function isSamePlace(one: HandPlace, other: HandPlace): boolean {
  return JSON.stringify(besideForm(one.beside)) === JSON.stringify(besideForm(other.beside));
}

function besideForm(beside: TodoItem): JsonObject {
  const row = beside.toJson();
  return Object.fromEntries(orderFields.flatMap(name => (row[name] ? [[name, row[name]]] : [])));
}
