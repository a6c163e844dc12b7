import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';

interface ChartPoint {
  readonly label: string;
  readonly value: number;
}

/** Writes any value as text. */
export function writtenValue(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(writtenValue).join(', ')}]`;
  if (!isJsonObject(value)) return value === undefined ? '' : String(value);
  const fields = Object.entries(value).map(([name, field]) => `${name}: ${writtenValue(field)}`);
  return `{${fields.join(', ')}}`;
}

/** The points whose value is a number. */
export function chartPoints({ series }: JsonObject): readonly ChartPoint[] {
  const list = Array.isArray(series) ? series.filter(isJsonObject) : [];
  return list.flatMap(({ label, value }) => {
    const text = writtenValue(value).trim();
    const number = text === '' ? Number.NaN : Number(text);
    return Number.isFinite(number) ? [{ label: writtenValue(label), value: number }] : [];
  });
}

/** Writes a number like 1234, 150.0, 2.50 or 3. */
export function formatChartNumber(value: number): string {
  const size = Math.abs(value);
  if (size >= 1000) return value.toFixed(0);
  if (size >= 100) return value.toFixed(1);
  return value.toFixed(Number.isInteger(value) ? 0 : 2);
}

export function valueWithUnit(value: number, unit: string): string {
  return formatChartNumber(value) + (unit === '' ? '' : ` ${unit}`);
}

/** The range of a line chart. It begins at 0, unless a value is below. */
export function lineRange(values: readonly number[]) {
  const [min, most] = [Math.min(0, ...values), Math.max(...values)];
  return { min, max: most + Math.max(1, 0.2 * (most - min)) };
}

export function barRange(values: readonly number[]) {
  const most = Math.max(0, ...values);
  return { min: 0, max: most + Math.max(1, 0.2 * most) };
}

/** The places of points that get a label: every so many, so that there are about `most`, and the last one. */
export function labelledPlaces(count: number, most: number): readonly number[] {
  const step = Math.max(1, Math.ceil(count / most));
  return [...new Array(count).keys()].filter(place => place % step === 0 || place === count - 1);
}

/** The columns and rows of a table. Empty where there is none. */
export function tableCells({ columns, rows }: JsonObject) {
  const cells = (list: unknown) => (Array.isArray(list) ? list.map(writtenValue) : []);
  const header = cells(columns);
  const body = Array.isArray(rows) ? rows.filter(row => Array.isArray(row)).map(cells) : [];
  // Each row gets as many cells as the header, so that the borders meet.
  return { header, body: body.map(row => header.map((_, place) => row[place] ?? '')) };
}
