import { daysOfSpan, monthDaysOfSpan } from '../../events/range/item_days.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';

export const minutesPerDay = 24 * 60;
/** Height of a tile with one line, in pixels. */
const lineHeight = 15;

const quarter = 15;

/** The place of a tile on its day: minutes since midnight, and the share of the column's width. */
export interface TilePlace {
  readonly from: number;
  readonly minutes: number;
  /** Number of the lane, from 0. `laneCount` lanes are side by side. */
  readonly lane: number;
  /** How many lanes the tile takes: its own, and those to its right that are free all the time. */
  readonly laneSpan: number;
  readonly laneCount: number;
}

type Stretch = Pick<TilePlace, 'from' | 'minutes'>;

/** The part of an item that lies on one day. */
export interface TimedTile extends TilePlace {
  readonly entry: ViewEntry;
  readonly beginsEarlier: boolean;
  readonly endsLater: boolean;
}

export interface HiddenTiles extends TilePlace {
  readonly count: number;
}

interface DayTiles {
  readonly tiles: readonly TimedTile[];
  readonly hidden: readonly HiddenTiles[];
}

interface TilesRoom {
  /** How many items fit beside one another. */
  readonly mostLanes?: number;
  /** The least length of a tile. What is over sooner is drawn so long, to be read and pressed. */
  readonly leastMinutes?: number;
}

type Piece = Omit<TimedTile, 'lane' | 'laneSpan' | 'laneCount'>;

/**
 * Whether an item stands above the hours, as what lasts all day or for days does. A night out, from 22:00 to 02:00,
 * stands among them.
 */
export function isAboveHours(entry: ViewEntry): boolean {
  const { first, last } = monthDaysOfSpan(entry);
  return entry.allDay || last > first;
}

/**
 * Places the items of a day side by side. The day is an `epochDay`. Where more than `mostLanes` things happen at once,
 * the last lane counts those without room.
 */
export function tilesOfDay(
  entries: readonly ViewEntry[],
  day: number,
  { mostLanes = Infinity, leastMinutes }: TilesRoom = {},
): DayTiles {
  const pieces = entries
    .flatMap(entry => (isAboveHours(entry) ? [] : (pieceOn(day, entry, leastMinutes) ?? [])))
    .sort((a, b) => a.from - b.from);
  const tiles: TimedTile[] = [];
  const hidden: HiddenTiles[] = [];
  for (const cluster of clustersOf(pieces)) {
    const lanes = lanesOf(cluster);
    const needed = Math.max(...lanes) + 1;
    const laneCount = Math.min(needed, mostLanes);
    const lastLane = needed > mostLanes ? mostLanes - 1 : Infinity;
    const placed = cluster.map((piece, index) => ({
      ...piece,
      lane: lanes[index] ?? 0,
      laneSpan: 1,
      laneCount,
    }));
    const shown: (TimedTile | HiddenTiles)[] = placed.filter(({ lane }) => lane < lastLane);
    const left = placed.filter(({ lane }) => lane >= lastLane);
    if (left.length > 0) {
      const from = Math.min(...left.map(tile => tile.from));
      const minutes = Math.max(...left.map(endOf)) - from;
      shown.push({ from, minutes, lane: lastLane, laneSpan: 1, laneCount, count: left.length });
    }
    for (const place of shown) {
      const wide = { ...place, laneSpan: freeLanes(place, shown) };
      if ('entry' in wide) tiles.push(wide);
      else hidden.push(wide);
    }
  }
  return { tiles, hidden };
}

/** The part of an item that lies on a day; null when it does not touch that. */
export function pieceOn(day: number, entry: ViewEntry, leastMinutes = quarter): Piece | null {
  const { first, last } = daysOfSpan(entry);
  if (day < first || day > last) return null;
  const beginsEarlier = first < day;
  const endsLater = last > day;
  const from = beginsEarlier ? 0 : minuteOf(entry.start.timeOfDay);
  const { end } = entry;
  const endsAtMidnight = end?.epochDay === day + 1;
  const to = endsLater || endsAtMidnight ? minutesPerDay : minuteOf((end ?? entry.start).timeOfDay);
  return {
    ...{ entry, beginsEarlier, endsLater },
    from: Math.min(from, minutesPerDay - leastMinutes),
    // In the night in which the clocks go back, an end may read earlier than the start.
    minutes: Math.max(to - from, leastMinutes),
  };
}

/**
 * How many minutes are as high as a line of text: whole quarters of an hour, so that the number seldom changes while
 * the user zooms.
 */
export function minutesOfLine(hourHeight: number, textScale: number): number {
  return quarter * Math.ceil((lineHeight * textScale * 60) / hourHeight / quarter);
}

function minuteOf(timeOfDay: number): number {
  return Math.floor(timeOfDay / 60_000);
}

function endOf({ from, minutes }: Stretch): number {
  return from + minutes;
}

/** How many lanes a tile can take, from its own to the right. */
function freeLanes(place: TilePlace, all: readonly TilePlace[]): number {
  const inTheWay = all
    .filter(({ lane }) => lane > place.lane)
    .filter(other => other.from < endOf(place) && endOf(other) > place.from);
  return Math.min(place.laneCount, ...inTheWay.map(({ lane }) => lane)) - place.lane;
}

/** Groups pieces that overlap, if only by way of others. */
export function clustersOf<P extends Stretch>(pieces: readonly P[]): readonly (readonly P[])[] {
  const clusters: P[][] = [];
  let end = 0;
  for (const piece of pieces) {
    if (piece.from < end) clusters.at(-1)?.push(piece);
    else clusters.push([piece]);
    end = Math.max(end, endOf(piece));
  }
  return clusters;
}

/** The lane of each piece: the first one that is free. */
export function lanesOf(cluster: readonly Stretch[]): readonly number[] {
  const ends: number[] = [];
  return cluster.map(piece => {
    const free = ends.findIndex(end => end <= piece.from);
    const lane = free < 0 ? ends.length : free;
    ends[lane] = endOf(piece);
    return lane;
  });
}
