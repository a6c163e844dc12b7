/*
 * Draws the bar above the board, where the user picks what the columns stand for, how they are
 * sorted and which are shown. The bar holds no state: it reads the current choices from the board
 * object and calls it on each press or drop. The screen and the given width decide the form of
 * each control, either laid out in full or shrunk to a dropdown. Both forms call the same methods
 * of the board, so a change in what a press does has to reach both.
 */
import CenterFocusStrongRounded from '@mui/icons-material/CenterFocusStrongRounded';
import CircleRounded from '@mui/icons-material/CircleRounded';
import CloseRounded from '@mui/icons-material/CloseRounded';
import FormatListBulletedRounded from '@mui/icons-material/FormatListBulletedRounded';
import FormatListNumberedRounded from '@mui/icons-material/FormatListNumberedRounded';
import ReorderRounded from '@mui/icons-material/ReorderRounded';
import SortByAlphaRounded from '@mui/icons-material/SortByAlphaRounded';
import TagRounded from '@mui/icons-material/TagRounded';
import ViewColumnOutlined from '@mui/icons-material/ViewColumnOutlined';
import { useRef } from 'react';
import type { TodoBoardColumnSort, TodoBoardGroupBy } from '../../app_state/enumerations.ts';
import { elementAt } from '../../ui_common/drag/under_pointer.tsx';
import { useDragSource } from '../../ui_common/drag/use_drag_source.tsx';
import { useDropTarget } from '../../ui_common/drag/use_drop_target.tsx';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { usePhoneRail } from '../../ui_common/look/use_phone_layout.tsx';
import { useCompactScreen } from '../../ui_common/look/use_screen.tsx';
import { PillChip } from '../../ui_common/rows/pill_chip.tsx';
import { DropdownField } from '../../ui_common/segments/dropdown_field.tsx';
import { ScrollEdgeRow } from '../../ui_common/segments/scroll_edge_row.tsx';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { mark } from '../by_hand/rows_by_hand.tsx';
import type { BoardColumn } from './board_columns.ts';
import styles from './board_toolbar.module.css';
import { columnDrag } from './column_drag.ts';
import { columnFilterLabel, visibleColumns } from './column_order.ts';
import type { TodoBoardState } from './todo_board.ts';

interface BoardToolbarProps {
  readonly board: TodoBoardState;
  /** All columns, in order. */
  readonly columns: readonly BoardColumn[];
  /** Width of the toolbar in pixels. */
  readonly width: number;
}

/**
 * `as const` keeps each value as a literal, and `satisfies` checks it against the grouping type
 * without widening it.
 */
const groupings = [
  { value: 'list', label: '清单', menuLabel: '按清单分列', icon: FormatListBulletedRounded },
  { value: 'tag', label: '标签', menuLabel: '按标签分列', icon: TagRounded },
] as const satisfies readonly ToolbarOption<TodoBoardGroupBy>[];

const sorts = [
  { value: 'manual', label: '默认', menuLabel: '默认排序', icon: ReorderRounded },
  { value: 'title', label: '名称', menuLabel: '按名称排序', icon: SortByAlphaRounded },
  { value: 'count', label: '数量', menuLabel: '按数量排序', icon: FormatListNumberedRounded },
] as const satisfies readonly ToolbarOption<TodoBoardColumnSort>[];

/** Lets the user choose what the columns stand for, their order, and which of them are shown. */
export function BoardToolbar({ board, columns, width }: BoardToolbarProps) {
  const isCompact = useCompactScreen();
  // The hook stands before `isCompact` on purpose. The other way round, `&&` would skip it on wide
  // screens, and React needs the same hooks in each render.
  const isPhone = !usePhoneRail() && isCompact;
  // With one column or none there is nothing to sort or hide, so those controls are left out.
  const hasSeveral = columns.length > 1;
  // Chips need more room than segments. At a width of 500 on a screen that isn't compact, the
  // choices are segments but the columns are in a dropdown; from 560 on they become chips.
  const hasRoomForChips = !isCompact && width >= 560;
  // Looked up among the present columns. If the focused one is no longer there, the button to
  // leave the focus isn't drawn.
  const focused = columns.find(({ key }) => key === board.focusedKey);
  // Both components take the same props, so the markup below needn't know which one it has. A
  // width of exactly 480 still gets segments, unless this is a phone.
  const Choice = isPhone || width < 480 ? ChoiceMenu : ChoiceSegments;
  return (
    <div className={styles.bar} style={{ width }}>
      {focused && (
        <button
          type="button"
          className={styles.focus}
          aria-label={`退出聚焦 ${focused.title}`}
          onClick={() => board.toggleColumnFocus(focused.key)}
        >
          <CenterFocusStrongRounded fontSize="inherit" />
          <span>{focused.title}</span>
          <CloseRounded fontSize="inherit" />
        </button>
      )}
      <Choice
        label="看板分列"
        options={groupings}
        value={board.groupBy}
        onChange={value => board.selectGrouping(value)}
      />
      {hasSeveral && (
        <Choice
          label="分列排序"
          options={sorts}
          value={board.columnSort}
          onChange={value => board.selectColumnSort(value)}
        />
      )}
      {hasSeveral &&
        (hasRoomForChips ? (
          <ColumnChips {...{ board, columns }} />
        ) : (
          <VisibleColumns {...{ board, columns }} />
        ))}
    </div>
  );
}

