import { areLoaded } from '../../app_state/data_store.ts';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { recordGroupsKey, recordTagsKey } from '../../groups/store/entity_group_store.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { RecordCategory } from '../data/record_category.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { computeOverviewStats, type OverviewStats } from '../figures/overview_stats.ts';
import { recordAge } from '../figures/record_days.ts';
import { deleteTracker } from '../list/tracker_actions.ts';

export interface TrackerDetailProps {
  readonly services: Services;
  readonly name: string;
  /** The record that is looked for. */
  readonly recordId?: string | undefined;
  /** Called when the tracker was deleted, or is locked and has gone out of sight. */
  readonly onClose: () => void;
}

/** An opened tracker with all its records. Whoever opens it has seen to it that the user may read it. */
export class TrackerDetailState extends ViewState<TrackerDetailProps> {
  item: RecordCategory = this.trackers.categoryByName(this.props.name);
  /** All records, the newest first. */
  records: readonly TrackerRecord[] = this.trackers.recordsOfName(this.props.name);
  today: DateTime = this.clock.today;
  /** Whether all records are read. Until then nobody knows how many there are. */
  isLoaded = this.trackers.isLoaded;
  private overview: OverviewStats | null = null;
  private wasThere = false;

  override start(): void {
    const { services } = this.props;
    const stores = [this.trackers, services.get(recordGroupsKey), services.get(recordTagsKey)];
    for (const { revision } of stores) this.listen(revision, () => this.reload());
    this.listen(services.get(tickerKey).days, () => this.reload());
    this.listen(this.settings.settingsChanges, () =>
      this.update(() => {
        this.overview = null;
      }),
    );
    this.reload();
    if (!this.isLoaded) void this.showLoaded();
  }

  override stop(): void {
    // Whoever comes back to the page later has to prove again that it is theirs.
    if (!this.isGone && this.item.isLock) this.props.onClose();
  }

  override propsChanged({ recordId }: TrackerDetailProps): void {
    if (recordId !== this.props.recordId) this.update();
  }

  /** The summary of all records, worked out once for each change of the records or the day. */
  get stats(): OverviewStats {
    this.overview ??= computeOverviewStats(this.records, this.today, this.settings.weekStart);
    return this.overview;
  }

  get countToday(): number {
    return this.records.filter(record => recordAge(record, this.today) === 0).length;
  }

  async delete(): Promise<void> {
    const { services } = this.props;
    const count = await deleteTracker(services, this.item.name);
    if (count !== null) services.get(toastCenterKey).showSuccessToast(`已删除 ${count} 条记录`);
  }

  private get settings() {
    return this.props.services.get(appSettingsKey);
  }

  private get trackers() {
    return this.props.services.get(recordManagerKey);
  }

  private get clock() {
    return this.props.services.get(deviceKey).clock;
  }

  private reload(): void {
    const { name, onClose } = this.props;
    const isThere = this.trackers.hasRecordsOrCategory(name);
    if (this.wasThere && !isThere) {
      onClose();
      return;
    }
    this.wasThere = isThere;
    const records = this.trackers.recordsOfName(name);
    const { today } = this.clock;
    this.update(() => {
      this.item = this.trackers.categoryByName(name);
      // Mostly another tracker has changed: nothing is counted or drawn anew for that.
      if (records === this.records && today.isSameDay(this.today)) return;
      this.records = records;
      this.today = today;
      this.overview = null;
    });
  }

  /** Shows the records once they are read. If they cannot be, the start has told the user. */
  private async showLoaded(): Promise<void> {
    const isRead = await areLoaded(this.trackers);
    if (!isRead) return;
    this.isLoaded = true;
    this.reload();
  }
}
