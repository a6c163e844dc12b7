/*
 * Draws the list half of the tracker page: a header, a banner while the filter is refined, the bar
 * for organising chosen trackers, then the list or an invitation to make the first one. Nothing is
 * kept here. The page state and its filter are read on each draw, and presses go back to them as
 * calls, so a new draw follows from the page's own updates. Whether one or two panes fit decides
 * which buttons the header offers.
 */
import AddCircleOutlineRounded from '@mui/icons-material/AddCircleOutlineRounded';
import { useContext, useRef } from 'react';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { showGroupFilterSheet } from '../../groups/navigation/show_group_filter_sheet.tsx';
import { ListPaneHeader } from '../../groups/page/list_pane_header.tsx';
import { recordGroupsKey } from '../../groups/store/entity_group_store.ts';
import { createKeys } from '../../ui_common/keyboard/create_keys.ts';
import { useRowKeys } from '../../ui_common/lists/use_row_keys.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { FilterBanner } from '../../ui_common/rows/filter_banner.tsx';
import { ViewModeSwitch } from '../../ui_common/segments/view_mode_switch.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { TrackerDataMenu } from '../csv/tracker_data_menu.tsx';
import { createTrackerFromSelection } from '../list/create_tracker.tsx';
import { TrackerList } from '../list/tracker_list.tsx';
import { TrackerSearchBar } from '../list/tracker_search_bar.tsx';
import { FirstTracker } from './first_tracker.tsx';
import { showTrackerDrawer } from './tracker_drawer.tsx';
import styles from './tracker_list_pane.module.css';
import { trackerNavigation } from './tracker_navigation.tsx';
import { TrackerOrganiseBar } from './tracker_organise_bar.tsx';
import type { TrackerPageState } from './tracker_page.ts';

/**
 * Shared by the pane and its header, which both draw from the same page state.
 */
interface TrackerListPaneProps {
  readonly page: TrackerPageState;
  /** Whether the groups stand beside the list. */
  readonly isNavigationVisible: boolean;
}

export function TrackerListPane({ page, isNavigationVisible }: TrackerListPaneProps) {
  const { isSinglePane } = page.props;
  // In batch mode the list gets the whole selection, including names the filter hides; outside it
  // gets null. An empty set is not the same as null: it means choosing has begun with nothing
  // chosen yet.
  const { filter, batchMode, selectedItemName } = page;
  // Waits for `isLoaded`, or the invitation would flash up while trackers are still being read. A
  // narrowing filter makes `hasList` true, so a search without results keeps the list. On a wide
  // page the overview beside the list gives the invitation instead.
  const isEmpty = isSinglePane && page.isLoaded && !page.hasList;
  const pane = useRef<HTMLDivElement>(null);
  // The key handlers are spread on the same element the ref points to, so they cover header, bars
  // and list together.
  const rowKeys = useRowKeys(pane);
  return (
    <div ref={pane} className={styles.pane} {...rowKeys}>
      <Header page={page} isNavigationVisible={isNavigationVisible} />
      {filter.hasRefinements && (
        <FilterBanner text={filter.describe()} onClear={() => filter.clearRefinements()} />
      )}
      <TrackerOrganiseBar page={page} />
      {isEmpty ? (
        <FirstTracker isSinglePane />
      ) : (
        <TrackerList
          isSinglePane={isSinglePane}
          openName={selectedItemName}
          onShow={page.show}
          chosenNames={batchMode ? page.batchSelection : null}
          onToggle={page.toggleChosen}
        />
      )}
    </div>
  );
}

function Header({ page, isNavigationVisible }: TrackerListPaneProps) {
  const services = useContext(ServicesContext);
  // Any mode other than 'grid' is shown as 'list' by the switch below.
  const { recordDisplayMode } = services.get(appSettingsKey);
  const { isSinglePane } = page.props;
  const { filter, selectedItemName } = page;
  // Null means no group is chosen and gives the general path. An empty string is a choice of its
  // own, the trackers without a group, so the test below has to be against null and not for
  // falsiness.
  const { groupUuid } = filter;
  // The groups can be reached in one way at a time: by the drawer on a single pane, by this button
  // on a wide page without room for them, and by neither while they stand beside the list.
  const isGroupsButton = !isSinglePane && !isNavigationVisible;
  return (
    <ListPaneHeader
      title={filter.scopeTitle}
      path={groupUuid === null ? '全部追踪' : services.get(recordGroupsKey).groupDisplayPath(groupUuid)}
      onOpenGroups={
        isGroupsButton ? anchor => showGroupFilterSheet(services, trackerNavigation(page), anchor) : undefined
      }
      onOpenDrawer={isSinglePane ? () => showTrackerDrawer(page) : undefined}
      onBack={!isSinglePane && selectedItemName !== null ? () => page.backToOverview() : undefined}
      displaySwitch={
        filter.keyword === '' && (
          <ViewModeSwitch
            mode={recordDisplayMode === 'grid' ? 'grid' : 'list'}
            compact={!isSinglePane}
            onChange={mode => page.setRecordDisplayMode(mode)}
          />
        )
      }
      onSearch={() => page.openSearch()}
      actions={
        isSinglePane ? (
          <TrackerDataMenu />
        ) : (
          <CvAppBarActionButton
            icon={<AddCircleOutlineRounded />}
            tooltip={selectedItemName === null ? '新建追踪' : `新建「${selectedItemName}」追踪`}
            keys={selectedItemName === null ? createKeys : undefined}
            density="compact"
            onClick={event => createTrackerFromSelection(services, selectedItemName, event.currentTarget)}
          />
        )
      }
      search={
        page.isSearchOpen && (
          <TrackerSearchBar onSearch={text => page.search(text)} onClose={() => page.closeSearch()} />
        )
      }
    />
  );
}
