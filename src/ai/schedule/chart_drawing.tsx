import { BarChart } from '@mui/x-charts/BarChart';
import { LineChart } from '@mui/x-charts/LineChart';
import { PieArcLabel, type PieArcLabelProps, PieChart } from '@mui/x-charts/PieChart';
import { useId } from 'react';
import { AreaFill, axesChartLook } from '../../ui_common/charts/axes_chart.tsx';
import { chartTexts } from '../../ui_common/charts/chart_texts.tsx';
import { hasReducedMotion } from '../../ui_common/charts/reduced_motion.tsx';
import {
  barRange,
  type chartPoints,
  formatChartNumber,
  labelledPlaces,
  lineRange,
  valueWithUnit,
} from './chart_data.ts';
import styles from './chart_drawing.module.css';

interface ChartDrawingProps {
  readonly type: 'line' | 'bar' | 'pie';
  /** At least one point. */
  readonly points: ReturnType<typeof chartPoints>;
  readonly title: string;
  readonly unit: string;
}

/** Draws a chart. It has a file of its own, which is only fetched for answers with one. */
export function ChartDrawing({ type, ...props }: ChartDrawingProps) {
  return type === 'pie' ? <PieCard {...props} /> : <AxesCard {...props} type={type} />;
}

const accent = 'var(--cv-accent)';
const height = 220;
const mostDots = 49;

function AxesCard({ type, points, title, unit }: ChartDrawingProps) {
  const gradient = useId();
  const isLine = type === 'line';
  const values = points.map(({ value }) => value);
  const labels = labelledPlaces(points.length, isLine ? 6 : 8);
  const look = {
    disableTicks: true,
    disableLine: true,
    tickLabelStyle: { fontSize: '0.625rem', fill: 'var(--cv-muted)' },
  };
  const bottom = {
    ...look,
    data: values.map((_, place) => place),
    height: 32,
    tickInterval: [...labels],
    tickLabelInterval: () => true,
    valueFormatter: (place: number) => points[place]?.label ?? '',
  };
  const left = {
    ...look,
    ...(isLine ? lineRange : barRange)(values),
    width: 40,
    tickNumber: 4,
    valueFormatter: formatChartNumber,
  };
  const series = {
    data: values,
    color: accent,
    label: title,
    valueFormatter: (value: number | null) => valueWithUnit(value ?? 0, unit),
  };
  const common = { ...axesChartLook(12), height, yAxis: [left] };
  if (!isLine) {
    // Few bars keep a wide gap, so that they do not become broad.
    const gap = Math.max(0.3, 1 - points.length / 25);
    return (
      <BarChart
        {...common}
        series={[series]}
        xAxis={[{ ...bottom, scaleType: 'band', categoryGapRatio: gap }]}
        borderRadius={4}
      />
    );
  }
  const last = points.length - 1;
  // Keeps the first dot away from the numbers at the side.
  const margin = last === 0 ? 1 : last / 40;
  return (
    <LineChart
      {...common}
      series={[{ ...series, area: true, curve: 'monotoneX', showMark: points.length <= mostDots }]}
      xAxis={[{ ...bottom, scaleType: 'linear', min: -margin, max: last + margin }]}
      slotProps={{ area: { fill: `url(#${gradient})`, filter: 'none' }, line: { strokeWidth: 2.4 } }}
    >
      <AreaFill id={gradient} color={accent} opacity={[0.22, 0.03]} />
    </LineChart>
  );
}

/** Colours the slices: each is a step further round the colours, beginning with that of the theme. */
function sliceColor(place: number): string {
  return `hsl(from ${accent} calc(h + ${place * 38}) clamp(45, s, 84) clamp(38, l, 62))`;
}

function PieCard({ points, title, unit }: Omit<ChartDrawingProps, 'type'>) {
  const total = points.reduce((sum, { value }) => sum + value, 0);
  const percent = (value: number) => (total === 0 ? '0%' : `${((value / total) * 100).toFixed(1)}%`);
  return (
    <div className={styles.pieChart}>
      <div className={styles.parts}>
        <PieChart
          height={200}
          margin={0}
          hideLegend
          skipAnimation={hasReducedMotion()}
          localeText={chartTexts}
          series={[
            {
              data: points.map(({ label, value }, id) => ({
                id,
                label,
                // A share below 0 cannot be drawn. Where all are 0, the slices are alike.
                value: total === 0 ? 1 : Math.max(value, 0),
                color: sliceColor(id),
              })),
              innerRadius: 34,
              outerRadius: 72,
              arcLabelRadius: 54,
              valueFormatter: (_, { dataIndex }) => valueWithUnit(points[dataIndex]?.value ?? 0, unit),
              arcLabel: ({ id }) => percent(points[Number(id)]?.value ?? 0),
              arcLabelMinAngle: 28,
            },
          ]}
          slots={{ pieArcLabel: PercentLabel }}
          slotProps={{ pieArc: { stroke: 'var(--cv-surface)', strokeWidth: 2 } }}
        />
        <ul className={styles.legend} aria-label={title}>
          {points.map(({ label, value }, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: labels may be the same, and the list never changes.
            <li key={place}>
              <span className={styles.swatch} style={{ background: sliceColor(place) }} />
              {label} · {valueWithUnit(value, unit)}
            </li>
          ))}
        </ul>
      </div>
    </div>
  );
}

/** The share in black on a light slice and in white on a dark one. */
function PercentLabel(props: PieArcLabelProps) {
  const fill = `lch(from ${props.color} calc((60 - l) * infinity) 0 0)`;
  return <PieArcLabel {...props} style={{ fill, fontSize: '0.6875rem', fontWeight: 600 }} />;
}
