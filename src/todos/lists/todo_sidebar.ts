import type { Services } from '../../app_state/services.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import type { Color } from '../../ui_common/look/color.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { TagPickerItem } from '../../ui_common/tags/tag_picker_item.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { currentTodoFilterKey } from '../filter/current_todo_filter.ts';
import { applyTodoFilterSelection, type TagMatchMode, type TodoFilter } from '../filter/todo_filter.ts';
import { todoAccountStoreKey } from '../store/todo_account_store.ts';
import type { TodoList } from '../store/todo_list.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';
import { countForSidebar, type SidebarCounts } from './sidebar_counts.ts';

export const quickFilterIds = ['today', 'plan', 'star', 'all', 'completed'] as const;

export interface TodoSidebarInput {
  readonly services: Services;
  /** The words for which the page searches. */
  readonly query: string;
  /** Called when something was chosen: a sheet then closes. */
  readonly onChosen?: (() => void) | undefined;
}

/** The side panel: what the page can be narrowed to, and how many todos it then shows. */
export class TodoSidebarState extends ViewState<TodoSidebarInput> {
  /** Whether a press on a tag adds it to the chosen ones. */
  isMultiple = this.filter.tagIds.length > 1;
  /** Numbers beside the entries. There are none until all todos are read. */
  counts: SidebarCounts = { quick: new Map(), lists: new Map(), tags: new Map() };

  override start(): void {
    const { services } = this.props;
    this.listen(services.get(currentTodoFilterKey), () => this.refresh());
    this.listen(services.get(todoManagerKey).revision, () => this.refresh());
    this.listen(services.get(todoAccountStoreKey).revision, () => this.refresh());
    this.listen(services.get(todoTagManagerKey).revision, () => this.refresh());
    this.refresh();
  }

  override propsChanged({ query }: TodoSidebarInput): void {
    if (query !== this.props.query) this.refresh();
  }

  get filter(): TodoFilter {
    return this.props.services.get(currentTodoFilterKey).value;
  }

  get lists(): readonly TodoList[] {
    return this.props.services.get(todoAccountStoreKey).allTodoLists;
  }

  /** All tags. Two may have one name, as two devices may have made them: each has todos of its own. */
  get tags(): readonly TagPickerItem[] {
    const { tagIds } = this.filter;
    return this.props.services.get(todoTagManagerKey).tags.map(({ id, name, color }) => ({
      ...{ key: id, label: name, color },
      count: this.counts.tags.get(id) ?? 0,
      selected: tagIds.includes(id),
    }));
  }

  choose(kind: 'quick' | 'list' | 'tag', id: string): void {
    const multiple = kind === 'tag' && this.isMultiple;
    this.change(filter => applyTodoFilterSelection(filter, kind, id, { multiple }));
    if (!multiple) this.props.onChosen?.();
  }

  /** Shows a list once it is made: what is entered next belongs there. */
  async openNewList(made: Promise<string | null>): Promise<void> {
    const id = await made;
    if (id !== null && !this.isGone) this.choose('list', id);
  }

  setMatchMode(matchMode: TagMatchMode): void {
    this.change(filter => filter.copyWith({ matchMode }));
  }

  /** Allows several tags, or only one: then the first of the chosen ones stays. */
  toggleMultiple(): void {
    this.isMultiple = !this.isMultiple;
    if (!this.isMultiple) this.change(filter => filter.copyWith({ tagIds: filter.tagIds.slice(0, 1) }));
    this.refresh();
  }

  /** Moves a list. `gap` is the place where it was let go, with the list itself still there. */
  async moveList(from: number, gap: number): Promise<void> {
    const moved = this.lists[from];
    if (!moved) return;
    const order = this.lists
      .toSpliced(from, 1)
      .toSpliced(gap > from ? gap - 1 : gap, 0, moved)
      .map(({ id }) => id);
    await this.saveLists(this.lists, list => {
      const sortOrder = order.indexOf(list.id);
      return list.sortOrder === sortOrder ? list : list.copyWith({ sortOrder });
    });
  }

  async setColor(list: TodoList, color: Color): Promise<void> {
    await this.saveLists([list], stored => stored.copyWith({ color }));
  }

  private async saveLists(lists: readonly TodoList[], change: (list: TodoList) => TodoList): Promise<void> {
    const { services } = this.props;
    await storedOrTold(services, () => services.get(todoAccountStoreKey).saveLists(lists, change));
  }

  private change(change: (filter: TodoFilter) => TodoFilter): void {
    this.props.services.get(currentTodoFilterKey).change(change);
  }

  private refresh(): void {
    const { services, query } = this.props;
    const { filter } = this;
    const todos = services.get(todoManagerKey);
    this.update(() => {
      this.isMultiple ||= filter.tagIds.length > 1;
      if (!todos.isLoaded) return;
      this.counts = countForSidebar({
        ...{ filter, query, todos, quickIds: quickFilterIds, multiple: this.isMultiple },
        tagIds: services.get(todoTagManagerKey).tags.map(({ id }) => id),
      });
    });
  }
}
