import type { DateTime } from '../../base/time/date_time.ts';
import { formatValueFigure } from './stat_figures.ts';
import type { StatsGranularity } from './stats_scope.ts';

/** Writes a number in short, such as 1.5k, 2.5M or 12.0. */
export function formatAxisNumber(value: number): string {
  const size = Math.abs(value);
  if (size >= 1_000_000) return `${(value / 1_000_000).toFixed(1)}M`;
  if (size >= 1000) return `${(value / 1000).toFixed(1)}k`;
  return formatValueFigure(value);
}

/**
 * The range of the axis: from 0, with some room above the highest value. For states only where they lie, or 70 and 71
 * kg would look alike.
 */
export function valueRange(values: readonly number[], areStates = false) {
  if (areStates && values.length > 0) {
    const [least, most] = [values.reduce((a, b) => Math.min(a, b)), values.reduce((a, b) => Math.max(a, b))];
    const room = (most - least) * 0.2 || 1;
    // The axis goes below 0 only where a value does.
    return { min: least < 0 ? least - room : Math.max(least - room, 0), max: most + room };
  }
  const min = values.reduce((low, value) => Math.min(low, value), 0);
  const max = values.reduce((high, value) => Math.max(high, value), 0);
  return { min, max: max === min ? max + 1 : max + 0.2 * (max - min) };
}

/** Names a bucket below the chart: 3/5, 2024/03, 2024. */
export function bucketAxisLabel({ year, month, day }: DateTime, granularity: StatsGranularity): string {
  if (granularity === 'year') return `${year}`;
  return granularity === 'month' ? `${year}/${twoDigits(month)}` : `${month}/${day}`;
}

/** Names a bucket that is pointed at: 2024-03-05, 自 2024-03-04 起, 2024-03, 2024. */
export function bucketTooltipLabel(start: DateTime, granularity: StatsGranularity): string {
  const { year, month, day } = start;
  if (granularity === 'year') return `${year}`;
  const ofMonth = `${year}-${twoDigits(month)}`;
  if (granularity === 'month') return ofMonth;
  const ofDay = `${ofMonth}-${twoDigits(day)}`;
  return granularity === 'week' ? `自 ${ofDay} 起` : ofDay;
}

function twoDigits(part: number): string {
  return `${part}`.padStart(2, '0');
}

/** Width of the numbers beside the chart. */
export const numbersWidth = 42;

/** Width of a label at the usual size of texts. */
function labelWidth(granularity: StatsGranularity): number {
  if (granularity === 'year') return 26;
  return granularity === 'month' ? 42 : 30;
}

interface BottomLabels {
  /** Places that have a label: the first and the last one, and as many between as there is room for. */
  readonly labelled: readonly number[];
  readonly isRotated: boolean;
  readonly height: number;
}

export function bottomLabelLayout(
  count: number,
  width: number,
  granularity: StatsGranularity,
  textScale = 1,
): BottomLabels {
  const upright = { isRotated: false, height: 32 };
  if (count < 2) return { ...upright, labelled: count === 1 ? [0] : [] };
  const available = Math.max(0, width - numbersWidth);
  const label = labelWidth(granularity) * textScale;
  const fitting = (room: number) => Math.min(Math.max(Math.floor(available / room) + 1, 2), count);
  if (fitting(label + 8) === count) return { ...upright, labelled: [...new Array(count).keys()] };
  // At most every second one has a label: where only a few are missing, it looks like a mistake.
  const shown = Math.max(Math.min(fitting(label * 0.72 + 8), Math.ceil(count / 2)), 2);
  const labelled = Array.from({ length: shown }, (_, place) =>
    Math.round(((count - 1) * place) / (shown - 1)),
  );
  return { labelled, isRotated: true, height: 60 };
}

/** Width of a bar. All bars together leave about half of the width free. */
export function barWidth(count: number, width: number): number {
  const available = Math.max(0, width - numbersWidth);
  return Math.min(Math.max((available / Math.max(count, 1)) * 0.58, 0.001), 12);
}
