/*
 * Decides which columns the board shows, in which order and in which track. Columns pass through
 * columnsOf, inOrder and shown, and tracksOf then spreads the result. Grouping and sort live in
 * the app settings, while choice, focus, folding and the order made by hand live in the
 * arrangement that the caller passes in. Only the last distribution over tracks is kept in the
 * object itself. Changes to the arrangement are made inside update.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { TodoBoardColumnSort, TodoBoardGroupBy } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { TodoItem } from '../../events/model/todo_item.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { currentTodoFilterKey } from '../filter/current_todo_filter.ts';
import { todoAccountStoreKey } from '../store/todo_account_store.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';
import type { BoardArrangement } from './board_arrangement.ts';
import {
  type BoardColumn,
  type BoardColumnSection,
  buildListColumns,
  buildTagColumns,
  columnSections,
} from './board_columns.ts';
import { placeInTracks } from './board_tracks.ts';
import {
  applyTemporaryColumnOrder,
  moveColumnBefore,
  sortBoardColumns,
  visibleColumns,
} from './column_order.ts';

interface TodoBoardInput {
  readonly services: Services;
  readonly arrangement: BoardArrangement;
}

/** Rough heights of the head of a card and of a row, in pixels. */
const [headHeight, rowHeight] = [60, 64];

/** The columns as the user has arranged them. What they stand for and how they are sorted are settings. */
export class TodoBoardState extends ViewState<TodoBoardInput> {
  /**
   * The last distribution, with the key of the input for which it was made. Places are indexes
   * into the columns shown then, so they hold only for the same columns in the same order.
   */
  private tracks: { readonly of: string; readonly places: readonly (readonly number[])[] } | null = null;

  get chosenKeys(): ReadonlySet<string> {
    return this.props.arrangement.chosenKeys;
  }

  get focusedKey(): string | null {
    return this.props.arrangement.focusedKey;
  }

  get groupBy(): TodoBoardGroupBy {
    return this.settings.todoBoardGroupBy;
  }

  get columnSort(): TodoBoardColumnSort {
    return this.settings.todoBoardColumnSort;
  }

  columnsOf(todos: readonly TodoItem[]): readonly BoardColumn[] {
    const { services } = this.props;
    const input = { todos, filter: services.get(currentTodoFilterKey).value };
    return this.groupBy === 'tag'
      ? buildTagColumns(input, services.get(todoTagManagerKey).tags)
      : buildListColumns(input, services.get(todoAccountStoreKey).allTodoLists);
  }

  /**
   * The order made by hand is laid over the sort: the columns it names come first, and the rest
   * follow as sorted. With the order [C], the sorted columns A B C become C A B.
   */
  inOrder(columns: readonly BoardColumn[]): readonly BoardColumn[] {
    return applyTemporaryColumnOrder(
      sortBoardColumns(columns, this.columnSort),
      this.props.arrangement.order,
    );
  }

  sectionsOf({ todos }: BoardColumn, isManualOrder: boolean): readonly BoardColumnSection[] {
    const { services } = this.props;
    const { today } = services.get(deviceKey).clock;
    const { nextOccurrence } = services.get(todoManagerKey);
    return columnSections(todos, { isManualOrder, nextOccurrence, today });
  }

  /** The columns in sight, out of all in their order. */
  shown(columns: readonly BoardColumn[]): readonly BoardColumn[] {
    // The focus counts only among the visible columns. If the focused one is not there, all
    // visible ones are shown, so a key left over from a vanished column does not empty the board.
    const visible = visibleColumns(columns, this.chosenKeys);
    const focused = visible.filter(({ key }) => key === this.focusedKey);
    return focused.length > 0 ? focused : visible;
  }

  /**
   * Distributes the cards over tracks. Cards stay in their track while todos come and go: nothing jumps away from
   * whoever works with them.
   */
  tracksOf(shown: readonly BoardColumn[], count: number, query: string): readonly (readonly number[])[] {
    const { quickFilterId, listId, tagIds } = this.props.services.get(currentTodoFilterKey).value;
    const of = JSON.stringify([shown.map(({ key }) => key), count, query, quickFilterId, listId, tagIds]);
    if (this.tracks?.of !== of) {
      const heights = shown.map(({ todos }) => headHeight + Math.max(todos.length, 2) * rowHeight);
      this.tracks = { of, places: placeInTracks(heights, count) };
    }
    return this.tracks.places;
  }

  isExpanded(key: string): boolean {
    // Only folded keys are stored, so a column seen for the first time is expanded.
    return !this.props.arrangement.folded.has(key);
  }

  toggleExpanded(key: string): void {
    const { folded } = this.props.arrangement;
    this.update(() => {
      // delete returns false when the key was not in the set, which is just when it has to be
      // added.
      if (!folded.delete(key)) folded.add(key);
    });
  }

  toggleColumnFocus(key: string): void {
    const focusedKey = this.focusedKey === key ? null : key;
    this.arrange({ focusedKey });
    // Taking the focus unfolds a folded column; giving it up folds nothing back.
    if (focusedKey && !this.isExpanded(key)) this.toggleExpanded(key);
  }

  selectGrouping(todoBoardGroupBy: TodoBoardGroupBy): void {
    // Picking the current grouping again must not clear the choice, order and focus.
    if (todoBoardGroupBy === this.groupBy) return;
    this.settings.change({ todoBoardGroupBy });
    // The kept keys belong to columns of the former grouping, so they are dropped together.
    this.arrange({ chosenKeys: new Set(), order: [], focusedKey: null });
  }

  selectColumnSort(todoBoardColumnSort: TodoBoardColumnSort): void {
    this.settings.change({ todoBoardColumnSort });
    // An order made by hand would stay on top of the sorted columns and hide the new sort.
    this.arrange({ order: [] });
  }

  showAllColumns(): void {
    this.arrange({ chosenKeys: new Set() });
  }

  toggleColumnVisibility(key: string, columns: readonly BoardColumn[]): void {
    // Keys whose columns are gone fall out here. Taking away the last chosen key leaves an empty
    // set, which stands for all columns: with only A chosen, toggling A brings the others back.
    const there = columns.filter(column => this.chosenKeys.has(column.key)).map(column => column.key);
    const chosen = there.includes(key) ? there.filter(other => other !== key) : [...there, key];
    this.arrange({ chosenKeys: new Set(chosen) });
  }

  moveColumn(draggedKey: string, targetKey: string, columns: readonly BoardColumn[]): void {
    // The order is saved for all the columns passed in, so they must come in their present order.
    // A move that changes nothing still fixes that order.
    const keys = columns.map(({ key }) => key);
    this.arrange({ order: moveColumnBefore(keys, draggedKey, targetKey) });
  }

  private arrange(changes: Partial<BoardArrangement>): void {
    // Writes into the arrangement object itself, so others who hold it see the change. Fields that
    // changes does not name stay as they are.
    this.update(() => Object.assign(this.props.arrangement, changes));
  }

  private get settings() {
    return this.props.services.get(appSettingsKey);
  }
}
