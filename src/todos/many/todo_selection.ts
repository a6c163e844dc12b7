import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';

const nothing: ReadonlySet<string> = new Set();

/** The ids of the todos that are to be changed together; null while none are being chosen. */
export class TodoSelection extends ValueNotifier<ReadonlySet<string> | null> {
  constructor() {
    super(null);
  }

  /** From a row that is chosen by that, or with none yet. */
  readonly begin = (id?: string): void => {
    this.value = new Set([...(this.value ?? nothing), ...(id === undefined ? [] : [id])]);
  };

  /** Whoever takes the last one away is done. */
  readonly toggle = (id: string): void => {
    const ids = new Set(this.value);
    if (!ids.delete(id)) ids.add(id);
    this.value = ids.size > 0 ? ids : null;
  };

  toggleAll(shown: readonly TodoItem[]): void {
    const isAll = shown.length > 0 && this.value?.size === shown.length;
    if (isAll) this.value = nothing;
    else this.value = shown.length > 0 ? new Set(shown.map(({ id }) => id)) : null;
  }

  /** Nobody can mean what is out of sight. */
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
