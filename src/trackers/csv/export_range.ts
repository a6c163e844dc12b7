/*
 * Turns the user's choice of days into a filter over the records of one item. ExportRangeState
 * holds just the choice and the custom dates; the filter, the count and the preview text are
 * worked out from them on each read, so nothing derived can go stale. The count runs through
 * filterExportRecords, which the export uses as well, so both select by the same rule.
 */
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';

/** The days whose records are wanted, both included; without them all days. */
export class RecordExportFilter {
  constructor(
    readonly start: DateTime | null = null,
    readonly end: DateTime | null = null,
  ) {}

  get isValid(): boolean {
    // A range with an open end is valid, and so is a single day, where both ends are equal.
    return !this.start || !this.end || this.start.epochDay <= this.end.epochDay;
  }

  matches({ epochDay }: Pick<TrackerRecord, 'epochDay'>): boolean {
    const { start, end } = this;
    return (!start || epochDay >= start.epochDay) && (!end || epochDay <= end.epochDay);
  }
}

export function filterExportRecords(
  filter: RecordExportFilter,
  records: readonly TrackerRecord[],
): readonly TrackerRecord[] {
  return records.filter(record => filter.matches(record));
}

export type ExportRangeChoice = 'all' | 'last7Days' | 'last30Days' | 'custom';

interface ExportRangeProps {
  readonly services: Services;
  readonly name: string;
}

/** Lets the user choose which records of an item go into a file. */
export class ExportRangeState extends ViewState<ExportRangeProps> {
  choice: ExportRangeChoice = 'all';
  /** The range that the user has set. It stays while another choice is looked at. */
  custom: { readonly start: DateTime; readonly end: DateTime } = { start: this.today, end: this.today };

  override start(): void {
    const { services } = this.props;
    this.listen(services.get(recordManagerKey).revision, () => this.update());
    // The choices of 7 and 30 days count back from today, so the view has to follow the day as
    // well as the records.
    this.listen(services.get(tickerKey).days, () => this.update());
  }

  get filter(): RecordExportFilter {
    const { choice, custom, today } = this;
    if (choice === 'all') return new RecordExportFilter();
    if (choice === 'custom') return new RecordExportFilter(custom.start, custom.end);
    // Both ends are included, so the offset is one less than the number of days: on January 31, -6
    // gives January 25 to 31, and -29 gives January 2 to 31.
    return new RecordExportFilter(today.addDays(choice === 'last7Days' ? -6 : -29), today);
  }

  get count(): number {
    const { services, name } = this.props;
    return filterExportRecords(this.filter, services.get(recordManagerKey).recordsOfName(name)).length;
  }

  get preview(): string {
    // An inverted range matches no record, so without this check first the user would read that
    // there are no records instead of what is wrong with the dates.
    if (!this.filter.isValid) return '开始日期不能晚于结束日期';
    const { count } = this;
    return count === 0 ? '该类别在所选日期内没有记录' : `将导出 ${count} 条记录`;
  }

  choose(choice: ExportRangeChoice): void {
    this.update(() => {
      this.choice = choice;
    });
  }

  setCustom(dates: { readonly start?: DateTime; readonly end?: DateTime }): void {
    this.update(() => {
      // An end that is missing from the argument keeps its former date, so each date chip can pass
      // just its own.
      this.custom = { ...this.custom, ...dates };
    });
  }

  /**
   * The initializer of custom reads this too, so the props must be in place before the fields of
   * this class are set.
   */
  private get today(): DateTime {
    return this.props.services.get(deviceKey).clock.today;
  }
}
