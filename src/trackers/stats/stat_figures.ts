export type StatsMetric = 'count' | 'value';

/** Writes a value such as 2.3, 100.0 or 123. */
export function formatValueFigure(value: number): string {
  // Small remains of a sum would otherwise read -0.0.
  return value.toFixed(Math.abs(value) >= 100 ? 0 : 1).replace(/^-(0\.0)$/, '$1');
}

/** Writes a sum of values or a number of records. */
export function formatStatValue(value: number, metric: StatsMetric): string {
  return metric === 'count' ? value.toFixed(0) : formatValueFigure(value);
}

export function withUnit(figure: string, unit: string): string {
  return unit === '' ? figure : `${figure} ${unit}`;
}
