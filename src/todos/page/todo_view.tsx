import type { ComponentType } from 'react';
import type { TodoGroupType } from '../../app_state/enumerations.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { Color } from '../../ui_common/look/color.ts';
import type { SegmentIcon } from '../../ui_common/segments/segment.tsx';
import type { BoardArrangement } from '../board/board_arrangement.ts';
import type { UnfoldedRows } from '../row/todo_row.ts';

export interface TodoViewProps {
  readonly view: TodoGroupType;
  /** What the page shows, in its order; the same list until something about it changes. */
  readonly todos: readonly TodoItem[];
  /** What is searched for. */
  readonly query: string;
  /** The user orders by hand. */
  readonly isManualOrder: boolean;
  /** For `TodoWidget`. */
  readonly unfolded: UnfoldedRows;
  /** For the board. */
  readonly arrangement: BoardArrangement;
  /** Those to be changed together; null while none are being chosen. Nothing is dragged meanwhile. */
  readonly selectedIds: ReadonlySet<string> | null;
  readonly onSelect: (id: string, isRange?: boolean) => void;
  /** Was just made, and comes into sight. */
  readonly newId: string | null;
  /** To be called when something was moved by hand: else the list rests for a moment after each press. */
  readonly onMoved: () => void;
  /** For one that spans a fold: whether it has a single column, for which one side is enough. */
  readonly onSingleColumn?: (isSingle: boolean) => void;
}

/** One of the forms in which the page shows its todos. */
export interface RegisteredTodoView {
  readonly id: TodoGroupType;
  readonly label: string;
  readonly icon: SegmentIcon;
  /** In menus. */
  readonly color: Color;
  readonly View: ComponentType<TodoViewProps>;
  /** It lies on both sides of a fold, where these are wide enough. */
  readonly spansFold?: boolean;
}
