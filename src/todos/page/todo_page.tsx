import AddRounded from '@mui/icons-material/AddRounded';
import InboxOutlined from '@mui/icons-material/InboxOutlined';
import SearchRounded from '@mui/icons-material/SearchRounded';
import SwapVertRounded from '@mui/icons-material/SwapVertRounded';
import Fab from '@mui/material/Fab';
import useMediaQuery from '@mui/material/useMediaQuery';
import { useCallback, useContext, useEffect, useRef, useState } from 'react';
import type { TodoGroupType } from '../../app_state/enumerations.ts';
import { SyncStatusButton } from '../../cloud/ui/sync_status_button.tsx';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { useEndOnBack } from '../../ui_common/dialogs/use_end_on_back.tsx';
import { SplitPaneRow } from '../../ui_common/layout/split_pane_row.tsx';
import { useBothPanes } from '../../ui_common/layout/two_pane_layout.tsx';
import { useRowKeys } from '../../ui_common/lists/use_row_keys.tsx';
import { isPhoneLayout, usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { PageBoxContext, useCompactScreen, useHingeSplit } from '../../ui_common/look/use_screen.tsx';
import { SearchField } from '../../ui_common/pickers/search_field.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { FilterBanner } from '../../ui_common/rows/filter_banner.tsx';
import { SideBarToggleButton } from '../../ui_common/rows/side_bar_toggle_button.tsx';
import { useTopOfNew } from '../../ui_common/scroll/use_top_of_new.tsx';
import { showPanelSheet } from '../../ui_common/side_panel/show_panel_sheet.tsx';
import { KeptPanel } from '../../ui_common/split/kept_panel.tsx';
import { WidthSplitter } from '../../ui_common/split/width_splitter.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { currentTodoFilterKey } from '../filter/current_todo_filter.ts';
import { todoFilterTitle } from '../filter/describe_todo_filter.ts';
import { TodoSidebar } from '../lists/todo_sidebar.tsx';
import { MultiSelectBar } from '../many/multi_select_bar.tsx';
import { TodoPageMenu, todoFileActions } from '../many/todo_page_menu.tsx';
import { createTodoFor } from './create_todo.ts';
import { FirstPane } from './first_pane.tsx';
import { QuickInputWidget } from './quick_input_widget.tsx';
import styles from './todo_page.module.css';
import { TodoPageState } from './todo_page.ts';
import { TodoViewSwitcher } from './todo_view_switcher.tsx';
import { todoViews } from './todo_views.tsx';

const viewIds: readonly TodoGroupType[] = todoViews.map(({ id }) => id);

/** The todos that the user has chosen to see, in one of the views, with a bar for the next ones where there is room. */
export function TodoPage() {
  const services = useContext(ServicesContext);
  const isOnPhone = usePhoneLayout();
  const isBelowWide = useMediaQuery('(width < 900px)', { noSsr: true });
  const box = useContext(PageBoxContext);
  const isFolded = useHingeSplit() !== null;
  // Inside a page box the width of the box counts, not that of the window: a box 700 wide in a
  // window of 1400 is narrow. Without a box the media query decides, with the same limit of 900. A
  // hinge split or a compact screen makes the page narrow at any width.
  const isNarrow = useCompactScreen() || isFolded || (box ? box.width < 900 : isBelowWide);
  // On a phone the home page has a create button for all tabs.
  const isBesideTabs = box === null || (box.isPane && isPhoneLayout());
  // A wide page has the input bar instead. On a phone without a box the result is false; a phone
  // page in a box that is no pane keeps its own button.
  const hasCreateButton = isNarrow && !(isOnPhone && isBesideTabs);
  const view = useRef<HTMLDivElement>(null);
  const rowKeys = useRowKeys(view);
  const page = useViewState(TodoPageState, { services, viewIds, isOnPhone });
  // Keeps one function for as long as `page` is the same, so this prop does not change with each
  // render.
  const onMoved = useCallback(() => page.moved(), [page]);
  const { viewId, todos, query, unfolded, arrangement, isManualOrder, summary, selection } = page;
  // On a phone, going back first ends what is open. Closing through `toggleSearch` also empties
  // the search text, so the full list returns.
  useEndOnBack(isOnPhone && page.isSearchOpen, () => page.toggleSearch());
  useEndOnBack(isOnPhone && selection.value !== null, () => selection.end());
  // `toggle` is handed over detached from `selection`, so it must not rely on being called as its
  // method.
  const selecting = { selectedIds: selection.value, onSelect: selection.toggle };
  const noteScroll = useTopOfNew(page.scope);
  const { newId } = page;
  // By then the views have brought the new todo into sight.
  useEffect(() => page.forgetNew(newId), [page, newId]);
  const { View, spansFold } = todoViews.find(({ id }) => id === viewId) ?? {};
  const [hasOneColumn, setOneColumn] = useState(false);
  // A board with several columns asks for both panes; once it reports a single column, this
  // becomes 'never'. Views without `spansFold`, such as 'date', never ask.
  useBothPanes(spansFold && !hasOneColumn ? 'sideBySide' : 'never');
  return (
    <div className={styles.page}>
      {!isNarrow && <SidebarColumn page={page} />}
      <div className={styles.content}>
        <TodoPageHeader page={page} isNarrow={isNarrow} />
        {isNarrow && page.isSearchOpen && (
          <div className={styles.search}>
            <SearchField
              hint="搜索待办"
              value={page.searchText}
              onChange={text => page.search(text)}
              autoFocus
            />
          </div>
        )}
        <FirstPane>
          {summary !== null && <FilterBanner text={summary} onClear={() => page.clearRefinements()} />}
          {selection.value && <MultiSelectBar selection={selection} todos={todos} />}
        </FirstPane>
        <div
          ref={view}
          className={styles.view}
          {...rowKeys}
          onPointerDownCapture={() => page.pressed()}
          onClickCapture={() => page.pressed()}
          onScrollCapture={noteScroll}
        >
          {page.elsewhere > 0 && (
            <EmptyState
              icon={InboxOutlined}
              text="暂无任务"
              hint={`其他${page.isInList ? '清单' : '标签'}里有 ${page.elsewhere} 条`}
              action={{ label: '显示全部', run: () => page.showAllLists() }}
            />
          )}
          {page.isLoaded && page.elsewhere === 0 && View && (
            <View
              view={viewId}
              {...{ todos, query, isManualOrder, unfolded, arrangement, onMoved, newId, ...selecting }}
              onSingleColumn={setOneColumn}
            />
          )}
        </div>
        {!isNarrow && <QuickInputWidget input={page.quickInput} />}
        {hasCreateButton && (
          <Fab
            variant="extended"
            color="primary"
            className={styles.create}
            onClick={() => createTodoFor(services)}
          >
            <AddRounded />
            新建待办
          </Fab>
        )}
      </div>
    </div>
  );
}

/**
 * When folded, the outer element shrinks to 0 while the inner panel keeps `sidebarWidth`, so its
 * contents are not squeezed into new lines.
 */
function SidebarColumn({ page }: { readonly page: TodoPageState }) {
  const { isSidebarFolded, sidebarWidth } = page;
  const [isResizing, setResizing] = useState(false);
  return (
    <>
      <aside
        className={`${styles.sidebar} ${isResizing ? styles.resizing : ''}`}
        style={{ width: isSidebarFolded ? 0 : sidebarWidth }}
      >
        <KeptPanel visible={!isSidebarFolded}>
          <div className={styles.panel} style={{ width: sidebarWidth }}>
            <TodoSidebar query={page.query} />
          </div>
        </KeptPanel>
      </aside>
      {!isSidebarFolded && (
        <WidthSplitter
          label="调整侧栏宽度"
          width={sidebarWidth}
          minWidth={220}
          maxWidth={360}
          defaultWidth={220}
          onWidthChange={width => page.resizeSidebar(width)}
          onResizing={isActive => {
            setResizing(isActive);
            if (!isActive) page.keepSidebarWidth();
          }}
        />
      )}
    </>
  );
}

interface TodoPageHeaderProps {
  readonly page: TodoPageState;
  readonly isNarrow: boolean;
}

function TodoPageHeader({ page, isNarrow }: TodoPageHeaderProps) {
  const services = useContext(ServicesContext);
  const filter = useService(currentTodoFilterKey);
  const presenter = useService(presenterKey);
  const toggle = useRef<HTMLSpanElement>(null);
  const { isManualOrder } = page;
  const shown = () => page.todos;

  function openSidebar(): void {
    // The sheet closes itself once something is chosen, because `close` is passed as `onChosen`.
    // The anchor is read on the click, when the span around the button is mounted.
    showPanelSheet(
      presenter,
      '待办',
      close => <TodoSidebar query={page.query} onChosen={close} actions={todoFileActions(services, shown)} />,
      { anchor: toggle.current, maxWidth: 320 },
    );
  }

  // One button serves both layouts: it opens the sheet on a narrow page and folds the column on a
  // wide one.
  return (
    <SplitPaneRow
      className={styles.bar}
      firstChild={
        <>
          <span ref={toggle}>
            <SideBarToggleButton
              menuMode={isNarrow}
              collapsed={page.isSidebarFolded}
              onClick={() => (isNarrow ? openSidebar() : page.toggleSidebar())}
            />
          </span>
          <h1 className={styles.title}>{todoFilterTitle(filter.value)}</h1>
          <div className={styles.switcher}>
            <TodoViewSwitcher value={page.viewId} onChange={view => page.selectView(view)} />
          </div>
        </>
      }
      secondChild={
        <>
          <CvAppBarActionButton
            icon={<SwapVertRounded />}
            tooltip={isManualOrder ? '手动排序（点击切换为自动排序）' : '自动排序（点击切换为手动排序）'}
            aria-pressed={isManualOrder}
            density="compact"
            className={isManualOrder ? styles.used : ''}
            onClick={() => page.toggleSortMode()}
          />
          <SyncStatusButton />
          {isNarrow && (
            <CvAppBarActionButton
              icon={<SearchRounded />}
              tooltip="搜索"
              aria-pressed={page.isSearchOpen}
              density="compact"
              onClick={() => page.toggleSearch()}
            />
          )}
          <TodoPageMenu selection={page.selection} shown={shown} />
        </>
      }
    />
  );
}
