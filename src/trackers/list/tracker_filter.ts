import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { ServiceKey, type Services } from '../../app_state/services.ts';
import { type Listenable, RevisionCounter } from '../../base/change/change_notifier.ts';
import { KeywordMatcher } from '../../base/text/keyword_matcher.ts';
import type { Clock } from '../../base/time/clock.ts';
import { filterSummary } from '../../groups/page/filter_summary.ts';
import {
  type EntityGroupStore,
  recordGroupsKey,
  recordTagsKey,
} from '../../groups/store/entity_group_store.ts';
import { describeTagSelection } from '../../ui_common/tags/describe_tag_selection.ts';
import type { RecordCategory } from '../data/record_category.ts';
import { type RecordManager, recordManagerKey } from '../data/record_manager.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { itemMatchesTimeFilter, type RecordTimeFilter, recordMatchesTimeFilter } from './tracker_times.ts';

interface TrackerScope {
  readonly timeFilter?: RecordTimeFilter;
  readonly starOnly?: boolean;
  readonly lockedOnly?: boolean;
  /** The group: null for all, '' for the default one. */
  readonly groupUuid?: string | null;
}

interface TrackerFilterNeeds {
  readonly trackers: RecordManager;
  readonly groups: EntityGroupStore;
  readonly tags: EntityGroupStore;
  readonly clock: Clock;
  /** Tells when another day begins. */
  readonly days: Listenable;
}

type SearchResults = ReadonlyMap<string, readonly TrackerRecord[]>;

const timeNames: Readonly<Record<RecordTimeFilter, string>> = {
  all: '全部',
  today: '今日',
  last7Days: '近7天',
};

/** Knows which trackers the user looks at, and what of them a search finds. */
export class TrackerFilter {
  /** Rises when the list may show something else: after another choice, with another record, on another day. */
  readonly revision = new RevisionCounter();

  timeFilter: RecordTimeFilter = 'all';
  starOnly = false;
  lockedOnly = false;
  groupUuid: string | null = null;
  /** The chosen tags by name, with the uuid that a tag keeps when it is renamed; '' for one that only items know. */
  selectedTags: ReadonlyMap<string, string> = new Map();
  /** Whether several tags can be chosen at once. */
  multiTag = false;
  searchText = '';

  private groupGeneration: object;
  private listed: readonly RecordCategory[] | null = null;
  private found: SearchResults | null = null;

  constructor(private readonly needs: TrackerFilterNeeds) {
    const { trackers, groups, tags, days } = needs;
    this.groupGeneration = groups.generation;
    for (const source of [trackers.revision, groups.revision, tags.revision, days]) {
      source.listen(() => this.change(() => this.syncWithStores()));
    }
    this.syncWithStores();
  }

  /** The words that are searched for; empty when there is no search. */
  get keyword(): string {
    return this.searchText.trim();
  }

  get hasActiveFilter(): boolean {
    const { timeFilter, starOnly, lockedOnly, selectedTags, groupUuid } = this;
    return timeFilter !== 'all' || starOnly || lockedOnly || selectedTags.size > 0 || groupUuid !== null;
  }

  /** Whether there is something that `clearRefinements` would take back. */
  get hasRefinements(): boolean {
    return this.groupUuid !== null || this.selectedTags.size > 0 || this.keyword !== '';
  }

  /** Whether some trackers may be left out of the list. */
  get isNarrowing(): boolean {
    return this.hasActiveFilter || this.keyword !== '';
  }

  /** Whether a tracker that is created now is listed: it goes into the chosen group, and has a record of today. */
  get takesNewOnes(): boolean {
    return !this.starOnly && !this.lockedOnly && this.selectedTags.size === 0 && this.keyword === '';
  }

  /** The trackers that the list shows, in its order; the same list until something changes. */
  get visibleItems(): readonly RecordCategory[] {
    const { trackers } = this.needs;
    this.listed ??=
      this.keyword === ''
        ? this.apply(trackers.categoriesInDisplayOrder)
        : [...this.searchResults.keys()].map(name => trackers.categoryByName(name));
    return this.listed;
  }

  get visibleItemNames(): readonly string[] {
    return this.visibleItems.map(({ name }) => name);
  }

  /**
   * The trackers that a search finds, each with the records to show. Records of a locked one are neither searched nor
   * shown.
   */
  get searchResults(): SearchResults {
    this.found ??= this.search();
    return this.found;
  }

  apply(items: readonly RecordCategory[], { applyTags = true } = {}): readonly RecordCategory[] {
    if (!this.hasActiveFilter) return items;
    const { trackers, clock } = this.needs;
    const { today } = clock;
    return items.filter(
      item =>
        this.matchesItem(item, { applyTags }) &&
        itemMatchesTimeFilter(this.timeFilter, trackers.recordsOfName(item.name), today),
    );
  }

  /** Whether an item passes the filter, apart from its time. */
  matchesItem(item: RecordCategory, { applyTags = true } = {}): boolean {
    const { trackers, groups } = this.needs;
    if ((this.starOnly && !item.isStar) || (this.lockedOnly && !item.isLock)) return false;
    if (!groups.isInGroupScope(item.groupUuid, this.groupUuid)) return false;
    return !applyTags || this.selectedTags.size === 0 || this.selectedTags.has(trackers.shownTagOf(item));
  }

