import { areLoaded } from '../../app_state/data_store.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { RecordCategory } from '../data/record_category.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import { openTracker, type ShowTracker } from './open_tracker.ts';
import { trackerFilterOf } from './tracker_filter.ts';
import { itemAgeLabel } from './tracker_times.ts';

export interface TrackerListOptions {
  /** Whether there is room for the list or an open tracker, not for both. */
  readonly isSinglePane: boolean;
  /** The tracker that is open beside the list. */
  readonly openName?: string | null | undefined;
  /** Opens a tracker beside the list, in place of a page of its own. */
  readonly onShow?: ShowTracker | undefined;
  /** The chosen trackers, while several are being chosen. A press then calls `onToggle`. */
  readonly chosenNames?: ReadonlySet<string> | null | undefined;
  readonly onToggle?: ((name: string) => void) | undefined;
}

interface TrackerListInput extends TrackerListOptions {
  readonly services: Services;
}

/** What the list tells of a tracker. For a locked one nothing that its records or tags say. */
export interface TrackerFacts {
  readonly count: number;
  readonly age: string;
  readonly tag: string;
  /** The value of the newest record, with its unit. */
  readonly value: string;
}

export class TrackerListState extends ViewState<TrackerListInput> {
  readonly filter = trackerFilterOf(this.props.services);
  /** Whether all trackers are read. Until then nobody knows whether there are none. */
  isLoaded = this.trackers.isLoaded;

  override start(): void {
    this.listen(this.filter.revision, () => this.update());
    this.listen(this.settings.settingsChanges, () => this.update());
    if (!this.isLoaded) void this.showLoaded();
  }

  /** Called when another tracker is open or chosen. */
  override propsChanged(): void {
    this.update();
  }

  get isGrid(): boolean {
    return this.settings.recordDisplayMode === 'grid';
  }

  get isChoosing(): boolean {
    return Boolean(this.props.chosenNames);
  }

  /** Whether records are listed, not trackers. */
  get isSearching(): boolean {
    return this.filter.keyword !== '' && !this.isChoosing;
  }

  factsOf(item: RecordCategory): TrackerFacts {
    const records = this.trackers.recordsOfName(item.name);
    const [newest] = records;
    const { today } = this.props.services.get(deviceKey).clock;
    const known = { count: records.length, age: itemAgeLabel(newest, today) };
    const value = newest?.value && !item.isLock ? `${newest.value} ${newest.unit}`.trim() : '';
    return { ...known, tag: this.trackers.shownTagOf(item), value };
  }

  isHighlighted(name: string): boolean {
    const { chosenNames, openName, isSinglePane } = this.props;
    return chosenNames ? chosenNames.has(name) : !isSinglePane && openName === name;
  }

  press(name: string, recordId?: string): void {
    const { services, onShow, onToggle } = this.props;
    if (this.isChoosing) onToggle?.(name);
    else void openTracker(services, name, recordId, onShow);
  }

  private get trackers() {
    return this.props.services.get(recordManagerKey);
  }

  private get settings() {
    return this.props.services.get(appSettingsKey);
  }

  private async showLoaded(): Promise<void> {
    const isRead = await areLoaded(this.trackers);
    if (!isRead || this.isLoaded) return;
    this.update(() => {
      this.isLoaded = true;
    });
  }
}
