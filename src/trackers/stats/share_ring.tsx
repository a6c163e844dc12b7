/*
 * Draws the category shares as an MUI pie chart with a hole, percentages on the slices and a
 * tooltip of its own. A slice is known by its place in `slices`, which serves as the id of its
 * arc, finds its texts again and is reported to the caller on highlight. The tooltip gets its text
 * through the chart's value formatter, so formatter and tooltip must agree on the separator.
 */
import { ChartsTooltipContainer, useItemTooltip } from '@mui/x-charts/ChartsTooltip';
import { PieArcLabel, type PieArcLabelProps, PieChart } from '@mui/x-charts/PieChart';
import type { CSSProperties } from 'react';
import { chartTexts } from '../../ui_common/charts/chart_texts.tsx';
import styles from '../../ui_common/charts/chart_tooltip.module.css';
import { hasReducedMotion } from '../../ui_common/charts/reduced_motion.tsx';
import { type Color, contrastOn, cssColor, opaque } from '../../ui_common/look/color.ts';

interface ShareSlice {
  readonly name: string;
  readonly value: number;
  /** The value as the user reads it. */
  readonly text: string;
  readonly percent: string;
  readonly color: Color;
}

interface ShareRingProps {
  readonly slices: readonly ShareSlice[];
  /** Called with the place of the slice that is pointed at, or null. */
  readonly onSelect: (place: number | null) => void;
}

/** In degrees. Narrower slices have no room for their percentage. */
const leastLabelledAngle = 24;

/** The ring of the categories. One below 0 has no slice. */
export function ShareRing({ slices, onSelect }: ShareRingProps) {
  // When no value is above 0 the pie would have nothing to draw, so the ring is left out
  // altogether. A single positive value is enough to show it.
  if (!slices.some(({ value }) => value > 0)) return null;
  return (
    <PieChart
      height={180}
      margin={0}
      hideLegend
      skipAnimation={hasReducedMotion()}
      localeText={chartTexts}
      onHighlightChange={item => onSelect(item?.dataIndex ?? null)}
      series={[
        {
          data: slices.map(({ name, value, color }, id) => ({
            id,
            value: Math.max(value, 0),
            label: name,
            color: cssColor(color),
          })),
          innerRadius: 36,
          outerRadius: 70,
          highlighted: { additionalRadius: 10 },
          highlightScope: { highlight: 'item' },
          // The full-width comma is what `PointedAt` splits at, as in "12.5 kg，18.2%". Change both
          // together.
          valueFormatter: (_, { dataIndex }) => `${slices[dataIndex]?.text}，${slices[dataIndex]?.percent}`,
          arcLabel: ({ id }) => slices[Number(id)]?.percent ?? '',
          arcLabelMinAngle: leastLabelledAngle,
        },
      ]}
      slots={{ tooltip: ShareTooltip, pieArcLabel: PercentLabel }}
      slotProps={{ pieArc: { stroke: 'var(--cv-surface)', strokeWidth: 2 } }}
    />
  );
}

function PercentLabel(props: PieArcLabelProps) {
  // The chart hands the colour over as CSS text. Dropping its first character and reading the rest
  // as hexadecimal turns "#ec1313" into the number 0xec1313, so `cssColor` has to yield that form
  // for the slices.
  const slice = opaque(Number.parseInt(props.color.slice(1), 16));
  return (
    <PieArcLabel
      {...props}
      style={{ fill: cssColor(contrastOn(slice)), fontSize: '0.6875rem', fontWeight: 600 }}
    />
  );
}

function ShareTooltip() {
  return (
    <ChartsTooltipContainer trigger="item">
      <PointedAt />
    </ChartsTooltipContainer>
  );
}

/**
 * Has to be rendered inside the chart, because the hook reads the pointed item from the chart's
 * context. It yields nothing while no slice is pointed at.
 */
function PointedAt() {
  const slice = useItemTooltip<'pie'>();
  if (!slice) return null;
  const [text, percent] = (slice.formattedValue ?? '').split('，');
  return (
    <div className={styles.tooltip} style={{ border: `2px solid ${slice.color}` }}>
      <span className={styles.name} style={{ '--slice': slice.color } as CSSProperties}>
        {slice.label}
      </span>
      <strong>{text}</strong>
      {percent}
    </div>
  );
}
