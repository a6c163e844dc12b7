/*
 * Shows the rows of chips that set the time range, category, unit, granularity and metric of the
 * statistics. No choice is kept here: a press calls a method of `TrackerStatsState`, and what
 * appears as selected is read back from it. A range of the user's own takes a detour through a
 * date picker, and reaches the state once the dialog has closed with a result.
 */
import DateRangeRounded from '@mui/icons-material/DateRangeRounded';
import type { ReactNode } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { pickDateRange } from '../../month_grid/pickers/pick_date_range.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { PillChip } from '../../ui_common/rows/pill_chip.tsx';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import styles from './stats_filters.module.css';
import type { StatsRange } from './stats_scope.ts';
import type { TrackerStatsState } from './tracker_stats.ts';

interface StatsFiltersProps {
  readonly stats: TrackerStatsState;
  readonly accent: string;
}

/**
 * There is no entry for `custom`, since that chip opens a picker and carries the chosen dates as
 * its label.
 */
const presets = [
  ['all', '全部'],
  ['year', '近一年'],
  ['halfYear', '近半年'],
  ['threeMonths', '近三月'],
  ['oneMonth', '近一月'],
] as const;

const granularities = [
  ['all', '全部'],
  ['day', '按日'],
  ['week', '按周'],
  ['month', '按月'],
  ['year', '按年'],
] as const;

const metrics = [
  { value: 'count', label: '次数' },
  { value: 'value', label: '数值' },
] as const;

/** Lets the user choose which records the figures and charts are of, and how they are summed up. */
export function StatsFilters({ stats, accent }: StatsFiltersProps) {
  // For category and unit, null stands for no restriction and is put in front of the list as the
  // first chip. An empty unit is a choice of its own, labelled 无单位, so the unit label has to test
  // for null before it tests for emptiness. Both rows also stay visible while something is chosen,
  // even if the lists have become too short to show them; otherwise the user could not undo that
  // choice.
  const { rangePreset, customRange, categories, category, units, unit } = stats;
  // The metric switch appears when there are numbers to sum up. It shows `effectiveMetric`, the
  // metric in force, so the selected segment agrees with that.
  return (
    <section className={styles.filters} aria-label="筛选">
      <ChipRow label="时间范围">
        {presets.map(([preset, label]) => (
          <PillChip
            key={preset}
            label={label}
            selected={preset === rangePreset}
            color={accent}
            onClick={() => stats.chooseRange(preset)}
          />
        ))}
        <PillChip
          icon={<DateRangeRounded />}
          label={rangePreset === 'custom' && customRange ? rangeLabel(customRange) : '自定义'}
          selected={rangePreset === 'custom'}
          color={accent}
          onClick={() => void askForRange(stats)}
        />
      </ChipRow>
      {(categories.length > 0 || category !== null) && (
        <ChipRow label="类别">
          {[null, ...categories].map(choice => (
            <PillChip
              key={choice}
              label={choice ?? '全部'}
              selected={choice === category}
              color={accent}
              onClick={() => stats.chooseCategory(choice)}
            />
          ))}
        </ChipRow>
      )}
      {(units.length > 1 || unit !== null) && (
        <ChipRow label="单位">
          {[null, ...units].map(choice => (
            <PillChip
              key={choice}
              label={choice === null ? '全部单位' : choice || '无单位'}
              selected={choice === unit}
              color={accent}
              onClick={() => stats.chooseUnit(choice)}
            />
          ))}
          {stats.hasMixedUnits && (
            <p className={styles.note}>当前范围含多种单位，按次数统计。选择单个单位可查看数值。</p>
          )}
        </ChipRow>
      )}
      <div className={styles.line}>
        <ChipRow label="粒度">
          {granularities.map(([granularity, label]) => (
            <PillChip
              key={granularity}
              label={label}
              selected={granularity === stats.granularity}
              color={accent}
              onClick={() => stats.chooseGranularity(granularity)}
            />
          ))}
        </ChipRow>
        {stats.hasNumbers && (
          <ChipRow label="统计">
            <SegmentedButtonGroup
              label="统计"
              value={stats.effectiveMetric}
              options={metrics}
              onChange={metric => stats.chooseMetric(metric)}
              fontSize={12}
              equalWidths
            />
          </ChipRow>
        )}
      </div>
    </section>
  );
}

interface ChipRowProps {
  readonly label: string;
  readonly children: ReactNode;
}

/**
 * A fieldset with a legend ties the label to its chips, so that screen readers announce them as a
 * group.
 */
function ChipRow({ label, children }: ChipRowProps) {
  return (
    <fieldset className={styles.row}>
      <legend className={styles.label}>{label}</legend>
      <div className={styles.chips}>{children}</div>
    </fieldset>
  );
}

async function askForRange(stats: TrackerStatsState): Promise<void> {
  const { services } = stats.props;
  const { today } = services.get(deviceKey).clock;
  // The picker opens with the range chosen before, or else with the 30 days before today and today
  // itself.
  const range = await pickDateRange(services.get(presenterKey), {
    title: '选择日期范围',
    initialRange: stats.customRange ?? { start: today.addDays(-30), end: today },
    firstDay: DateTime.wall(2000, 1, 1),
    lastDay: DateTime.wall(2100, 12, 31),
  });
  // The page may have been left while the dialog was open, so `isGone` is checked after the wait.
  // Closing the dialog without a range leaves the former choice as it was.
  if (range && !stats.isGone) stats.chooseRange('custom', range);
}

/** Writes a range such as 3/1–3/31. */
function rangeLabel({ start, end }: StatsRange): string {
  // The years are left out, so a range from December 2023 to January 2024 reads 12/1–1/31.
  return `${start.month}/${start.day}–${end.month}/${end.day}`;
}
