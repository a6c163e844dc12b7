import type { TodoItem } from '../../events/model/todo_item.ts';

type Placed = Pick<TodoItem, 'id' | 'sortOrder'>;

/**
 * The places to store when some todos were put into another order by hand. `all` are the open ones as they stand, `moved`
 * the ids of some of them in their new order: they share the places that they had, so that the others stay where they are.
 */
export function manualOrder(all: readonly Placed[], moved: readonly string[]): ReadonlyMap<string, number> {
  const known = new Set(all.map(({ id }) => id));
  const isMoved = new Set(moved);
  const next = moved.filter(id => known.has(id)).values();
  const order = all.map(({ id }) => (isMoved.has(id) ? (next.next().value ?? id) : id));
  const places = all.map(({ sortOrder }) => sortOrder);
  // New todos all begin with the same place.
  for (let at = places.length - 2; at >= 0; at--) {
    places[at] = Math.min(places[at] ?? 0, (places[at + 1] ?? 0) - 1);
  }
  const before = new Map(all.map(({ id, sortOrder }) => [id, sortOrder]));
  return new Map(
    order.flatMap((id, at) => {
      const place = places[at] ?? 0;
      return before.get(id) === place ? [] : [[id, place] as const];
    }),
  );
}
