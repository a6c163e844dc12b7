import AddRounded from '@mui/icons-material/AddRounded';
import CloseFullscreenRounded from '@mui/icons-material/CloseFullscreenRounded';
import DragIndicatorRounded from '@mui/icons-material/DragIndicatorRounded';
import ExpandMoreRounded from '@mui/icons-material/ExpandMoreRounded';
import InboxOutlined from '@mui/icons-material/InboxOutlined';
import MoreHorizRounded from '@mui/icons-material/MoreHorizRounded';
import OpenInFullRounded from '@mui/icons-material/OpenInFullRounded';
import UnfoldLessRounded from '@mui/icons-material/UnfoldLessRounded';
import UnfoldMoreRounded from '@mui/icons-material/UnfoldMoreRounded';
import Collapse from '@mui/material/Collapse';
import { type CSSProperties, useContext, useRef } from 'react';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { useDragSource } from '../../ui_common/drag/use_drag_source.tsx';
import { useDropTarget } from '../../ui_common/drag/use_drop_target.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { dropBetweenRows, mark, usePickUpTodos } from '../by_hand/rows_by_hand.tsx';
import { todoDrag } from '../by_hand/todo_drag.ts';
import { useDroppedTodo } from '../by_hand/use_dropped_todo.tsx';
import { createTodoFor } from '../page/create_todo.ts';
import type { TodoViewProps } from '../page/todo_view.tsx';
import { DenseTodoRows } from '../row/dense_todo_rows.tsx';
import styles from './board_column_card.module.css';
import type { BoardColumn, BoardColumnSection } from './board_columns.ts';
import { columnDrag } from './column_drag.ts';
import { ColumnDragCard } from './column_drag_card.tsx';
import { canDropTodoOnColumn, dropHint, moveTodoToColumn } from './drop_on_column.ts';
import type { TodoBoardState } from './todo_board.ts';

interface BoardColumnCardProps extends Omit<TodoViewProps, 'view' | 'todos' | 'arrangement'> {
  readonly board: TodoBoardState;
  readonly column: BoardColumn;
  /** All columns, in order. */
  readonly columns: readonly BoardColumn[];
  /**
   * Changes the frame and the focus action, and on a phone brings back the row of buttons in place
   * of the menu.
   */
  readonly isFocused: boolean;
  /** Whether the card begins at the top, where it is seen at once. */
  readonly isFirst: boolean;
  readonly isPhone: boolean;
}

export function BoardColumnCard(props: BoardColumnCardProps) {
  const {
    board,
    column,
    isFocused,
    isFirst,
    isPhone,
    isManualOrder,
    query,
    unfolded,
    selectedIds,
    onSelect,
  } = props;
  const { key, title, color, todos } = column;
  const card = useRef<HTMLElement>(null);
  const body = useRef<HTMLDivElement>(null);
  // Worked out once for each render and used twice: for the rows below and for the picture of the
  // column while it is dragged.
  const sections = board.sectionsOf(column, isManualOrder);
  const { revealed, onDropped } = useDroppedTodo(props);
  useHands(card, body, sections, { ...props, onDropped });

  return (
    <section
      ref={card}
      className={`${styles.card} ${isFocused ? styles.focused : ''}`}
      style={{ '--column': cssColor(color) } as CSSProperties}
      aria-label={title}
    >
      <header className={styles.head}>
        <span className={styles.dot} />
        <h2 className={styles.title}>{title}</h2>
        <span className={styles.count}>{todos.length}</span>
        <ColumnActions
          {...{ board, column, isFocused }}
          hasHandle={column.reorderable && selectedIds === null}
          isMenu={isPhone && !isFocused}
        />
      </header>
      <p className={styles.columnHint}>松手后插入到当前分组前</p>
      <div ref={body}>
        <Collapse in={board.isExpanded(key)} timeout={220} mountOnEnter unmountOnExit>
          {sections.length === 0 && (
            <>
              <div className={styles.nothing}>
                <EmptyState look="section" icon={InboxOutlined} text="暂无任务" />
              </div>
              <div className={styles.dropHint}>
                <EmptyState look="section" icon={InboxOutlined} text={dropHint(column)} />
              </div>
            </>
          )}
          {sections.map((section, place) => {
            // Columns and sections are folded through the same `toggleExpanded`, so the key of the
            // column goes in front. The section 已完成 of the list `work` becomes `work::已完成`, and
            // folding it leaves the section of that name in other columns open.
            const sectionKey = `${key}::${section.title}`;
            // A section without a title gets no heading, and so no button to unfold it. It
            // therefore counts as expanded whatever the board says.
            const isExpanded = section.title === '' || board.isExpanded(sectionKey);
            return (
              <div key={section.title}>
                {section.title !== '' && (
                  <h3 className={styles.section}>
                    <button
                      type="button"
                      aria-expanded={isExpanded}
                      onClick={() => board.toggleExpanded(sectionKey)}
                    >
                      <ExpandMoreRounded />
                      {section.title}
                      <span>{section.todos.length}</span>
                    </button>
                  </h3>
                )}
                <Collapse in={isExpanded} timeout={220} mountOnEnter unmountOnExit>
                  <DenseTodoRows
                    todos={section.todos}
                    {...{ query, unfolded, selectedIds, onSelect }}
                    ahead={500}
                    revealed={revealed}
                    drawnAtOnce={isFirst && place < 2 ? 12 : 0}
                    className={styles.rows}
                  />
                </Collapse>
              </div>
            );
          })}
        </Collapse>
      </div>
    </section>
  );
}

