/*
 * Draws the trackers that pass the shared filter, or the records a search found among them.
 * `TrackerList` binds a `TrackerListState` to the services and its options, then settles the cases
 * in a fixed order: not loaded, search results, nothing to list, trackers. The filter decides what
 * is listed, the list state how each tracker looks and what a press does.
 */
import InboxOutlined from '@mui/icons-material/InboxOutlined';
import SearchOffRounded from '@mui/icons-material/SearchOffRounded';
import { useContext, useDeferredValue } from 'react';
import { ScopedList } from '../../groups/page/scoped_list.tsx';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { LazyRows } from '../../ui_common/lists/lazy_rows.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import type { RecordCategory } from '../data/record_category.ts';
import { createTracker } from './create_tracker.tsx';
import { TrackerGrid } from './tracker_grid.tsx';
import { TrackerItem } from './tracker_item.tsx';
import styles from './tracker_list.module.css';
import { type TrackerListOptions, TrackerListState } from './tracker_list.ts';
import { TrackerSearchResults } from './tracker_search_results.tsx';

/** The trackers that the filter of the app leaves, as rows or cards, or what a search finds of them. */
export function TrackerList(options: TrackerListOptions) {
  const services = useContext(ServicesContext);
  const list = useViewState(TrackerListState, { ...options, services });
  const { filter, isSearching, isGrid } = list;
  const className = options.isSinglePane ? `${styles.list} ${styles.single}` : styles.list;
  // Whoever types sees each letter at once, and what is found as soon as there is time.
  const results = useDeferredValue(isSearching ? filter.searchResults : null);
  const earlierItems = useDeferredValue(filter.visibleItems);
  // This return has to stay below the hooks, since React needs the same hooks in the same order on
  // each render. An empty state here would claim that there are no trackers before that is known.
  if (!list.isLoaded) return null;
  const showAll = { label: '显示全部追踪', run: () => filter.showAll() };

  // Both checks are needed, because `results` lags behind. After the first letter it is still
  // null, and after the keyword is cleared it may still hold the old finds.
  if (isSearching && results) {
    if (results.size === 0) {
      return <EmptyState icon={SearchOffRounded} text="没有匹配的追踪记录" action={showAll} />;
    }
    return (
      <ScopedList scope={filter.keyword} look="results" className={className}>
        <TrackerSearchResults list={list} results={results} />
      </ScopedList>
    );
  }
  // Reached while searching only when the deferred results are not there yet. The deferred items
  // then fill the gap until the results arrive.
  const items = isSearching ? earlierItems : filter.visibleItems;
  // An empty list has two readings: a narrowing filter hides everything, or there is nothing yet.
  // The button is chosen separately, by whether the filter takes new trackers.
  if (items.length === 0) {
    const create = {
      label: '新建追踪',
      run: (button: HTMLElement) => createTracker(services, undefined, button),
    };
    return (
      <EmptyState
        icon={filter.isNarrowing ? SearchOffRounded : InboxOutlined}
        text={filter.isNarrowing ? '没有符合条件的追踪项' : '还没有任何追踪'}
        action={filter.takesNewOnes ? create : showAll}
      />
    );
  }
  const draw = (item: RecordCategory) => (
    <TrackerItem
      key={item.name}
      list={list}
      item={item}
      look={isGrid ? 'card' : 'row'}
      {...list.factsOf(item)}
      isHighlighted={list.isHighlighted(item.name)}
      isChoosing={list.isChoosing}
      isSinglePane={options.isSinglePane}
    />
  );
  return (
    <ScopedList scope={filter.describe()} look={isGrid ? 'card' : 'row'} className={className}>
      {isGrid ? (
        <TrackerGrid items={items} draw={draw} isSinglePane={options.isSinglePane} />
      ) : (
        <LazyRows rows={items} rowHeight={80} drawnAtOnce={16} className={styles.rows} draw={draw} />
      )}
    </ScopedList>
  );
}
