/*
 * Draws the statistics of one tracker from a single TrackerStatsState. The filters, totals and
 * trend get the whole state, while the shares and the distribution over time get just their
 * figures. Choices made in the cards change the state, from which the sections are then drawn
 * anew.
 */
import BarChartRounded from '@mui/icons-material/BarChartRounded';
import { type CSSProperties, type ReactNode, useContext } from 'react';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { trackerColor } from '../look/tracker_color.ts';
import { ShareCard } from './share_card.tsx';
import { StatsFilters } from './stats_filters.tsx';
import { TimeDistributionCard } from './time_distribution_card.tsx';
import { TotalsCard } from './totals_card.tsx';
import styles from './tracker_stats.module.css';
import { TrackerStatsState } from './tracker_stats.ts';
import { TrendCard } from './trend_card.tsx';

interface TrackerStatsProps {
  /** Name of the tracker. */
  readonly name: string;
  /** Whether the chart stands before the figures. */
  readonly chartFirst?: boolean;
  /** Stands below the charts. */
  readonly children?: ReactNode;
}

/** Shows what the records of a tracker add up to, how they go up and down, and on which days they fall. */
export function TrackerStats({ name, chartFirst = false, children }: TrackerStatsProps) {
  const services = useContext(ServicesContext);
  const stats = useViewState(TrackerStatsState, { services, name });
  const { records, filtered, isLoaded, share, distribution } = stats;
  // The test is on all records, not on the filtered ones: when a filter leaves nothing, the
  // filters must stay in sight so that the user can undo it. While loading, the box stays blank,
  // since an empty list does not yet mean that there is no data.
  if (records.length === 0) {
    return (
      <div className={styles.stats}>
        {isLoaded && (
          <EmptyState icon={BarChartRounded} text="暂无数据" hint="追踪一些数据后，这里会展示统计图表" />
        )}
      </div>
    );
  }

  const color = trackerColor(stats.colorValue);
  const accent = cssColor(color);
  // Made once and placed either before or after the trend, depending on chartFirst.
  const overview = <TotalsCard stats={stats} />;
  return (
    <div className={styles.stats} style={{ '--accent': accent } as CSSProperties}>
      <div className={styles.sections}>
        <StatsFilters stats={stats} accent={accent} />
        {!chartFirst && overview}
        <TrendCard stats={stats} />
        {chartFirst && overview}
        {share.length > 0 && (
          <ShareCard share={share} metric={stats.shareMetric} unit={stats.unitLabel} color={color} />
        )}
        {filtered.length > 0 && <TimeDistributionCard distribution={distribution} color={color} />}
        {children && <div className={styles.trailing}>{children}</div>}
      </div>
    </div>
  );
}
