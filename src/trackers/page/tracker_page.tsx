import { useContext, useMemo } from 'react';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { GroupedListPage } from '../../groups/page/grouped_list_page.tsx';
import { useSinglePane } from '../../groups/page/use_single_pane.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { OpenTrackerPane } from './open_tracker_pane.tsx';
import { TrackerListPane } from './tracker_list_pane.tsx';
import { trackerNavigation } from './tracker_navigation.tsx';
import { TrackerOverview } from './tracker_overview.tsx';
import { TrackerPageState } from './tracker_page.ts';

/** All trackers: their groups, the list of one of them, and the tracker that is open. */
export function TrackerPage() {
  const services = useContext(ServicesContext);
  const page = useViewState(TrackerPageState, { services, isSinglePane: useSinglePane() });
  const { isSinglePane } = page.props;
  const { opened, counts, isLoaded, isListCollapsed } = page;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the counts are others whenever trackers or filter are.
  const navigation = useMemo(() => trackerNavigation(page), [page, counts]);
  // Nor is what is open to be drawn again with each key of a search.
  // biome-ignore lint/correctness/useExhaustiveDependencies: all that these show of the page.
  const detail = useMemo(() => {
    if (opened) return <OpenTrackerPane page={page} opened={opened} />;
    return !isSinglePane && isLoaded && <TrackerOverview page={page} />;
  }, [page, opened, isSinglePane, isLoaded, isListCollapsed, !opened && counts]);
  return (
    <GroupedListPage
      navigation={navigation}
      widthKey="record_navigation_width"
      listWidth={services.get(appSettingsKey).recordListWidth}
      onListWidthChange={width => page.setRecordListWidth(width)}
      isSinglePane={isSinglePane}
      // A wide page always shows something there: it can also show its overview alone.
      isItemOpen={!isSinglePane || opened !== null}
      isItemExpanded={isListCollapsed}
      list={isNavigationVisible => <TrackerListPane page={page} isNavigationVisible={isNavigationVisible} />}
      detail={detail}
    />
  );
}
