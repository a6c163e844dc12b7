import type { Services } from '../../../app_state/services.ts';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { monthText } from '../../../calendar_core/days/date_texts.ts';
import { firstOfMonthSince1900, monthIndexSince1900 } from '../../../month_grid/month_geometry.ts';
import { ViewState } from '../../../ui_common/state/view_state.ts';
import type { TrackerRecord } from '../../data/tracker_record.ts';

interface DistributionCalendarProps {
  readonly services: Services;
  /** All records, the newest first. */
  readonly records: readonly TrackerRecord[];
}

const monthsShown = 6;

/** Shows on which days of half a year there are records. Months are numbered since January 1900. */
export class DistributionCalendarState extends ViewState<DistributionCalendarProps> {
  private lastMonth = this.newestMonth;

  /** If the newest month is in sight, a first record in the next one brings that into sight. */
  override propsChanged({ records }: DistributionCalendarProps): void {
    this.update(() => {
      if (this.lastMonth === newestMonthOf(records)) this.lastMonth = this.newestMonth;
    });
  }

  get isExpanded(): boolean {
    return this.settings.recordHeatmapExpanded;
  }

  /** The months that are shown, the newest first. */
  get months(): readonly DateTime[] {
    return Array.from({ length: monthsShown }, (_, place) => firstOfMonthSince1900(this.lastMonth - place));
  }

  /** Names the months, such as 2024年3月-8月 or 2023年11月-2024年4月. */
  get rangeLabel(): string {
    const [last, first] = [0, monthsShown - 1].map(place => firstOfMonthSince1900(this.lastMonth - place));
    if (!last || !first) return '';
    const lastYear = first.year === last.year ? '' : `${last.year}年`;
    return `${monthText(first)}-${lastYear}${last.month}月`;
  }

  get canGoForward(): boolean {
    return this.lastMonth < this.newestMonth;
  }

  get canGoBack(): boolean {
    const oldest = this.props.records.findLast(({ hasDay }) => hasDay);
    return oldest !== undefined && this.lastMonth - monthsShown >= monthIndexSince1900(oldest);
  }

  /** Goes on or back by half a year. */
  turn(step: 1 | -1): void {
    this.update(() => {
      this.lastMonth = Math.min(this.lastMonth + step * monthsShown, this.newestMonth);
    });
  }

  /** Shows or hides the months of all trackers, also after the next start. */
  toggle(): void {
    this.update(() => this.settings.change({ recordHeatmapExpanded: !this.isExpanded }));
  }

  private get settings() {
    return this.props.services.get(appSettingsKey);
  }

  private get newestMonth(): number {
    return newestMonthOf(this.props.records);
  }
}

function newestMonthOf([newest]: readonly TrackerRecord[]): number {
  return newest ? monthIndexSince1900(newest) : 0;
}
