import { hsvOf } from '../../ui_common/colors/hsv.ts';
import { type Color, channelsOf, colorOf } from '../../ui_common/look/color.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { typeName } from '../figures/type_name.ts';
import type { RecordValues } from './record_stats.ts';

interface CategoryValue {
  readonly name: string;
  readonly value: number;
}

export interface CategoryShare extends CategoryValue {
  /** Such as 18.2%. */
  readonly percent: string;
}

const mostSlices = 8;

/** The share of each category, the largest first. Small ones are put together. */
export function computeCategoryShare(
  records: readonly TrackerRecord[],
  values: RecordValues,
): readonly CategoryShare[] {
  const sums = new Map<string, number>();
  for (const [place, record] of records.entries()) {
    const name = typeName(record);
    sums.set(name, (sums.get(name) ?? 0) + (values ? (values[place] ?? 0) : 1));
  }
  const all = [...sums].sort(([, a], [, b]) => b - a).map(([name, value]) => ({ name, value }));
  const entries = all.length > mostSlices ? withOthers(all) : all;
  // Categories below 0 have no part of the ring.
  const total = sumOf(entries.filter(({ value }) => value > 0));
  return entries.map(({ name, value }) => ({
    name,
    value,
    percent: `${(value > 0 ? (value / total) * 100 : 0).toFixed(1)}%`,
  }));
}

function withOthers(entries: readonly CategoryValue[]): readonly CategoryValue[] {
  const shown = entries.slice(0, mostSlices);
  // A large category that the user calls 其他 keeps its own slice and name.
  const name = shown.some(entry => entry.name === '其他') ? '其余' : '其他';
  return [...shown, { name, value: sumOf(entries.slice(mostSlices)) }];
}

function sumOf(entries: readonly CategoryValue[]): number {
  return entries.reduce((sum, { value }) => sum + value, 0);
}

/** Colour of a slice, numbered from 0: it goes round the colour wheel from that of the item, neither pale nor dark. */
export function shareColor(base: Color, slice: number): Color {
  const [alpha, ...parts] = channelsOf(base);
  const [most, least] = [Math.max(...parts) / 255, Math.min(...parts) / 255];
  const lightness = (most + least) / 2;
  const saturation = most === least ? 0 : (most - least) / (1 - Math.abs(2 * lightness - 1));
  const hue = (hsvOf(base).hue + 36 * slice) % 360;
  const light = within(lightness, 0.38, 0.62);
  const strength = within(saturation, 0.45, 0.85) * Math.min(light, 1 - light);
  const channel = (offset: number) => {
    const sector = (offset + hue / 30) % 12;
    return 255 * (light - strength * within(Math.min(sector - 3, 9 - sector), -1, 1));
  };
  return colorOf([alpha, channel(0), channel(8), channel(4)]);
}

function within(value: number, least: number, most: number): number {
  return Math.min(Math.max(value, least), most);
}
