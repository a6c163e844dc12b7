import { compareTexts } from '../../base/text/compare_texts.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { EntityGroupStore } from '../../groups/store/entity_group_store.ts';
import type { RecordManager } from '../data/record_manager.ts';
import type { TrackerFilter } from '../list/tracker_filter.ts';
import { itemMatchesTimeFilter, type RecordTimeFilter } from '../list/tracker_times.ts';

/** The numbers of trackers in the navigation and the overview. */
export interface TrackerCounts {
  readonly ofTime: Readonly<Record<RecordTimeFilter, number>>;
  readonly starred: number;
  readonly locked: number;
  /** Numbers by the uuid of the group, '' for the default one. */
  readonly ofGroup: ReadonlyMap<string, number>;
  /** Numbers by tag, in the order of their names. Only what is listed apart from the chosen tags is counted. */
  readonly ofTag: ReadonlyMap<string, number>;
}

interface Counted {
  readonly trackers: RecordManager;
  readonly groups: EntityGroupStore;
  readonly filter: TrackerFilter;
  readonly today: DateTime;
}

export function countTrackers({ trackers, groups, filter, today }: Counted): TrackerCounts {
  const items = trackers.categoriesInDisplayOrder;
  const recordedIn = (scope: RecordTimeFilter) =>
    items.filter(({ name }) => itemMatchesTimeFilter(scope, trackers.recordsOfName(name), today)).length;

  const ofTag = new Map<string, number>();
  for (const item of filter.apply(items, { applyTags: false })) {
    const tag = trackers.shownTagOf(item);
    if (tag !== '') ofTag.set(tag, (ofTag.get(tag) ?? 0) + 1);
  }
  return {
    ofTime: { all: items.length, today: recordedIn('today'), last7Days: recordedIn('last7Days') },
    starred: items.filter(item => item.isStar).length,
    locked: items.filter(item => item.isLock).length,
    ofGroup: groups.itemCountsByGroup(items.map(item => item.groupUuid)),
    ofTag: new Map([...ofTag].sort(([a], [b]) => compareTexts(a, b))),
  };
}
