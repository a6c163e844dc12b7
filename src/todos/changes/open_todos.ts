import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { sortTodos } from '../store/compare_todos.ts';
import type { NextOccurrences } from './next_occurrences.ts';

/** The open todos in the order of lists, sorted when somebody asks and something has changed. */
export class OpenTodos {
  private sorted: readonly TodoItem[] = [];
  private readonly changedIds = new Set<string>();
  private isManual = false;
  private validity: object | null = null;

  constructor(
    private readonly stored: (id: string) => TodoItem | undefined,
    private readonly occurrences: NextOccurrences,
    private readonly settings: Pick<AppSettings, 'todoCustomSortEnabled'>,
  ) {}

  /** To be called for every todo that was changed or deleted. */
  noteChange(id: string): void {
    this.changedIds.add(id);
  }

  get list(): readonly TodoItem[] {
    const isManual = this.settings.todoCustomSortEnabled;
    const validity = this.occurrences.validity();
    if (this.changedIds.size === 0 && isManual === this.isManual && validity === this.validity) {
      return this.sorted;
    }
    // Sorting is fast when most of the list is in order already.
    const inOrder = this.sorted.filter(({ id }) => !this.changedIds.has(id));
    const changed = [...this.changedIds].flatMap(id => this.stored(id) ?? []);
    const open = [...inOrder, ...changed.filter(({ isCompleted }) => !isCompleted)];
    this.sorted = sortTodos(open, this.occurrences.of, isManual);
    this.changedIds.clear();
    [this.isManual, this.validity] = [isManual, validity];
    return this.sorted;
  }
}
