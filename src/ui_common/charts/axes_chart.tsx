import { chartsGridClasses } from '@mui/x-charts/ChartsGrid';
import { AxisTooltip } from './axis_tooltip.tsx';
import { chartTexts } from './chart_texts.tsx';
import { hasReducedMotion } from './reduced_motion.tsx';

/**
 * The look of charts with numbers at the left and lines that lead to them. The lines have so many percent of the text's
 * colour.
 */
export function axesChartLook(lineStrength: number) {
  const stroke = `color-mix(in srgb, var(--cv-text) ${lineStrength}%, transparent)`;
  return {
    margin: { left: 0, right: 16, top: 8, bottom: 0 },
    grid: { horizontal: true },
    hideLegend: true,
    skipAnimation: hasReducedMotion(),
    localeText: chartTexts,
    slots: { tooltip: AxisTooltip },
    sx: { [`& .${chartsGridClasses.line}`]: { stroke } },
  };
}

interface AreaFillProps {
  /** The name of this fill: a chart draws its area with `url(#id)`. */
  readonly id: string;
  readonly color: string;
  /** How strong the colour is at the line and at the bottom. */
  readonly opacity: readonly [number, number];
}

/** The colour of the area below a line, which fades downwards. */
export function AreaFill({ id, color, opacity }: AreaFillProps) {
  return (
    <linearGradient id={id} x1="0" y1="0" x2="0" y2="1">
      <stop offset="0" stopColor={color} stopOpacity={opacity[0]} />
      <stop offset="1" stopColor={color} stopOpacity={opacity[1]} />
    </linearGradient>
  );
}