/**
 * Taken from the hook's own signature, so that the refs given to `useHands` fit wherever they are
 * passed on.
 */
type ElementRef = Parameters<typeof useDropTarget>[0];

/**
 * Adds the one callback that the card makes itself instead of getting it from its parent.
 */
interface Hands extends BoardColumnCardProps {
  /**
   * Called once the move has succeeded. A move that fails rejects its promise, and this is then
   * skipped.
   */
  readonly onDropped: (id: string) => void;
}

/** Lets todos be dropped on a column or, where the user orders by hand, between its rows, and columns before others. */
function useHands(
  card: ElementRef,
  body: ElementRef,
  sections: readonly BoardColumnSection[],
  { board, column, columns, isManualOrder, query, unfolded, onDropped, selectedIds }: Hands,
) {
  const services = useContext(ServicesContext);
  const { key, kind, title, entityId, todos, reorderable } = column;
  // `entityId` can also be the id of a list, so it is passed on as a tag only for a tag column:
  // `tag:a` gives `a`, while the column of the list `work` gives undefined.
  const tagId = kind === 'tag' ? (entityId ?? undefined) : undefined;
  // Null means that no selection is under way. An empty selection still counts as selecting.
  const isSelecting = selectedIds !== null;
  usePickUpTodos(card, { groupKey: key, tagId, todos, query, unfolded, rest: 220, isSelecting });
  useDragSource(card, pressed => {
    if (!card.current || !pressed.closest(`.${styles.handle}`)) return null;
    return {
      kind: columnDrag,
      payload: key,
      label: title,
      element: card.current,
      rest: 220,
      card: () => <ColumnDragCard {...{ column, sections, query }} />,
    };
  });

  // `reorderable` is that of the column being dropped on, not of the dragged one. Columns such as
  // 未分组 have it false, so nothing can be put before them here. A column dropped on itself is
  // turned down too.
  useDropTarget(card, columnDrag, draggedKey =>
    reorderable && draggedKey !== key
      ? {
          key,
          label: `移到${title}之前`,
          show: () => mark(card.current, styles.takingColumn),
          run: () => board.moveColumn(draggedKey, key, columns),
        }
      : null,
  );
  useDropTarget(card, todoDrag, dragged =>
    canDropTodoOnColumn(dragged, column, isManualOrder)
      ? {
          key,
          label: `移到${title}`,
          show: () => mark(card.current, styles.takingTodo),
          run: () => moveTodoToColumn(services, dragged, column, null).then(() => onDropped(dragged.todo.id)),
        }
      : null,
  );
  useDropTarget(body, todoDrag, (dragged, point) => {
    const area = body.current;
    const hasOpen = todos.some(({ isCompleted }) => !isCompleted);
    // `true` can stand for `isManualOrder` in the last test, because the test before it has
    // already ruled out the other case.
    if (!area || !isManualOrder || !hasOpen || !canDropTodoOnColumn(dragged, column, true)) return null;
    return dropBetweenRows(services, dragged, {
      ...{ area, groupKey: key, point },
      place: beforeId =>
        moveTodoToColumn(services, dragged, column, beforeId).then(() => onDropped(dragged.todo.id)),
    });
  });
}

