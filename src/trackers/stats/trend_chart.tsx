import { BarChart } from '@mui/x-charts/BarChart';
import { LineChart } from '@mui/x-charts/LineChart';
import { useId, useMemo } from 'react';
import { AreaFill, axesChartLook } from '../../ui_common/charts/axes_chart.tsx';
import { useBox } from '../../ui_common/split/use_box.tsx';
import { useTextMeasure } from '../../ui_common/text_measure/use_text_measure.tsx';
import { formatStatValue, type StatsMetric, withUnit } from './stat_figures.ts';
import type { StatsGranularity } from './stats_scope.ts';
import type { StatsChartType } from './tracker_stats.ts';
import type { Trend } from './trend.ts';
import {
  barWidth,
  bottomLabelLayout,
  bucketAxisLabel,
  bucketTooltipLabel,
  formatAxisNumber,
  numbersWidth,
  valueRange,
} from './trend_axes.ts';
import styles from './trend_chart.module.css';

interface TrendChartProps {
  readonly title: string;
  readonly trend: Trend;
  readonly type: StatsChartType;
  readonly granularity: StatsGranularity;
  readonly metric: StatsMetric;
  readonly unit: string;
  /** Whether the values are states: they are drawn where they lie, not from 0. */
  readonly areStates: boolean;
}

const height = 220;
const color = 'var(--line)';
const mostDaysWithoutYear = 2 * 366;
/** A line with more points has no dots, which would hide it. */
const mostDots = 40;
/** With more bars than these, all are drawn in one go, without growing. */
const mostMoving = 60;
/** Pixels from one point or bar to the next. Closer ones cannot be told apart. */
const leastStep = { line: 2, bar: 3 };

export function TrendChart(props: TrendChartProps) {
  const [{ width }, measure] = useBox();
  return (
    <div ref={measure} className={styles.chart} style={{ height }}>
      {width > 0 && <SizedChart {...props} width={width} />}
    </div>
  );
}

function SizedChart(props: TrendChartProps & { readonly width: number }) {
  const { title, trend, type, granularity, metric, unit, areStates, width } = props;
  const { textScale } = useTextMeasure();
  const gradient = useId();
  const isLine = type === 'line';
  const places = Math.max(Math.floor((width - numbersWidth) / leastStep[type]), 1);
  const buckets = useMemo(
    // A line of values leads from one to the next, past the days without any.
    () => (isLine ? trend.points(places, metric === 'count') : trend.bars(places)),
    [isLine, trend, places, metric],
  );
  const { min, max } = valueRange(
    buckets.flatMap(({ value, others, hasData }) =>
      hasData || !areStates ? [value, ...others.filter(other => other !== null)] : [],
    ),
    areStates,
  );
  // A point stands where its day is. Bars stand side by side, even where there is no room for all days.
  const count = isLine ? trend.length : buckets.length;
  // Over several years, days without their years would not tell where a point is.
  const days = trend.startOf(trend.length - 1).daysSince(trend.startOf(0));
  const labelled = days > mostDaysWithoutYear && granularity !== 'year' ? 'month' : granularity;
  const labels = bottomLabelLayout(count, width, labelled, textScale);
  const startAt = (place: number) => trend.startOf(isLine ? place : (buckets[place]?.index ?? 0));
  const labelStyle = { fontSize: '0.625rem', fill: 'var(--cv-muted)' };

  const bottom = {
    data: isLine ? buckets.map(({ index }) => index) : buckets.map((_, place) => place),
    valueFormatter: (place: number, { location }: { readonly location: string }) =>
      location === 'tick'
        ? bucketAxisLabel(startAt(place), labelled)
        : bucketTooltipLabel(startAt(place), granularity),
    tickInterval: [...labels.labelled],
    tickLabelInterval: () => true,
    tickLabelStyle: { ...labelStyle, ...(labels.isRotated && { angle: -45, textAnchor: 'end' as const }) },
    height: labels.height,
    disableTicks: true,
    disableLine: true,
  };
  const left = {
    min,
    max,
    valueFormatter: formatAxisNumber,
    tickNumber: 4,
    tickMinStep: metric === 'count' ? 1 : 0,
    tickLabelStyle: labelStyle,
    width: numbersWidth,
    disableTicks: true,
    disableLine: true,
  };
  const lines = buckets.reduce((most, { others }) => Math.max(most, 1 + others.length), 1);
  const series = Array.from({ length: lines }, (_, place) => ({
    data: buckets.map(({ value, others, hasData }) => {
      if (!hasData && areStates) return null;
      return place === 0 ? value : (others[place - 1] ?? null);
    }),
    // Of two numbers such as 138/85, the second one stands back.
    color: place === 0 ? color : `color-mix(in oklab, ${color} 40%, var(--cv-muted))`,
    label: lines === 1 ? title : `数值 ${place + 1}`,
    valueFormatter: (value: number | null) =>
      value === null ? null : withUnit(formatStatValue(value, metric), metric === 'value' ? unit : ''),
  }));
  const common = { ...axesChartLook(10), width, height };
  if (!isLine) {
    const bar = barWidth(count, width);
    const room = Math.max(width - numbersWidth, 1) / count;
    return (
      <BarChart
        {...common}
        // The bars of one place lie one before the other, the lower one in front.
        series={series.toSorted((one, other) => (other.data[0] ?? 0) - (one.data[0] ?? 0))}
        xAxis={[{ ...bottom, scaleType: 'band', categoryGapRatio: 1 - bar / room, barGapRatio: -1 }]}
        yAxis={[left]}
        borderRadius={Math.min(4, bar / 2)}
        renderer={count > mostMoving ? 'svg-batch' : 'svg-single'}
      />
    );
  }
  // The margin keeps the first dot off the numbers.
  const margin = count === 1 ? 1 : (count - 1) / 80;
  return (
    <LineChart
      {...common}
      series={series.map((line, place) => ({
        ...line,
        area: place === 0 && lines === 1,
        connectNulls: true,
        curve: 'monotoneX',
        showMark: buckets.length <= mostDots,
      }))}
      xAxis={[{ ...bottom, scaleType: 'linear', min: -margin, max: count - 1 + margin }]}
      yAxis={[left]}
      slotProps={{ area: { fill: `url(#${gradient})`, filter: 'none' }, line: { strokeWidth: 2.4 } }}
    >
      <AreaFill id={gradient} color={color} opacity={[0.25, 0.03]} />
    </LineChart>
  );
}
