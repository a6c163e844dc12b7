import { compareTexts } from '../../base/text/compare_texts.ts';
import { compareByStart } from '../../events/model/compare_by_start.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { FindNextOccurrence } from '../changes/next_occurrences.ts';
import { type TodoPlace, todoPlaceOf } from './todo_places.ts';

/** Sorts todos as all lists show them. With `isManual` the open ones stand as the user has dragged them. */
export function sortTodos(
  todos: readonly TodoItem[],
  nextOccurrence: FindNextOccurrence,
  isManual: boolean,
): readonly TodoItem[] {
  const places = todos.map(todo => todoPlaceOf(todo, nextOccurrence));
  if (!isManual) return places.sort(compareTodos).map(({ todo }) => todo);
  return places
    .map(place => {
      const { beside, step } = place.handPlace ?? { beside: place.todo, step: 0 };
      return { place, beside: todoPlaceOf(beside, nextOccurrence), step };
    })
    .sort((a, b) => compareByHand(a, b))
    .map(({ place }) => place.todo);
}

interface PlaceByHand {
  readonly place: TodoPlace;
  /** The todo itself, unless it was put beside another one. */
  readonly beside: TodoPlace;
  readonly step: number;
}

function compareByHand(a: PlaceByHand, b: PlaceByHand): number {
  if (a.place.todo.isCompleted || b.place.todo.isCompleted) return compareCompleted(a.place, b.place);
  return (
    a.place.todo.sortOrder - b.place.todo.sortOrder ||
    compareTodos(a.beside, b.beside) ||
    a.step - b.step ||
    compareTodos(a.place, b.place)
  );
}

/** Orders open todos first: what is due, then what has no date, then what is weeks ahead. */
function compareTodos(a: TodoPlace, b: TodoPlace): number {
  if (a.todo.isCompleted || b.todo.isCompleted) return compareCompleted(a, b);
  return (
    a.band - b.band ||
    compareByStart(a, b) ||
    Number(b.todo.star) - Number(a.todo.star) ||
    b.priority - a.priority ||
    compareCreation(a, b) ||
    compareTexts(b.todo.id, a.todo.id)
  );
}

/** Orders completed todos: the one that was done last comes first. */
function compareCompleted(a: TodoPlace, b: TodoPlace): number {
  return (
    Number(a.todo.isCompleted) - Number(b.todo.isCompleted) ||
    b.completedSecond - a.completedSecond ||
    b.doneDay - a.doneDay ||
    compareCreation(a, b) ||
    compareTexts(a.todo.id, b.todo.id)
  );
}

function compareCreation(a: TodoPlace, b: TodoPlace): number {
  return b.createdSecond - a.createdSecond || b.remoteNumber - a.remoteNumber;
}
