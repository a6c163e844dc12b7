import { areLoaded } from '../../app_state/data_store.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { type AppSettings, appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { noUsageEvents, usageEventsKey } from '../../app_state/usage_events.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { recordGroupsKey } from '../../groups/store/entity_group_store.ts';
import { type SearchedPage, sayFound, searchedPagesKey } from '../../ui_common/pages/searched_page.ts';
import { toggleAll } from '../../ui_common/selection/toggle_all.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import { trackerFilterOf } from '../list/tracker_filter.ts';
import type { OpenedTracker } from '../list/tracker_page_key.ts';
import { countTrackers, type TrackerCounts } from './tracker_counts.ts';

interface TrackerPageProps {
  readonly services: Services;
  /** Whether there is room for the list or an open tracker, not for both. */
  readonly isSinglePane: boolean;
}

const none: ReadonlySet<string> = new Set();

/** Which tracker is open, and which ones are chosen to be organised together. The filter knows what is listed. */
export class TrackerPageState extends ViewState<TrackerPageProps> implements SearchedPage {
  /** Rises with each change, for whoever shows a part of the page outside it, such as in a sheet. */
  readonly changes = new RevisionCounter();
  readonly filter = trackerFilterOf(this.props.services);
  /** Whether all trackers are read. Until then nobody knows whether there are none. */
  isLoaded = this.trackers.isLoaded;
  isSearchOpen = false;

  /** The tracker that is open; null for none. */
  opened: OpenedTracker | null = null;

  /** Whether several trackers are being chosen. A press on one then chooses it. */
  batchMode = false;
  /** Names of the chosen trackers, also of those that the filter hides by now. */
  batchSelection = none;

  private counted: TrackerCounts | null = null;
  private groupGeneration = this.groups.generation;

  override start(): void {
    this.listen(this.filter.revision, () => this.filterChanged());
    this.listen(this.settings.settingsChanges, () => this.update());
    this.own(this.props.services.get(searchedPagesKey).show(this));
    this.filterChanged();
    if (!this.isLoaded) void this.showLoaded();
  }

  /** Called when the window has become narrow or wide. */
  override propsChanged(): void {
    this.update();
  }

  /** The numbers in navigation and overview, worked out once for each change of the trackers or the filter. */
  get counts(): TrackerCounts {
    const { trackers, groups, filter } = this;
    const { today } = this.props.services.get(deviceKey).clock;
    this.counted ??= countTrackers({ trackers, groups, filter, today });
    return this.counted;
  }

  get selectedItemName(): string | null {
    return this.opened?.name ?? null;
  }

  /** Whether there is something to list, or something that keeps it from being listed. */
  get hasList(): boolean {
    return this.trackers.hasAnyTracker || this.filter.isNarrowing;
  }

  /** Names of the chosen trackers that are listed. */
  get chosenItemNames(): readonly string[] {
    if (this.batchSelection.size === 0) return [];
    return this.filter.visibleItemNames.filter(name => this.batchSelection.has(name));
  }

  /** Whether the right half has the page to itself: neither the list nor the groups are to be seen. */
  get isListCollapsed(): boolean {
    return this.settings.recordListCollapsed;
  }

  /** Shows a tracker without a question: the caller has seen to it that the user may read it. */
  readonly show = (opened: OpenedTracker): void => {
    this.update(() => {
      this.opened = opened;
    });
  };

  backToOverview(): void {
    this.update(() => {
      this.opened = null;
    });
  }

  get searchText(): string {
    return this.filter.searchText;
  }

  search(text: string): void {
    this.filter.setSearchText(text);
    if (this.filter.keyword !== '') sayFound(this.props.services, this.filter.visibleItems.length);
  }

  openSearch(): void {
    const usage = this.props.services.find(usageEventsKey) ?? noUsageEvents;
    usage.record('client_action', { action: 'action_search_open', module: 'record' });
    this.setSearchOpen(true);
  }

  /** Closes the search field. What was found stays listed. */
  closeSearch(): void {
    this.setSearchOpen(false);
  }

  enterBatchMode(): void {
    this.setBatch(true, none);
  }

  leaveBatchMode(): void {
    this.setBatch(false, none);
  }

  readonly toggleChosen = (name: string): void => {
    const names = new Set(this.batchSelection);
    if (!names.delete(name)) names.add(name);
    this.setBatch(true, names);
  };

  toggleSelectAllVisible(): void {
    this.setBatch(true, toggleAll(this.batchSelection, this.filter.visibleItemNames));
  }

  /** Ends choosing and runs a choice of what to list. */
  exitBatchModeThen(change: () => void): void {
    this.leaveBatchMode();
    change();
  }

  setRecordDisplayMode(recordDisplayMode: AppSettings['recordDisplayMode']): void {
    this.settings.change({ recordDisplayMode });
  }

  setRecordListWidth(recordListWidth: number): void {
    this.update(() => this.settings.change({ recordListWidth }));
  }

  toggleListCollapsed(): void {
    this.update(() => this.settings.change({ recordListCollapsed: !this.isListCollapsed }));
  }

  protected override update(change?: () => void): void {
    super.update(change);
    this.changes.increment();
  }

  private get trackers() {
    return this.props.services.get(recordManagerKey);
  }

  private get groups() {
    return this.props.services.get(recordGroupsKey);
  }

  private get settings() {
    return this.props.services.get(appSettingsKey);
  }

  private setSearchOpen(isSearchOpen: boolean): void {
    this.update(() => {
      this.isSearchOpen = isSearchOpen;
    });
  }

  private setBatch(batchMode: boolean, batchSelection: ReadonlySet<string>): void {
    this.update(() => {
      this.batchMode = batchMode;
      this.batchSelection = batchSelection;
    });
  }

  /** Called after changes of the choice, the trackers, their groups and tags, or the day. */
  private filterChanged(): void {
    const { generation } = this.groups;
    this.update(() => {
      this.counted = null;
      this.dropVanishedSelection();
      if (generation === this.groupGeneration) return;
      // The groups are those of another account now.
      this.groupGeneration = generation;
      this.batchMode = false;
      this.batchSelection = none;
    });
  }

  /** Closes a tracker that the list beside it does not show: nobody could tell what is open. */
  private dropVanishedSelection(): void {
    const { selectedItemName: name, filter, trackers } = this;
    if (name === null || !this.isLoaded) return;
    const isThere = this.props.isSinglePane
      ? trackers.hasRecordsOrCategory(name)
      : filter.visibleItemNames.includes(name);
    if (!isThere) this.opened = null;
  }

  /** Shows the trackers once they are read. If they cannot be, the list tells the user. */
  private async showLoaded(): Promise<void> {
    const isRead = await areLoaded(this.trackers);
    if (!isRead || this.isLoaded) return;
    this.isLoaded = true;
    this.filterChanged();
  }
}