interface ToolbarOption<T> {
  readonly value: T;
  /**
   * Short text for a segment, or for the dropdown while it is closed.
   */
  readonly label: string;
  /**
   * Longer text for the open menu, where an entry has to make sense by itself.
   */
  readonly menuLabel: string;
  readonly icon: typeof TagRounded;
}

/**
 * Shared by the two forms of a choice, which is what lets the toolbar swap one for the other.
 */
interface ChoiceProps<T> {
  readonly label: string;
  readonly options: readonly ToolbarOption<T>[];
  readonly value: T;
  readonly onChange: (value: T) => void;
}

/**
 * Passes the choice on as it is, so the names of its props must stay those that the button group
 * reads.
 */
function ChoiceSegments<T>(choice: ChoiceProps<T>) {
  return (
    <div className={styles.segments}>
      <SegmentedButtonGroup {...choice} height={28} fontSize={12} />
    </div>
  );
}

/**
 * Shows the short label while closed and the long ones when open: for `count` the field reads 数量
 * and its entry 按数量排序.
 */
function ChoiceMenu<T>({ label, options, value, onChange }: ChoiceProps<T>) {
  const current = options.find(option => option.value === value);
  const entries = options.map(option => ({
    ...{ value: option.value, label: option.menuLabel, icon: option.icon },
    selected: option.value === value,
  }));
  return (
    <DropdownField
      label={current?.label ?? ''}
      semanticLabel={`${label}（${current?.label}）`}
      icon={current?.icon ?? TagRounded}
      choices={[{ entries }]}
      onChange={onChange}
      menuWidth={150}
    />
  );
}

/**
 * Stands among the column keys as a value of the same menu, so no column may have this key.
 */
const showAll = '__all__';

/**
 * Takes the place of the chips where they don't fit. Each entry shows or hides one column, and the
 * first brings all of them back.
 */
function VisibleColumns({ board, columns }: Omit<BoardToolbarProps, 'width'>) {
  // The entries below look for their column in this list by identity, so it has to hold the same
  // objects as `columns`, not copies.
  const visible = visibleColumns(columns, board.chosenKeys);
  // Compares what is shown instead of asking whether `chosenKeys` is empty, so the first entry is
  // marked whenever no column is left out.
  const isAll = visible.length === columns.length;
  const label = columnFilterLabel(columns, board.chosenKeys, board.groupBy);
  const entries = [
    { value: showAll, label: '显示全部', icon: ViewColumnOutlined, selected: isAll },
    ...columns.map(column => ({
      value: column.key,
      label: `${column.title} ${column.todos.length}`,
      icon: CircleRounded,
      iconColor: column.color,
      selected: visible.includes(column),
    })),
  ];
  return (
    <span className={styles.visible}>
      <DropdownField
        label={label}
        semanticLabel={`显示的分组（${label}）`}
        icon={ViewColumnOutlined}
        choices={[{ entries }]}
        onChange={key =>
          key === showAll ? board.showAllColumns() : board.toggleColumnVisibility(key, columns)
        }
        menuWidth={200}
        maxLines={1}
      />
    </span>
  );
}

/** A chip for each column. A press shows or hides it; dragged chips put the columns into another order for now. */
function ColumnChips({ board, columns }: Omit<BoardToolbarProps, 'width'>) {
  // One drag source and one drop target on the row serve all chips, so each has to find out which
  // chip is meant.
  const row = useRef<HTMLDivElement>(null);
  // Climbs from an element to the chip around it and finds the column by the key in `data-column`.
  // Gives null in the gaps between chips, for no element at all, and for a key that isn't among
  // the columns.
  const chipAt = (place: Element | null | undefined) => {
    const chip = place?.closest<HTMLElement>('[data-column]');
    const column = columns.find(({ key }) => key === chip?.dataset.column);
    return chip && column ? { chip, column } : null;
  };
  // The drag has the same kind and payload as that of a column card, so both speak of a column by
  // its key.
  useDragSource(row, pressed => {
    const found = chipAt(pressed);
    if (!found) return null;
    const { chip, column } = found;
    return { kind: columnDrag, payload: column.key, label: column.title, element: chip, rest: 220 };
  });
  useDropTarget(row, columnDrag, (draggedKey, point) => {
    // The target is the whole row, so the chip under the pointer is looked up anew from the point.
    // A gap, or the dragged chip itself, takes no drop.
    const found = chipAt(elementAt(point));
    if (!found || found.column.key === draggedKey) return null;
    const { chip, column } = found;
    return {
      key: column.key,
      label: `移到${column.title}之前`,
      show: () => mark(chip, styles.taking),
      // The dragged column goes before the one it is dropped on: `tag:c` dropped on the chip of
      // `tag:a` asks for `tag:c` to be moved before `tag:a`.
      run: () => board.moveColumn(draggedKey, column.key, columns),
    };
  });
  // A chip is marked only if its key was chosen. While none is chosen, all columns are shown
  // though no chip is marked, unlike in the dropdown, which marks what is shown.
  return (
    <div className={styles.chips}>
      <ScrollEdgeRow>
        <div ref={row} className={styles.row}>
          {columns.map(({ key, title, color, todos }) => (
            <Hint key={key} title="长按拖动临时排序" enterDelay={700}>
              <span data-column={key} className={styles.chip}>
                <PillChip
                  label={`${title} ${todos.length}`}
                  selected={board.chosenKeys.has(key)}
                  color={cssColor(color)}
                  onClick={() => board.toggleColumnVisibility(key, columns)}
                />
              </span>
            </Hint>
          ))}
        </div>
      </ScrollEdgeRow>
    </div>
  );
}
