import CheckCircleRounded from '@mui/icons-material/CheckCircleRounded';
import DragIndicatorRounded from '@mui/icons-material/DragIndicatorRounded';
import ExpandMoreRounded from '@mui/icons-material/ExpandMoreRounded';
import PlaceOutlined from '@mui/icons-material/PlaceOutlined';
import RadioButtonUncheckedRounded from '@mui/icons-material/RadioButtonUncheckedRounded';
import RepeatRounded from '@mui/icons-material/RepeatRounded';
import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import StarRounded from '@mui/icons-material/StarRounded';
import Collapse from '@mui/material/Collapse';
import { memo, type ReactNode, useContext, useId } from 'react';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { priorityColor } from '../../events/range/view_entry.ts';
import { TodoCompletionToggle } from '../../events/todo_toggle/todo_completion_toggle.tsx';
import texts from '../../ui_common/cards/spoken.module.css';
import { cssColor } from '../../ui_common/look/color.ts';
import type { Point } from '../../ui_common/menus/menu_place.ts';
import { HighlightedText } from '../../ui_common/rows/highlighted_text.tsx';
import { RowButton } from '../../ui_common/rows/row_button.tsx';
import { SelectionBox } from '../../ui_common/selection/selection_box.tsx';
import { useDragToSort } from '../../ui_common/sorting/use_drag_to_sort.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { SwipeCell } from '../../ui_common/swipe/swipe_cell.tsx';
import { LabelChip } from '../../ui_common/tags/label_chip.tsx';
import type { TodoViewProps } from '../page/todo_view.tsx';
import { showTagEditor } from '../tags/show_tag_editor.tsx';
import { spokenTones, TodoRowState, type UnfoldedRows } from './todo_row.ts';
import { completingActions, editingActions, showTodoRowMenu } from './todo_row_menu.tsx';
import styles from './todo_widget.module.css';

interface TodoWidgetProps {
  readonly todo: TodoItem;
  /** What is searched for. */
  readonly query: string;
  /** One map for all rows of a page. */
  readonly unfolded: UnfoldedRows;
  /** For narrow columns. */
  readonly dense?: boolean | undefined;
  /**
   * Only handed on to the row state; the markup does not read it. Left out, it counts as false.
   */
  readonly timeOnlyToday?: boolean | undefined;
  /** It can be picked up, and shows where. */
  readonly hasHandle?: boolean | undefined;
  /** While several are being chosen: whether this one is. A press then calls `onSelect`. */
  readonly selected?: boolean | undefined;
  readonly onSelect?: TodoViewProps['onSelect'] | undefined;
}

/** A todo in a list, drawn anew only when something about this very todo has changed. */
export const TodoWidget = memo(function TodoWidget(props: TodoWidgetProps) {
  const { query, unfolded, dense = false, timeOnlyToday = false, hasHandle, selected, onSelect } = props;
  const services = useContext(ServicesContext);
  const row = useViewState(TodoRowState, { services, todo: props.todo, unfolded, timeOnlyToday });
  const { todo, tags } = row;
  const { id, title, checklist, description, location, star, isCompleted } = todo;
  // Being present is what counts: `selected={false}` is a row that can be chosen but is not, and
  // it has no swiping and no menu either.
  const isSelecting = selected !== undefined;
  const look = [
    styles.row,
    dense && styles.dense,
    isCompleted && styles.done,
    isSelecting && styles.selecting,
  ];
  // Ties the title button to the facts, which lie outside it, so that they are read out as its
  // description. The element is made once and placed in one of two spots, depending on `dense`.
  // When `Facts` draws nothing, the id points to no element and is ignored.
  const factsId = useId();
  const facts = <Facts id={factsId} row={row} />;

  return (
    <li
      className={look.filter(Boolean).join(' ')}
      data-todo={id}
      data-row={id}
      onContextMenu={event => {
        // Comes before the check for selecting, so the browser's own menu stays away in that mode
        // too, even though nothing opens in its place.
        event.preventDefault();
        if (isSelecting) return;
        const point = { left: event.clientX, top: event.clientY };
        // Has to happen during the event, because `currentTarget` is empty once the event is over.
        // If the point is on no tag, `tagIdAt` gives undefined, which matches no tag id, and the
        // menu of the row opens instead of the tag editor.
        const tag = tags.find(({ id }) => id === tagIdAt(event.currentTarget, point));
        void (tag ? showTagEditor(services, tag) : showTodoRowMenu(services, row, point));
      }}
    >
      <Swipeable row={row} isSelecting={isSelecting}>
        <div className={styles.main}>
          <span className={styles.lead}>
            {isSelecting ? (
              <SelectionBox isSelected={selected} className={styles.box} />
            ) : (
              hasHandle && <DragIndicatorRounded className={styles.handle} />
            )}
          </span>
          <span className={styles.tick}>
            <TodoCompletionToggle
              todoId={id}
              completedFallback={isCompleted}
              iconSize={dense ? 18 : 20}
              minTouchSize={dense ? 32 : 40}
              tabIndex={-1}
            />
          </span>
          {checklist.length > 0 && (
            <button
              type="button"
              tabIndex={-1}
              className={styles.fold}
              aria-label="子任务"
              aria-expanded={row.isUnfolded}
              onClick={() => row.toggleFold()}
            >
              <ExpandMoreRounded className={styles.foldIcon} />
            </button>
          )}
          <div className={styles.texts}>
            <RowButton
              tabIndex={-1}
              data-main
              className={styles.open}
              aria-pressed={selected}
              aria-describedby={factsId}
              aria-keyshortcuts={hasHandle ? 'Alt+Enter' : undefined}
              onClick={event =>
                isSelecting ? onSelect?.(id, event.shiftKey) : row.open(event.currentTarget)
              }
            >
              <span className={styles.title} style={{ WebkitLineClamp: row.titleLines }}>
                <HighlightedText text={title} query={query} />
              </span>
            </RowButton>
            {dense ? (
              star && <StarRounded className={styles.starMark} titleAccess="星标" />
            ) : (
              <>
                <button
                  type="button"
                  tabIndex={-1}
                  className={styles.star}
                  aria-label={star ? '取消星标' : '星标'}
                  aria-pressed={star}
                  onClick={() => row.toggleStar()}
                >
                  {star ? <StarRounded fontSize="inherit" /> : <StarBorderRounded fontSize="inherit" />}
                </button>
                {facts}
              </>
            )}
          </div>
        </div>
        {dense && facts}
        {(description || location) && (
          <p className={styles.details}>
            <span className={styles.description}>
              <HighlightedText text={description ?? ''} query={query} />
            </span>
            {location && (
              <span className={styles.place}>
                <PlaceOutlined />
                <span>{location}</span>
              </span>
            )}
          </p>
        )}
        {tags.length > 0 && (
          <div className={styles.tags}>
            {tags.map(tag => (
              <span key={tag.id} data-tag={tag.id}>
                <LabelChip label={tag.name} color={tag.color} compact={dense} />
              </span>
            ))}
          </div>
        )}
        {checklist.length > 0 && (
          <Collapse in={row.isUnfolded} timeout={260} mountOnEnter unmountOnExit>
            <SubTasks row={row} query={query} />
          </Collapse>
        )}
      </Swipeable>
    </li>
  );
});

