import { areLoaded } from '../../app_state/data_store.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { changeEffectsKey, type StoredChange } from '../../app_state/effects.ts';
import type { TodoGroupType } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { noUsageEvents, usageEventsKey } from '../../app_state/usage_events.ts';
import { Debouncer } from '../../base/async/debouncer.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { type SearchedPage, sayFound, searchedPagesKey } from '../../ui_common/pages/searched_page.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { BoardArrangement } from '../board/board_arrangement.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { currentTodoFilterKey } from '../filter/current_todo_filter.ts';
import { describeTodoFilter, isTodoFilterRefined } from '../filter/describe_todo_filter.ts';
import { selectTodos } from '../filter/select_todos.ts';
import type { TodoFilter } from '../filter/todo_filter.ts';
import { TodoSelection } from '../many/todo_selection.ts';
import type { UnfoldedRows } from '../row/todo_row.ts';
import { groupTodosByPriority } from '../store/group_todos.ts';
import { todoAccountStoreKey } from '../store/todo_account_store.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';
import { QuickInput } from './quick_input.ts';
import { shownGroups } from './todo_groups.ts';
import { seedWelcomeTips } from './welcome_tips.ts';

interface TodoPageInput {
  readonly services: Services;
  /** Ids of all views. */
  readonly viewIds: readonly TodoGroupType[];
  readonly isOnPhone: boolean;
}

/** Milliseconds after a press on a row in which nothing moves: the next press is meant for what is seen there now. */
const restAfterPress = 2000;
const restAfterKey = 200;

/** The todos that the filter and a search select, and how they are shown. */
export class TodoPageState extends ViewState<TodoPageInput> implements SearchedPage {
  /** Rises with each change, for whoever searches the page from outside it. */
  readonly changes = new RevisionCounter();
  /** The todos that are shown, in their order; another list whenever something about it has changed. */
  todos: readonly TodoItem[] = [];
  /** Whether all todos are read. Until then nobody knows whether there are none. */
  isLoaded = false;
  searchText = '';
  /** The words for which `todos` were selected. */
  query = '';
  isSearchOpen = false;
  isSidebarFolded = false;
  sidebarWidth = this.settings.todoSidebarWidth;
  readonly unfolded: UnfoldedRows = new Map();
  readonly arrangement = new BoardArrangement();
  readonly quickInput = new QuickInput(this.props.services);
  readonly selection = new TodoSelection(() =>
    shownGroups(this.props.services, this.viewId, this.todos).flatMap(({ todos }) =>
      todos.map(({ id }) => id),
    ),
  );
  /** Id of the todo that the user has just made, until it was brought into sight. */
  newId: string | null = null;
  /** Number of todos in other lists and tags, while nothing is shown here. */
  elsewhere = 0;

  private readonly clock = this.props.services.get(deviceKey).clock;
  private readonly reloadAfterPress = new Debouncer(this.clock, restAfterPress, () => this.reload());
  private readonly reloadAfterKey = new Debouncer(this.clock, restAfterKey, () => this.reload());

  override start(): void {
    const { services } = this.props;
    const todos = services.get(todoManagerKey);
    this.listen(todos.revision, () => {
      // Where the todos could not be read at first, a later change says that they are here.
      if (!this.isLoaded) void this.showLoaded();
      if (!this.reloadAfterPress.isWaiting) this.reload();
    });
    this.listen(services.get(currentTodoFilterKey), () => this.reload());
    this.listen(services.get(todoAccountStoreKey).revision, () => this.reload());
    this.listen(services.get(todoTagManagerKey).revision, () => this.reload());
    this.listen(services.get(appSettingsKey).settingsChanges, () => this.reload());
    this.listen(this.selection, () => this.update());
    const effects = services.get(changeEffectsKey);
    this.own(effects.join({ stored: (kind, changes) => kind === 'todo' && this.showNew(changes) }));
    this.listen(services.get(formDraftsKey).replaced, () => this.quickInput.readDraft());
    this.own(services.get(searchedPagesKey).show(this));
    this.own(() => {
      this.reloadAfterPress.cancel();
      this.reloadAfterKey.cancel();
    });
    this.reload();
    if (!this.isLoaded) void this.showLoaded();
  }

  get viewId(): TodoGroupType {
    const { todoGroupType } = this.settings;
    return this.props.viewIds.includes(todoGroupType) ? todoGroupType : 'priority';
  }

  get isManualOrder(): boolean {
    return this.settings.todoCustomSortEnabled;
  }

  /** Says what the list is narrowed to, beyond its title; null when it is not. */
  get summary(): string | null {
    const { services } = this.props;
    const { filter } = this;
    if (!isTodoFilterRefined(filter, this.searchText.trim())) return null;
    const names = { accounts: services.get(todoAccountStoreKey), tags: services.get(todoTagManagerKey) };
    return describeTodoFilter(filter, this.searchText.trim(), names);
  }

  clearRefinements(): void {
    this.searchText = '';
    this.showAllLists();
    this.reload();
  }

  /** Names what is listed: another list begins at its top. */
  get scope(): string {
    const { quickFilterId, listId, tagIds, matchMode } = this.filter;
    return JSON.stringify([this.viewId, quickFilterId, listId, tagIds, matchMode, this.query]);
  }

  /** Called when the views have had their chance to bring the new todo into sight. */
  forgetNew(id: string | null): void {
    if (id === null || id !== this.newId) return;
    this.update(() => {
      this.newId = null;
    });
  }

