interface DayRange {
  readonly least: number;
  readonly most: number;
}

/** A round number of days from one line of the grid to the next: 1, 2, 5, 10, 20 ... */
function niceAxisStep({ least, most }: DayRange): number {
  const wanted = Math.max(1, (most - least) / 4);
  const magnitude = 10 ** Math.floor(Math.log10(wanted));
  const step = [1, 2, 5].find(round => wanted <= round * magnitude) ?? 10;
  return step * magnitude;
}

/** Which days the chart shows, with room above. Cycles are alike, so it begins just below the shortest. */
export function dayAxis(range: DayRange, startsAtZero: boolean) {
  const step = niceAxisStep(range);
  const max = (Math.ceil(range.most / step) + 1) * step;
  const min = startsAtZero ? 0 : Math.max(0, (Math.floor(range.least / step) - 1) * step);
  const ticks = Array.from({ length: (max - min) / step + 1 }, (_, index) => min + index * step);
  return { min, max, ticks };
}

/** The points that have their day below them: the first and the last one, and one between where there is room. */
export function labelledPoints(count: number, width: number): readonly number[] {
  const points = width < 360 ? [0, count - 1] : [0, Math.floor(count / 2), count - 1];
  return [...new Set(points)];
}
