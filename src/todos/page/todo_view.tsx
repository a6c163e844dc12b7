import type { ComponentType } from 'react';
import type { TodoGroupType } from '../../app_state/enumerations.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { Color } from '../../ui_common/look/color.ts';
import type { SegmentIcon } from '../../ui_common/segments/segment.tsx';
import type { BoardArrangement } from '../board/board_arrangement.ts';
import type { UnfoldedRows } from '../row/todo_row.ts';

export interface TodoViewProps {
  readonly view: TodoGroupType;
  /** The todos that the page shows, in its order; the same list until something about it changes. */
  readonly todos: readonly TodoItem[];
  /** The words that are searched for. */
  readonly query: string;
  /** Whether the user orders the todos by hand. */
  readonly isManualOrder: boolean;
  /** Handed on to each `TodoWidget`. */
  readonly unfolded: UnfoldedRows;
  /** What is folded, and how the board is arranged. */
  readonly arrangement: BoardArrangement;
  /** The todos that are to be changed together; null while none are being chosen. Nothing is dragged meanwhile. */
  readonly selectedIds: ReadonlySet<string> | null;
  readonly onSelect: (id: string, isRange?: boolean) => void;
  /** Id of the todo that was just made, to be brought into sight. */
  readonly newId: string | null;
  /** To be called when a todo was moved by hand: otherwise the list rests for a moment after each press. */
  readonly onMoved: () => void;
  /** Told by a view that spans a fold whether it has a single column, for which one side is enough. */
  readonly onSingleColumn?: (isSingle: boolean) => void;
}

/** One of the forms in which the page shows its todos. */
export interface RegisteredTodoView {
  readonly id: TodoGroupType;
  readonly label: string;
  readonly icon: SegmentIcon;
  /** Colour of the icon in menus. */
  readonly color: Color;
  readonly View: ComponentType<TodoViewProps>;
  /** Whether the view lies on both sides of a fold, where these are wide enough. */
  readonly spansFold?: boolean;
}