  get isInList(): boolean {
    return this.filter.listId !== null;
  }

  /** Shows the todos of all lists and tags. The search stays as it is. */
  showAllLists(): void {
    this.changeFilter({ listId: null, tagIds: [] });
  }

  selectView(group: TodoGroupType): void {
    if (group === this.viewId) return;
    this.usage.record('switch_todo_group', { group });
    this.settings.change({ todoGroupType: group });
    this.reload();
  }

  toggleSortMode(): void {
    const isManual = !this.isManualOrder;
    this.settings.change({ todoCustomSortEnabled: isManual });
    this.reload();
    const manual =
      this.viewId === 'quadrant'
        ? '已进入手动排序：象限内拖动排序，跨象限拖动修改优先级'
        : '已进入手动排序，长按可拖拽调整顺序';
    this.props.services.get(toastCenterKey).showOverlayToast(isManual ? manual : '已切换为自动排序');
  }

  toggleSidebar(): void {
    this.update(() => {
      this.isSidebarFolded = !this.isSidebarFolded;
    });
  }

  resizeSidebar(width: number): void {
    this.update(() => {
      this.sidebarWidth = width;
    });
  }

  keepSidebarWidth(): void {
    this.settings.change({ todoSidebarWidth: this.sidebarWidth });
  }

  toggleSearch(): void {
    if (!this.isSearchOpen)
      this.usage.record('client_action', { action: 'action_search_open', module: 'todo' });
    this.update(() => {
      this.isSearchOpen = !this.isSearchOpen;
    });
    if (!this.isSearchOpen) this.search('');
  }

  openSearch(): void {
    if (!this.isSearchOpen) this.toggleSearch();
  }

  /** Searches for this text. The first key and an emptied field count at once. */
  search(text: string): void {
    this.update(() => {
      this.searchText = text;
    });
    if (text.trim() !== '' && this.query !== '') this.reloadAfterKey.schedule();
    else this.reload();
  }

  /** Called when something in the list was pressed. */
  pressed(): void {
    this.reloadAfterPress.schedule();
  }

  /** Called when a todo was moved by hand: it is shown at its new place at once. */
  moved(): void {
    this.reload();
  }

  protected override update(change?: () => void): void {
    super.update(change);
    this.changes.increment();
  }

  private get settings() {
    return this.props.services.get(appSettingsKey);
  }

  private get filter(): TodoFilter {
    return this.props.services.get(currentTodoFilterKey).value;
  }

  private changeFilter(changes: Parameters<TodoFilter['copyWith']>[0]): void {
    this.props.services.get(currentTodoFilterKey).change(filter => filter.copyWith(changes));
  }

  private get usage() {
    return this.props.services.find(usageEventsKey) ?? noUsageEvents;
  }

  private select(filter: TodoFilter): readonly TodoItem[] {
    return selectTodos(this.props.services.get(todoManagerKey), filter, this.query);
  }

  /**
   * Counts what other lists and tags have to show. A list that has nothing at all is only empty, but one that has
   * nothing today hides what is due in others.
   */
  private countElsewhere(): number {
    const { filter, query } = this;
    const isNarrowed = filter.tagIds.length > 0 || query !== '' || filter.quickFilterId !== 'all';
    return isNarrowed && isTodoFilterRefined(filter, '')
      ? this.select(filter.copyWith({ listId: null, tagIds: [] })).length
      : 0;
  }

  /**
   * Brings a new todo into sight wherever it was made, in the bar or in a form, or tells the user why it is not to be
   * seen.
   */
  private showNew([change, ...others]: readonly StoredChange[]): void {
    const todo = change?.before === null && others.length === 0 ? change.after : null;
    if (!(todo instanceof TodoItem) || !this.isLoaded) return;
    this.reload();
    if (this.todos.some(({ id }) => id === todo.id)) {
      this.update(() => {
        this.newId = todo.id;
      });
      return;
    }
    const run = () => {
      this.searchText = '';
      this.changeFilter({ quickFilterId: 'all', listId: null, tagIds: [] });
      this.reload();
      this.update(() => {
        this.newId = todo.id;
      });
    };
    this.props.services
      .get(toastCenterKey)
      .showToast('已添加，不在当前列表中', { action: { label: '查看', run }, owner: this });
  }

  private reload(): void {
    const { services } = this.props;
    this.reloadAfterPress.cancel();
    this.reloadAfterKey.cancel();
    this.quickInput.filterChanged();
    const former = this.query;
    this.update(() => {
      this.query = this.searchText.trim();
      const selected = this.select(this.filter);
      this.elsewhere = selected.length > 0 ? 0 : this.countElsewhere();
      // The todos have the order in which they are seen, which an exported file follows.
      this.todos =
        this.viewId === 'priority' ? groupTodosByPriority(selected).flatMap(({ todos }) => todos) : selected;
    });
    this.selection.keepShown(this.todos);
    if (this.query !== '' && this.query !== former) sayFound(services, this.todos.length);
  }

  private async showLoaded(): Promise<void> {
    const { services, isOnPhone } = this.props;
    const todos = services.get(todoManagerKey);
    const isRead = await areLoaded(todos);
    if (!isRead || this.isLoaded) return;
    this.isLoaded = true;
    this.reload();
    await seedWelcomeTips(services, isOnPhone);
  }
}