interface SwipeableProps {
  readonly row: TodoRowState;
  readonly isSelecting: boolean;
  readonly children: ReactNode;
}

function Swipeable({ row, isSelecting, children }: SwipeableProps) {
  const body = <div className={styles.body}>{children}</div>;
  if (isSelecting) return body;
  return (
    <SwipeCell startActions={() => editingActions(row)} endActions={() => completingActions(row)}>
      {body}
    </SwipeCell>
  );
}

/** The tag at this point. What opens the todo lies over the tags and gets the press. */
function tagIdAt(row: HTMLElement, { left, top }: Point): string | undefined {
  const tags = [...row.querySelectorAll<HTMLElement>('[data-tag]')];
  return tags.find(tag => {
    const box = tag.getBoundingClientRect();
    return left >= box.left && left <= box.right && top >= box.top && top <= box.bottom;
  })?.dataset.tag;
}

/** Facts beside the title: how far the todo is, whether it repeats, when it is due. */
function Facts({ id, row }: { readonly id: string; readonly row: TodoRowState }): ReactNode {
  const { checklist, recurrence } = row.todo;
  // `date.tone` is used twice, as the class of the date and as the key into `spokenTones`, so that
  // the tone is there as words and not only as a look. A new tone needs an entry in both.
  const { date } = row;
  if (checklist.length === 0 && !recurrence && !date) return null;
  // Counts finished sub tasks for the text: two of three done reads 2/3. With an empty checklist
  // the count is 0 and is not shown.
  const doneCount = checklist.filter(({ isCompleted }) => isCompleted).length;
  return (
    <span id={id} className={styles.facts}>
      {checklist.length > 0 && (
        <span>
          {doneCount}/{checklist.length}
        </span>
      )}
      {recurrence && <RepeatRounded className={styles.repeat} titleAccess="重复" />}
      {date && (
        <span className={styles[date.tone]}>
          <span className={texts.heard}>{spokenTones[date.tone]}</span>
          {date.text}
        </span>
      )}
    </span>
  );
}

interface SubTasksProps {
  readonly row: TodoRowState;
  readonly query: string;
}

/**
 * Sub tasks are known only by their place in the checklist: ticking and moving pass places, and
 * the key is the place as well. After a move React therefore keeps the elements and fills them
 * with other texts, so an element must not hold state of its own about a sub task.
 */
function SubTasks({ row, query }: SubTasksProps) {
  const { checklist, isCompleted: isReadOnly, priority } = row.todo;
  // The same props go on every handle, so a handle does not say which place it belongs to; the
  // hook reports both places when something is moved. A checklist with a single entry gets no
  // handle, as there is nothing to sort.
  const drag = useDragToSort((from, to) => row.moveSubTask(from, to));
  return (
    <ul className={styles.subTasks} aria-label="子任务">
      {checklist.map(({ content, isCompleted }, place) => {
        // Needs its capital letter: JSX would take a lower-case name for an HTML tag instead of
        // this variable.
        const Icon = isCompleted ? CheckCircleRounded : RadioButtonUncheckedRounded;
        return (
          <li
            // biome-ignore lint/suspicious/noArrayIndexKey: several may have the same text.
            key={place}
            className={isCompleted ? `${styles.subTask} ${styles.subTaskDone}` : styles.subTask}
          >
            {/* biome-ignore lint/a11y/useSemanticElements: the browser's own box cannot be drawn as a circle. */}
            <button
              type="button"
              role="checkbox"
              tabIndex={-1}
              className={styles.subTaskTick}
              aria-checked={isCompleted}
              aria-label={content}
              disabled={isReadOnly}
              style={{ color: cssColor(priorityColor(priority)) }}
              onClick={() => row.toggleSubTask(place)}
            >
              <Icon fontSize="inherit" />
            </button>
            <span className={styles.subTaskText}>
              <HighlightedText text={content} query={query} />
            </span>
            {!isReadOnly && checklist.length > 1 && (
              <button
                type="button"
                tabIndex={-1}
                className={styles.subTaskHandle}
                aria-label="拖动排序"
                {...drag}
              >
                <DragIndicatorRounded fontSize="inherit" />
              </button>
            )}
          </li>
        );
      })}
    </ul>
  );
}