  /** Chooses a scope in place of the former one and its tags. A search goes on. */
  select({ timeFilter = 'all', starOnly = false, lockedOnly = false, groupUuid = null }: TrackerScope): void {
    const selectedTags = new Map<string, string>();
    this.change(() => Object.assign(this, { timeFilter, starOnly, lockedOnly, groupUuid, selectedTags }));
  }

  setSearchText(searchText: string): void {
    if (searchText === this.searchText) return;
    this.change(() => {
      this.searchText = searchText;
    });
  }

  showAll(): void {
    this.searchText = '';
    this.select({});
  }

  /** Takes back group, tags and search. */
  clearRefinements(): void {
    this.change(() => {
      this.selectedTags = new Map();
      this.groupUuid = null;
      this.searchText = '';
    });
  }

  toggleTag(name: string): void {
    const tags = new Map(this.selectedTags);
    const wasSelected = tags.delete(name);
    if (!this.multiTag) tags.clear();
    if (!wasSelected) tags.set(name, this.tagUuidByName(name));
    this.change(() => {
      this.selectedTags = tags;
    });
  }

  toggleMultiTag(): void {
    this.change(() => {
      this.multiTag = !this.multiTag;
      if (!this.multiTag) this.selectedTags = new Map([...this.selectedTags].slice(0, 1));
    });
  }

  /** Follows a tag that was renamed; '' as the new name: it was deleted. */
  renameTag(name: string, newName: string): void {
    if (!this.selectedTags.has(name)) return;
    const renamed = [...this.selectedTags].flatMap(([tag, uuid]): [string, string][] => {
      if (tag !== name) return [[tag, uuid]];
      return newName === '' ? [] : [[newName, this.tagUuidByName(newName)]];
    });
    this.change(() => {
      this.selectedTags = new Map(renamed);
    });
  }

  /** Names what is listed, apart from group, tags and search: 星标, 近7天. */
  get primaryLabel(): string {
    if (this.starOnly) return '星标';
    return this.lockedOnly ? '加锁' : timeNames[this.timeFilter];
  }

  /** The title of the list. */
  get scopeTitle(): string {
    const { groups } = this.needs;
    if (this.groupUuid === null) return this.primaryLabel;
    if (this.groupUuid === '') return groups.defaultGroupName;
    return groups.findGroup(this.groupUuid)?.name ?? '分组待同步';
  }

  /** Describes the filter in one line: 全部 · 分组:工作 · 标签:健康. */
  describe(): string {
    const { groupUuid, selectedTags, keyword, primaryLabel } = this;
    const tags = selectedTags.size > 0 && describeTagSelection('any', [...selectedTags.keys()]);
    const summary = filterSummary({
      scope: primaryLabel,
      group: groupUuid === null ? null : this.needs.groups.groupDisplayPath(groupUuid),
      tag: tags ? `${tags}${selectedTags.size > 1 ? ' · 包含任一' : ''}` : null,
      keyword,
    });
    return summary ?? primaryLabel;
  }

  private tagUuidByName(name: string): string {
    return this.needs.tags.groups.find(tag => tag.name === name)?.uuid ?? '';
  }

  private search(): SearchResults {
    const { trackers, clock } = this.needs;
    const { timeFilter } = this;
    const { today } = clock;
    const matcher = new KeywordMatcher(this.keyword);
    const results = new Map<string, readonly TrackerRecord[]>();
    for (const item of trackers.categoriesInDisplayOrder) {
      const isNamed = matcher.matches(item.name);
      if ((item.isLock && !isNamed) || !this.matchesItem(item)) continue;
      const all = trackers.recordsOfName(item.name);
      const inTime =
        timeFilter === 'all' ? all : all.filter(each => recordMatchesTimeFilter(timeFilter, each, today));
      const found = isNamed
        ? inTime
        : inTime.filter(({ type, desc, value, unit }) => matcher.matchesAny([type, desc, value, unit]));
      const isListedWithout = isNamed && timeFilter === 'all';
      if (found.length > 0 || isListedWithout) results.set(item.name, item.isLock ? [] : found);
    }
    return results;
  }

  /** Follows groups and tags that were renamed or deleted, or are those of another account. */
  private syncWithStores(): void {
    const { groups, tags } = this.needs;
    if (groups.generation !== this.groupGeneration) {
      this.groupGeneration = groups.generation;
      this.groupUuid = null;
      this.selectedTags = new Map();
      this.multiTag = false;
    }
    if (this.groupUuid !== null) this.groupUuid = groups.nearestLiveGroup(this.groupUuid);
    const present = [...this.selectedTags].flatMap(([name, known]): [string, string][] => {
      const uuid = known || this.tagUuidByName(name);
      const tag = tags.findGroup(uuid);
      return tag?.isDeleted ? [] : [[tag?.name ?? name, uuid]];
    });
    this.selectedTags = new Map(present);
  }

  private change(change: () => void): void {
    change();
    this.listed = null;
    this.found = null;
    this.revision.increment();
  }
}

const trackerFilterKey = new ServiceKey<TrackerFilter>('trackerFilter');

/** The filter of the app. Whoever comes back to the trackers finds what they had chosen. */
export function trackerFilterOf(services: Services): TrackerFilter {
  const present = services.find(trackerFilterKey);
  if (present) return present;
  const filter = new TrackerFilter({
    trackers: services.get(recordManagerKey),
    groups: services.get(recordGroupsKey),
    tags: services.get(recordTagsKey),
    clock: services.get(deviceKey).clock,
    days: services.get(tickerKey).days,
  });
  services.provide(trackerFilterKey, filter);
  return filter;
}
