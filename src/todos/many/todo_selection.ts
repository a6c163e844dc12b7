import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';

const nothing: ReadonlySet<string> = new Set();

/** The ids of the todos that are to be changed together; null while none are being chosen. */
export class TodoSelection extends ValueNotifier<ReadonlySet<string> | null> {
  /** The todo that was pressed last: with Shift, the next press takes all from this one on. */
  private lastId = '';

  /** `shownIds` gives the todos as they are seen, from the first to the last. */
  constructor(private readonly shownIds: () => readonly string[] = () => []) {
    super(null);
  }

  /** Begins to choose, with the named todo or with none yet. */
  readonly begin = (id?: string): void => {
    this.lastId = id ?? '';
    this.value = new Set([...(this.value ?? nothing), ...(id === undefined ? [] : [id])]);
  };

  /** Chooses a todo, or takes it away. Whoever takes the last one away is done. */
  readonly toggle = (id: string, isRange = false): void => {
    const ids = new Set(this.value);
    const shown = isRange ? this.shownIds() : [];
    const ends = [shown.indexOf(this.lastId), shown.indexOf(id)];
    const isKnown = !ends.includes(-1);
    if (isKnown) for (const other of shown.slice(Math.min(...ends), Math.max(...ends) + 1)) ids.add(other);
    else if (!ids.delete(id)) ids.add(id);
    this.lastId = id;
    this.value = ids.size > 0 ? ids : null;
  };

  toggleAll(shown: readonly TodoItem[]): void {
    const isAll = shown.length > 0 && this.value?.size === shown.length;
    if (isAll) this.value = nothing;
    else this.value = shown.length > 0 ? new Set(shown.map(({ id }) => id)) : null;
  }

  /** Drops todos that are not shown any more: nobody can mean what is out of sight. */
  keepShown(shown: readonly TodoItem[]): void {
    if (!this.value || this.value.size === 0) return;
    const ids = new Set(shown.map(({ id }) => id));
    const kept = [...this.value].filter(id => ids.has(id));
    if (kept.length < this.value.size) this.value = new Set(kept);
  }

  end(): void {
    this.value = null;
  }
}
