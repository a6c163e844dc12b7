import type { TodoItem } from '../../events/model/todo_item.ts';
import type { FindNextOccurrence } from '../changes/next_occurrences.ts';
import { type HandPlace, handPlaceOf, isSamePlace } from '../store/hand_place.ts';

interface MovedTodo {
  readonly id: string;
  /** Ids of the todos among which it was put, in their new order. */
  readonly order: readonly string[];
  /** Whether todos that belong between them are hidden. */
  readonly isNarrowed: boolean;
}

/**
 * The places to store when a todo was put among others by hand; `todos` are all open ones as they stand. Only the moved
 * todo gets a new place. But two neighbours that change places do so across all that is hidden between them.
 */
export function manualOrder(
  todos: readonly TodoItem[],
  { id, order, isNarrowed }: MovedTodo,
  nextOccurrence: FindNextOccurrence,
): ReadonlyMap<string, HandPlace> {
  const shown = todos.filter(todo => order.includes(todo.id));
  const [from, at] = [shown.findIndex(todo => todo.id === id), order.indexOf(id)];
  const moved = shown[from];
  if (!moved || from === at) return new Map();

  const placeOf = (todo: TodoItem) => handPlaceOf(todo, nextOccurrence);
  const passed = Math.abs(from - at) === 1 ? shown[at] : undefined;
  if (isNarrowed && passed) {
    return new Map([
      [id, placeOf(passed)],
      [passed.id, placeOf(moved)],
    ]);
  }
  const others = todos.filter(todo => todo !== moved);
  const rest = shown.toSpliced(from, 1);
  // The new place is right before the next todo, or behind the last one.
  const [next, side] = at < rest.length ? [rest[at], -1] : [rest.at(-1), 1];
  if (!next) return new Map();
  const place = placeOf(next);
  const further = others[others.indexOf(next) + side];
  const limit = further && placeOf(further);
  const step = limit && isSamePlace(limit, place) ? (limit.step + place.step) / 2 : place.step + side;
  return new Map([[id, { ...place, step }]]);
}
