import type { DateTime } from '../../base/time/date_time.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { priorityColor } from '../../events/range/view_entry.ts';
import type { FindNextOccurrence } from '../../todos/changes/next_occurrences.ts';
import { todoDateLabel } from '../../todos/row/todo_date_label.ts';
import { priorityLabels } from '../../todos/store/priority_labels.ts';
import { type TodoPlace, todoPlaceOf } from '../../todos/store/todo_places.ts';
import type { Color } from '../../ui_common/look/color.ts';
import type { RowSource, SummaryRow } from './summary_row.ts';

const labelsByPriority = new Map(priorityLabels);

/**
 * The rows by the places of their todos. Of thousands, one changes at a time. On another day a todo has another place.
 */
const knownRows = new WeakMap<TodoPlace, TodoRow>();

/** Rows of open todos, what matters most first: starred ones, then by priority, then what is due next. */
export function buildTodoFocusRows(
  today: DateTime,
  openTodos: readonly TodoItem[],
  nextOccurrence: FindNextOccurrence,
): readonly SummaryRow[] {
  const rows = openTodos.map(todo => {
    const place = todoPlaceOf(todo, nextOccurrence);
    const row = knownRows.get(place) ?? new TodoRow(place, today);
    knownRows.set(place, row);
    return row;
  });
  return rows.sort((a, b) => a.rank - b.rank);
}

/** The title with how much of the checklist is done: (2/5) 整理合同. */
export function todoDisplayTitle({ title, checklist }: TodoItem): string {
  if (checklist.length === 0) return title;
  const doneCount = checklist.filter(({ isCompleted }) => isCompleted).length;
  return `(${doneCount}/${checklist.length}) ${title}`;
}

/** The place of a todo in the order, as one number, since thousands are sorted again with each tick. */
function rankOf({ todo, priority, localStart, allDay }: TodoPlace): number {
  const group = (todo.star ? 0 : 10) - priority;
  const minute = localStart && !allDay ? 1 + localStart.hour * 60 + localStart.minute : 0;
  return group * 1e12 + (localStart ? localStart.epochDay * 2000 + minute : 1e11);
}

/** The row of a todo. Its texts are worked out only when a card shows it, which few of the rows are. */
class TodoRow implements SummaryRow {
  readonly rank: number;
  readonly key: string;
  readonly source: RowSource;
  readonly trailing = '';
  readonly isStarred = false;
  readonly date = null;

  constructor(
    private readonly place: TodoPlace,
    private readonly today: DateTime,
  ) {
    this.rank = rankOf(place);
    this.key = place.todo.id;
    this.source = { kind: 'todo', id: this.key };
  }

  get title(): string {
    return todoDisplayTitle(this.place.todo);
  }

  get line(): string {
    const { todo, localStart, allDay } = this.place;
    const due = todoDateLabel(localStart, { today: this.today, allDay });
    return [labelsByPriority.get(todo.priority), due].filter(Boolean).join(' · ');
  }

  get color(): Color {
    return priorityColor(this.place.todo.priority);
  }
}
