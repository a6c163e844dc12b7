import { areLoaded } from '../../app_state/data_store.ts';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { compareTexts } from '../../base/text/compare_texts.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { dayStreak, recordAge } from '../figures/record_days.ts';
import { type NumbersOfRecords, numbersIn, numericUnitsOf, recordNumbers } from '../figures/record_number.ts';
import { unitOf } from '../figures/units.ts';
import { type CategoryShare, computeCategoryShare } from './category_share.ts';
import { computeNumberStats, computeTimeDistribution, type NumberStats } from './record_stats.ts';
import type { StatsMetric } from './stat_figures.ts';
import {
  fittingGranularity,
  rangeOfPreset,
  recordsInRange,
  type StatsGranularity,
  type StatsRange,
  type StatsRangePreset,
} from './stats_scope.ts';
import { Trend } from './trend.ts';

interface TrackerStatsProps {
  readonly services: Services;
  /** Name of the tracker. */
  readonly name: string;
}

export type StatsChartType = 'line' | 'bar';

/** Figures and charts of one tracker, of all its records or of some. */
export class TrackerStatsState extends ViewState<TrackerStatsProps> {
  /** All records of the tracker, the newest first. */
  records: readonly TrackerRecord[] = [];
  /** Whether the records are read. Until then nobody knows whether there are any. */
  isLoaded = false;
  /** The records that the figures are of. */
  filtered: readonly TrackerRecord[] = [];
  /** The categories (类别) of the records, in order. */
  categories: readonly string[] = [];
  /** Units of the numbers in range and category, in order; '' stands for numbers without a unit. */
  units: readonly string[] = [];

  rangePreset: StatsRangePreset = 'all';
  /** The range that the user has set. Kept while another one is chosen. */
  customRange: StatsRange | null = null;
  /** The chosen category; null for all. The same goes for the unit. */
  category: string | null = null;
  unit: string | null = null;
  metric: StatsMetric = 'value';
  chartType: StatsChartType =
    this.props.services.get(appSettingsKey).recordDefaultChartType === 'bar' ? 'bar' : 'line';

  trend = new Trend([], null, 'day');
  /** Shares of the categories. Empty where there is only one, or none. */
  share: readonly CategoryShare[] = [];
  /** The numbers of the records. Null where they are not of one kind. */
  numbers: NumbersOfRecords | null = null;
  /** The figures, for each number that a record says. Empty where there are none. */
  numberStats: readonly NumberStats[] = [];
  distribution = computeTimeDistribution([]);
  streak = 0;
  /** Whether the run has ended: neither today nor yesterday has a record. */
  isStreakOver = false;

  private fitting: StatsGranularity = 'day';
  private chosenGranularity: StatsGranularity | null = null;

  override start(): void {
    const { services } = this.props;
    this.listen(this.trackers.revision, () => this.reload());
    this.listen(services.get(tickerKey).days, () => this.update(() => this.countStreak()));
    this.reload();
    // If the records cannot be read, the start has told the user.
    void areLoaded(this.trackers).then(isRead => {
      if (isRead && !this.isLoaded) this.update(() => (this.isLoaded = true));
    });
  }

  get colorValue(): number {
    return this.trackers.categoryByName(this.props.name).colorValue;
  }

  /** The granularity that the user has chosen, else the one that fits the records. */
  get granularity(): StatsGranularity {
    return this.chosenGranularity ?? this.fitting;
  }

  /** Whether values can be shown: numbers of several units do not add up. */
  get hasNumbers(): boolean {
    return this.unit !== null || this.units.length === 1;
  }

  get hasMixedUnits(): boolean {
    return this.unit === null && this.units.length > 1;
  }

  get effectiveMetric(): StatsMetric {
    return this.hasNumbers ? this.metric : 'count';
  }

  /** What the shares are of. Weights have no part of a whole, so their records are counted. */
  get shareMetric(): StatsMetric {
    return this.numbers?.areStates ? 'count' : this.effectiveMetric;
  }

  get unitLabel(): string {
    return this.unit ?? (this.units.length === 1 ? (this.units[0] ?? '') : '');
  }

  chooseRange(preset: StatsRangePreset, customRange = this.customRange): void {
    this.update(() => {
      this.rangePreset = preset;
      this.customRange = customRange;
      this.filter();
    });
  }

  chooseCategory(category: string | null): void {
    this.update(() => {
      this.category = category;
      this.filter();
    });
  }

  chooseUnit(unit: string | null): void {
    this.update(() => {
      this.unit = unit;
      this.filter();
    });
  }

  chooseGranularity(granularity: StatsGranularity): void {
    this.update(() => {
      this.chosenGranularity = granularity;
      this.sumUp();
    });
  }

  chooseMetric(metric: StatsMetric): void {
    this.update(() => {
      this.metric = metric;
      this.sumUp();
    });
  }

  /** Chooses the type of chart, until the page is closed: the setting only says how it begins. */
  chooseChartType(chartType: StatsChartType): void {
    this.update(() => {
      this.chartType = chartType;
    });
  }

  private get trackers() {
    return this.props.services.get(recordManagerKey);
  }

  private reload(): void {
    const records = this.trackers.recordsOfName(this.props.name);
    // Other trackers change, too; this one may only have got another colour.
    if (records === this.records) {
      this.update();
      return;
    }
    this.update(() => {
      this.records = records;
      this.categories = categoriesOf(records);
      this.fitting = fittingGranularity(records) ?? this.fitting;
      this.filter();
    });
  }

  private filter(): void {
    const { category } = this;
    const range = rangeOfPreset(this.rangePreset, this.records[0], this.customRange);
    const inRange = recordsInRange(this.records, range);
    const ofCategory =
      category === null ? inRange : inRange.filter(record => categoryOf(record) === category);
    this.units = [...numericUnitsOf(ofCategory)].sort(compareTexts);
    const unit = this.unit !== null && this.units.includes(this.unit) ? this.unit : null;
    this.unit = unit;
    this.filtered =
      unit === null
        ? ofCategory
        : ofCategory.filter(
            record => unitOf(record.unit).kind === unitOf(unit).kind && recordNumbers(record).length > 0,
          );
    // When one of several units is chosen, its values are shown.
    if (!this.hasNumbers) this.metric = 'value';
    this.numbers = this.hasNumbers ? numbersIn(this.unitLabel, this.filtered) : null;
    this.numberStats = (this.numbers?.values ?? []).flatMap(values => computeNumberStats(values) ?? []);
    this.distribution = computeTimeDistribution(this.filtered);
    this.countStreak();
    this.sumUp();
  }

  private countStreak(): void {
    const { today } = this.props.services.get(deviceKey).clock;
    const [newest] = this.filtered;
    this.streak = dayStreak(this.filtered, today);
    this.isStreakOver = newest !== undefined && recordAge(newest, today) > 1;
  }

  private sumUp(): void {
    const { granularity, filtered } = this;
    const numbers = this.effectiveMetric === 'value' ? this.numbers : null;
    this.trend = new Trend(filtered, numbers, granularity === 'all' ? 'day' : granularity);
    const isShared = this.category === null && categoriesOf(filtered).length > 1;
    const values = this.shareMetric === 'value' ? this.numbers?.values[0] : null;
    this.share = isShared ? computeCategoryShare(filtered, values ?? null) : [];
  }
}

function categoriesOf(records: readonly TrackerRecord[]): readonly string[] {
  return [...new Set(records.map(categoryOf))].filter(Boolean).sort(compareTexts);
}

function categoryOf({ type }: TrackerRecord): string {
  return type.trim();
}
