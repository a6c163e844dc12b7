/*
 * Draws numbers of days as a line chart that fills the width of its box. ChangeChart measures the
 * box and the text scale, and names the picture for screen readers with the title and all values.
 * Once there is a width, Chart turns them into axes, a filled line and a dashed line at the
 * average. Points stand by their place in the series, evenly spaced whatever time lies between
 * them, and dates are looked up again from that place.
 */
import { chartsGridClasses } from '@mui/x-charts/ChartsGrid';
import { ChartsReferenceLine } from '@mui/x-charts/ChartsReferenceLine';
import { LineChart } from '@mui/x-charts/LineChart';
import { useId } from 'react';
import { AreaFill } from '../../ui_common/charts/axes_chart.tsx';
import { AxisTooltip } from '../../ui_common/charts/axis_tooltip.tsx';
import { hasReducedMotion } from '../../ui_common/charts/reduced_motion.tsx';
import { useBox } from '../../ui_common/split/use_box.tsx';
import { useTextMeasure } from '../../ui_common/text_measure/use_text_measure.tsx';
import type { CycleLengthEntry } from '../rules/cycle_statistics.ts';
import { dayAxis, labelledPoints } from './change_axes.ts';

interface ChangeChartProps {
  readonly title: string;
  /** The lengths, at least two, the oldest first. */
  readonly series: readonly CycleLengthEntry[];
  readonly average: number;
  /**
   * Goes to dayAxis together with startsAtZero, which works out the bounds and ticks of the
   * vertical axis.
   */
  readonly range: { readonly least: number; readonly most: number };
  readonly startsAtZero: boolean;
}

const color = 'var(--cv-accent)';

/** A chart of how many days it took each time, with a line at the average. */
export function ChangeChart(props: ChangeChartProps) {
  const { title, series } = props;
  const [{ width }, measure] = useBox();
  const { textScale } = useTextMeasure();
  // Grows with the text scale, as the axis labels below the chart do: 211 pixels at a scale of 1,
  // 222 at 2.
  const height = 200 + 11 * textScale;
  // With role img the parts of the drawing are not read out one by one, so each date and length
  // has to be in this text.
  const label = series.map(({ date, days }) => `${date.formatDateKey()}，${days}天`).join('；');
  return (
    <div ref={measure} role="img" aria-label={`${title}，${label}`} style={{ height, minWidth: 0 }}>
      {width > 0 && <Chart {...props} {...{ width, height, textScale }} />}
    </div>
  );
}

interface SizedChartProps extends ChangeChartProps {
  readonly width: number;
  readonly height: number;
  readonly textScale: number;
}

function Chart({ series, average, range, startsAtZero, width, height, textScale }: SizedChartProps) {
  // The gradient needs an id of its own on each chart, because the area refers to it by url and
  // ids are shared by the whole document.
  const gradient = useId();
  // With at least two entries this is 1 or more, so the horizontal axis has an extent. With 24
  // entries it is 23, and the axis runs from -0.575 to 23.
  const last = series.length - 1;
  const { min, max, ticks } = dayAxis(range, startsAtZero);
  // A place without an entry, such as a fraction, gives undefined and does not throw.
  const dateAt = (place: number) => series[place]?.date;
  const look = { disableTicks: true, disableLine: true };
  const labelStyle = { fill: 'var(--cv-muted)' };
  return (
    <LineChart
      {...{ width, height }}
      // The last day needs this room below the last point.
      margin={{ left: 0, right: 18 * textScale, top: 8, bottom: 0 }}
      series={[
        {
          data: series.map(({ days }) => days),
          color,
          area: true,
          baseline: 'min',
          curve: 'monotoneX',
          showMark: true,
          valueFormatter: days => `${days} 天`,
        },
      ]}
      xAxis={[
        {
          ...look,
          scaleType: 'linear',
          data: series.map((_, place) => place),
          // The first point does not lie on the numbers then.
          min: -last / 40,
          max: last,
          tickInterval: [...labelledPoints(series.length, width)],
          // labelledPoints has already chosen the places by the width. Returning true keeps the
          // axis from leaving out more of them.
          tickLabelInterval: () => true,
          tickLabelStyle: { ...labelStyle, fontSize: '0.6875rem' },
          // Below the axis there is room for month and day only, as in 1/6. Elsewhere, as in the
          // tooltip, the full date is given.
          valueFormatter: (place: number, { location }: { readonly location: string }) => {
            const date = dateAt(place);
            return location === 'tick' ? `${date?.month}/${date?.day}` : `${date?.formatDateKey()}`;
          },
          height: 1.4 * 11 * textScale + 10,
        },
      ]}
      yAxis={[
        {
          ...look,
          min,
          max,
          tickInterval: ticks,
          tickLabelStyle: { ...labelStyle, fontSize: '0.625rem' },
          width: 4 * 10 * textScale + 8 - 18,
        },
      ]}
      grid={{ horizontal: true }}
      hideLegend
      disableKeyboardNavigation
      skipAnimation={hasReducedMotion()}
      slots={{ tooltip: AxisTooltip }}
      slotProps={{ area: { fill: `url(#${gradient})`, filter: 'none' }, line: { strokeWidth: 2 } }}
      sx={{ [`& .${chartsGridClasses.line}`]: { stroke: 'var(--cv-border)', strokeOpacity: 0.4 } }}
    >
      <AreaFill id={gradient} color={color} opacity={[0.18, 0.01]} />
      <ChartsReferenceLine
        y={average}
        lineStyle={{ stroke: color, strokeOpacity: 0.6, strokeDasharray: '4 4' }}
      />
    </LineChart>
  );
}
