import type { TextMeasure } from '../../ui_common/text_measure/text_measure.ts';

type Rows = readonly (readonly string[])[];

export interface RowRoom {
  /** Width in pixels as designed, before the user's own text size; so are all lengths here. */
  readonly width: number;
  /** Whether a last chip counts what has no room. */
  readonly overflowMarker: boolean;
  /** The width of a chip. */
  readonly measure: (text: string) => number;
}

const gap = 4;
const rowHeight = 22;

export function measureActivityChip(text: TextMeasure): RowRoom['measure'] {
  return name => Math.ceil(text.width(name, 12, 400) / text.textScale) + 8;
}

/** Whether a chip names an activity, for which days can be searched. "+3项" does not, nor does 诸事不宜. */
export function isActivity(name: string): boolean {
  return !name.startsWith('+') && !['诸事不宜', '馀事勿取', '无'].includes(name);
}

export function activityRowsHeight(rows: Rows): number {
  return Math.max(rows.length, 1) * (rowHeight + gap) - gap;
}

function packActivityRows(names: readonly string[], { width, measure }: RowRoom): Rows {
  const rows: string[][] = [];
  let used = Number.POSITIVE_INFINITY;
  for (const name of names) {
    const chip = measure(name);
    if (used + gap + chip > width) {
      rows.push([name]);
      used = chip;
    } else {
      rows.at(-1)?.push(name);
      used += gap + chip;
    }
  }
  return rows;
}

/** Rows with as many of the first names as they hold. */
export function fitActivityRows(names: readonly string[], mostRows: number, room: RowRoom): Rows {
  for (let count = names.length; count > 0; count--) {
    const hidden = names.length - count;
    const marker = hidden > 0 && room.overflowMarker ? [`+${hidden}项`] : [];
    const shown = [...names.slice(0, count), ...marker];
    const rows = packActivityRows(shown, room);
    if (rows.length <= mostRows && shown.every(name => room.measure(name) <= room.width)) return rows;
  }
  // Where no name fits beside the number, the number alone would say nothing.
  return room.overflowMarker ? fitActivityRows(names, mostRows, { ...room, overflowMarker: false }) : [];
}

interface DayRows {
  readonly yi: Rows;
  readonly ji: Rows;
}

/**
 * Shares rows between 宜 and 忌: each further one goes to the list that hides more. Without a budget, all names are
 * shown.
 */
export function balanceActivityRows(
  yi: readonly string[],
  ji: readonly string[],
  budget: number | null,
  room: RowRoom,
): DayRows {
  if (budget === null) {
    return { yi: fitActivityRows(yi, yi.length, room), ji: fitActivityRows(ji, ji.length, room) };
  }
  const allowed = { yi: 1, ji: 1 };
  const share = () => ({
    yi: fitActivityRows(yi, allowed.yi, room),
    ji: fitActivityRows(ji, allowed.ji, room),
  });
  let rows = share();
  for (let extra = 2; extra < budget; extra++) {
    const [hiddenYi, hiddenJi] = [hiddenCount(yi, rows.yi), hiddenCount(ji, rows.ji)];
    if (hiddenYi === 0 && hiddenJi === 0) break;
    allowed[hiddenYi < hiddenJi ? 'ji' : 'yi'] += 1;
    rows = share();
  }
  return rows;
}

function hiddenCount(names: readonly string[], rows: Rows): number {
  return names.length - rows.flat().filter(name => !name.startsWith('+')).length;
}
