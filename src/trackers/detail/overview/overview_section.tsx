/*
 * Lays out figures that detail.stats has worked out already; what is decided here is the wording,
 * the units and which parts appear. The flag canShowNumericStats governs both the highlighted card
 * and the second table, and areStates turns their titles from totals to averages. The calendar at
 * the end takes the records themselves, not the stats.
 */
import BarChartRounded from '@mui/icons-material/BarChartRounded';
import type { CSSProperties } from 'react';
import { cssColor } from '../../../ui_common/look/color.ts';
import { noValue } from '../../figures/record_number.ts';
import type { TrackerDetailState } from '../tracker_detail.ts';
import { ComparisonTable } from './comparison_table.tsx';
import { DistributionCalendar } from './distribution_calendar.tsx';
import { MetricCard } from './metric_card.tsx';
import styles from './overview_section.module.css';
import { SectionHeader } from './section_header.tsx';

interface OverviewSectionProps {
  readonly detail: TrackerDetailState;
  readonly title: string;
}

/** Sums up all records: how many, how often, compared with the time before, and on which days. */
export function OverviewSection({ detail, title }: OverviewSectionProps) {
  const { stats, item, records, props } = detail;
  const { canShowNumericStats } = stats;
  // Spreading splits the unit by code points, so the cut below cannot halve a surrogate pair.
  const letters = [...stats.unit];
  // A long unit would leave no room for the figures. The records show it whole.
  const isLongUnit = letters.length > 6;
  // A unit of six characters, such as abcdef, is shown whole. With seven, abcdefg, the table shows
  // bare numbers and the card shows abcde….
  const unit = isLongUnit ? '' : stats.unit;
  // The placeholder for a missing value stays without a unit.
  const withOwnUnit = (value: string) => (value === noValue ? value : value + unit);
  // A colour value of 0 stands for no colour of its own here, so the app's accent is used. The
  // style sheet receives the result as --accent.
  const accent = item.colorValue === 0 ? 'var(--cv-accent)' : cssColor(item.colorValue);
  return (
    <section className={styles.section} style={{ '--accent': accent } as CSSProperties}>
      <SectionHeader icon={<BarChartRounded />} title={title} />
      <dl className={styles.metrics}>
        <MetricCard label="共追踪" value={`${stats.count}`} unit="次" />
        <MetricCard label="覆盖天数" value={`${stats.recordDays}`} unit="天" />
        <MetricCard label="均频率" value={stats.avgFrequency} unit="天/次" />
        {canShowNumericStats && (
          <MetricCard
            label={stats.areStates ? '平均值' : '累计总值'}
            value={stats.totalValue}
            unit={isLongUnit ? `${letters.slice(0, 5).join('')}…` : unit}
            isHighlighted
          />
        )}
      </dl>
      {stats.hasMixedUnits && <p className={styles.note}>记录包含多种单位，可在图表中按单位查看数值统计。</p>}
      <ComparisonTable
        title="次数对比"
        rows={[
          { label: '本周 / 上周', current: `${stats.thisWeek}次`, prev: `${stats.lastWeek}次` },
          { label: '本月 / 上月', current: `${stats.thisMonth}次`, prev: `${stats.lastMonth}次` },
          { label: '本年 / 去年', current: `${stats.thisYear}次`, prev: `${stats.lastYear}次` },
        ]}
      />
      {canShowNumericStats && (
        <ComparisonTable
          title={stats.areStates ? '平均值对比' : '数值对比'}
          rows={[
            ['本周 / 上周', stats.thisWeekValue, stats.lastWeekValue] as const,
            ['本月 / 上月', stats.thisMonthValue, stats.lastMonthValue] as const,
            ['本年 / 去年', stats.thisYearValue, stats.lastYearValue] as const,
          ].map(([label, current, prev]) => ({
            label,
            current: withOwnUnit(current),
            prev: withOwnUnit(prev),
          }))}
        />
      )}
      <DistributionCalendar records={records} services={props.services} color={item.colorValue} />
    </section>
  );
}