interface ColumnActionsProps {
  readonly board: TodoBoardState;
  readonly column: BoardColumn;
  readonly isFocused: boolean;
  /**
   * Counts only for the row of buttons. The menu has no handle, so a column can't be dragged by
   * its card while the menu is shown.
   */
  readonly hasHandle: boolean;
  /** Whether a menu takes the place of the buttons, for which there is no room. */
  readonly isMenu: boolean;
}

/**
 * One description serves both forms: the buttons show `icon` and `tooltip`, the menu shows
 * `label`.
 */
interface ColumnAction {
  readonly icon: typeof AddRounded;
  /**
   * Also the React key of the button, so no two actions of a column may share it.
   */
  readonly tooltip: string;
  /** Text of the action in the menu. */
  readonly label: string;
  readonly run: () => void;
}

function ColumnActions({ board, column, isFocused, hasHandle, isMenu }: ColumnActionsProps) {
  const services = useContext(ServicesContext);
  const { key, acceptsDrops, newTodo } = column;
  const isExpanded = board.isExpanded(key);
  const create: ColumnAction = {
    icon: AddRounded,
    tooltip: '在该分组中新建待办',
    label: '新建待办',
    run: () => createTodoFor(services, newTodo),
  };
  const actions: readonly ColumnAction[] = [
    ...(acceptsDrops ? [create] : []),
    {
      icon: isFocused ? CloseFullscreenRounded : OpenInFullRounded,
      tooltip: isFocused ? '退出聚焦' : '放大聚焦当前分组',
      label: isFocused ? '退出聚焦' : '聚焦分组',
      run: () => board.toggleColumnFocus(key),
    },
    {
      icon: isExpanded ? UnfoldLessRounded : UnfoldMoreRounded,
      tooltip: isExpanded ? '收起分组内容' : '展开分组内容',
      label: isExpanded ? '收起内容' : '展开内容',
      // Toggles the key of the column itself, which the `Collapse` around all its sections reads.
      // The folding of each section is kept under its own key.
      run: () => board.toggleExpanded(key),
    },
  ];

  async function openMenu(button: HTMLElement): Promise<void> {
    // Each action is its own value, so the menu gives back the very object whose `run` is to be
    // called, with no lookup by id.
    const entries = actions.map(action => ({ ...action, value: action }));
    const chosen = await services.get(presenterKey).showAnchoredMenu([{ entries }], button, { width: 160 });
    // Without a choice there is nothing to run, and the menu just closes.
    chosen?.run();
  }

  if (isMenu) {
    return (
      <CvAppBarActionButton
        icon={<MoreHorizRounded fontSize="inherit" />}
        tooltip="分组操作"
        size={26}
        iconSize={16}
        className={styles.action ?? ''}
        onClick={event => openMenu(event.currentTarget)}
      />
    );
  }
  // The handle does nothing when clicked. It is there for its class, by which the drag source on
  // the card recognises a press that may move the column.
  return (
    <div className={styles.actions}>
      {hasHandle && (
        <CvAppBarActionButton
          icon={<DragIndicatorRounded fontSize="inherit" />}
          tooltip="拖动排序"
          aria-keyshortcuts="Alt+Enter"
          size={26}
          iconSize={16}
          className={styles.handle ?? ''}
          onClick={() => {}}
        />
      )}
      {actions.map(({ icon: Icon, tooltip, run }) => (
        <CvAppBarActionButton
          key={tooltip}
          icon={<Icon />}
          tooltip={tooltip}
          size={26}
          iconSize={14}
          className={styles.action ?? ''}
          onClick={run}
        />
      ))}
    </div>
  );
}
