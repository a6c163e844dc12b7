/*
 * Draws the trend that the state has worked out, as a line or as bars, with a switch between the
 * two in the heading. The switch changes the chart type in the state and leaves the trend itself
 * as it is. A trend without buckets gives way to a notice, but the switch remains.
 */
import BarChartRounded from '@mui/icons-material/BarChartRounded';
import InboxOutlined from '@mui/icons-material/InboxOutlined';
import ShowChartRounded from '@mui/icons-material/ShowChartRounded';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { StatsSection } from './stats_section.tsx';
import type { TrackerStatsState } from './tracker_stats.ts';
import styles from './trend_card.module.css';
import { TrendChart } from './trend_chart.tsx';

const chartTypes = [
  { value: 'line', label: '折线图', tooltip: '折线图', icon: ShowChartRounded },
  { value: 'bar', label: '柱状图', tooltip: '柱状图', icon: BarChartRounded },
] as const;

/** Shows how much there was in each day, week, month or year, or how it was. */
export function TrendCard({ stats }: { readonly stats: TrackerStatsState }) {
  // The effective metric is the one that the trend was built with. The plain metric may still say
  // 'value' where several units force a count, and title and axis would then not match the
  // buckets.
  const { trend, chartType, granularity, effectiveMetric: metric, unitLabel } = stats;
  const title = metric === 'count' ? '次数趋势' : '数值趋势';
  return (
    <StatsSection
      title={title}
      trailing={
        <SegmentedButtonGroup
          label="图表"
          value={chartType}
          options={chartTypes}
          onChange={type => stats.chooseChartType(type)}
          fontSize={12}
          segmentPadding={8}
          minSegmentWidth={44}
          equalWidths
          iconOnlyFallback
        />
      }
    >
      {trend.length === 0 ? (
        <div className={styles.nothing}>
          <EmptyState look="section" icon={InboxOutlined} text="当前筛选条件下暂无数据" />
        </div>
      ) : (
        <TrendChart
          title={title}
          trend={trend}
          type={chartType}
          granularity={granularity}
          metric={metric}
          unit={unitLabel}
          areStates={metric === 'value' && stats.numbers?.areStates === true}
        />
      )}
    </StatsSection>
  );
}
