import { type RefObject, useContext } from 'react';
import type { Services } from '../../app_state/services.ts';
import type { Cancel } from '../../base/time/clock.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import type { Drop } from '../../ui_common/drag/drag_layer.ts';
import { useDragSource } from '../../ui_common/drag/use_drag_source.tsx';
import { useGestures } from '../../ui_common/drag/use_gestures.tsx';
import type { Point } from '../../ui_common/menus/menu_place.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { TodoRowState, type UnfoldedRows } from '../row/todo_row.ts';
import { showTodoRowMenu } from '../row/todo_row_menu.tsx';
import styles from './rows_by_hand.module.css';
import { type DraggedTodo, todoDrag } from './todo_drag.ts';
import { TodoDragCard } from './todo_drag_card.tsx';

interface RowsByHand {
  readonly groupKey: string;
  readonly tagId?: string | undefined;
  readonly todos: readonly TodoItem[];
  readonly query: string;
  readonly unfolded: UnfoldedRows;
  /** How long a finger rests on a row before it picks it up, in milliseconds. */
  readonly rest: number;
  /** Whether several todos are being chosen: none is picked up then. */
  readonly isSelecting: boolean;
  /**
   * Called instead of opening its menu when a finger rests on a row. Where the user orders by hand, only for rows that
   * cannot be moved.
   */
  readonly onHeld?: ((id: string) => void) | undefined;
  readonly isManualOrder?: boolean | undefined;
  /** Whether completed todos can be picked up, too. */
  readonly movesCompleted?: boolean | undefined;
}

/** Lets todos be picked up from an element that holds their rows. A finger that only rests on one opens its menu. */
export function usePickUpTodos(area: RefObject<HTMLElement | null>, rows: RowsByHand): void {
  const services = useContext(ServicesContext);
  const { rest, onHeld, movesCompleted = false } = rows;
  const rowAt = (pressed: EventTarget | null) => {
    if (rows.isSelecting || !(pressed instanceof Element)) return null;
    // Sub-tasks are rows of their own, and are not picked up.
    const element = pressed.closest('li');
    const todo = rows.todos.find(({ id }) => id === element?.dataset.todo);
    return element && todo ? { element, todo, canMove: movesCompleted || !todo.isCompleted } : null;
  };
  useGestures(area, ({ target, pointerType }) => {
    const row = rowAt(target);
    if (!row || row.canMove || !onHeld || pointerType === 'mouse') return null;
    return { rest, begin() {}, move() {}, end: () => onHeld(row.todo.id), cancel() {} };
  });
  useDragSource(area, pressed => {
    const row = rowAt(pressed);
    if (!row?.canMove) return null;
    const { element, todo } = row;
    const { groupKey, tagId, query, unfolded } = rows;
    return {
      kind: todoDrag,
      payload: { todo, groupKey, tagId },
      label: todo.title,
      element,
      rest,
      card: () => <TodoDragCard todo={todo} query={query} />,
      onHeld: () => {
        if (onHeld && !rows.isManualOrder) {
          onHeld(todo.id);
          return;
        }
        const row = new TodoRowState({ services, todo, unfolded, timeOnlyToday: false });
        const { left, bottom } = element.getBoundingClientRect();
        void showTodoRowMenu(services, row, { left: left + 32, top: bottom });
      },
    };
  });
}

interface DropPlace {
  readonly area: HTMLElement;
  readonly groupKey: string;
  readonly point: Point;
  /** Puts the todo before another one; null: at the end. */
  readonly place: (beforeId: string | null) => unknown;
}

/** Lets the user choose by hand between which rows of an element a todo lands. A line shows where. */
export function dropBetweenRows(
  services: Services,
  { todo, groupKey: from }: DraggedTodo,
  { area, groupKey, point, place }: DropPlace,
): Drop {
  const todos = services.get(todoManagerKey);
  const found = [...area.querySelectorAll<HTMLElement>('[data-todo]')].flatMap(row => {
    const known = todos.getTodo(row.dataset.todo ?? '');
    return known && !known.isCompleted ? { row, id: known.id, title: known.title } : [];
  });
  const next = found.find(({ row }) => {
    const { top, height } = row.getBoundingClientRect();
    return point.top < top + height / 2;
  });
  const own = from === groupKey ? found.findIndex(({ id }) => id === todo.id) : -1;
  if (own !== -1 && (next === found[own] || next === found[own + 1])) {
    return { key: 'own place', label: '留在原处', run: () => {} };
  }
  const last = found.at(-1)?.row;
  return {
    key: `before ${next?.id}`,
    label: next ? `移到${next.title}之前` : '移到最后',
    show: () => (next ? mark(next.row, styles.lineAbove) : mark(last, styles.lineBelow)),
    run: () => place(next?.id ?? null),
  };
}

/** Gives an element another look without drawing it anew. The result takes it away again. */
export function mark(element: HTMLElement | null | undefined, className = ''): Cancel {
  element?.classList.add(className);
  return () => element?.classList.remove(className);
}
