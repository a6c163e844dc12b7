import { type PlacedEntry, placeEntry } from '../../events/range/placed_item.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import type { TextMeasure } from '../../ui_common/text_measure/text_measure.ts';
import { itemCountsOfDays } from '../grid/day_items.ts';
import { lineCountOf } from './bar_texts.ts';
import { type BarPiece, lastsDays, type PlacedBar } from './placed_bar.ts';

/** Pixels from the top of one bar to that of the next, as designed: the user's text size makes it larger. */
const laneHeight = 18;
/** Pixels that a title needs. A narrower cell with a single line has no room for one. */
const leastTitleWidth = 60;
const columns = [0, 1, 2, 3, 4, 5, 6];

/** Rows of seven days that bars are laid in. Days are `epochDay` numbers. */
export interface BarGrid {
  /** The day of the first cell. */
  readonly firstDay: number;
  readonly rowCount: number;
  /** The days that show items, as a rule those of the month. */
  readonly days: DaySpan;
  /** How many bars fit below one another into a cell: at least one. */
  readonly laneCount: number;
  /** The width of a cell, in pixels. */
  readonly cellWidth: number;
  /** Whether cells are too narrow for a title with its time beside it. */
  readonly isCompact: boolean;
  /** How many columns are seen at once, where the bars scroll sideways. The titles of longer bars stay there. */
  readonly columnsInSight?: number | undefined;
}

/** Some rows, from the first to the last, both included. */
export interface RowSpan {
  readonly first: number;
  readonly last: number;
}

/** Items that have no bar on a day. They are counted in the last lane, beside the bar that a single lane has. */
interface HiddenItems {
  readonly column: number;
  readonly count: number;
}

interface BarRow {
  readonly firstDay: number;
  readonly bars: readonly PlacedBar[];
  readonly hidden: readonly HiddenItems[];
}

/** How many bars fit below one another into a cell with so much room, in pixels. Below 1 there is none for bars. */
export function barLaneCount(room: { width: number; height: number }, textScale: number): number {
  const count = Math.max(Math.floor(room.height / (laneHeight * textScale)), 0);
  // A single short line would say "+2项" on most days.
  return count === 1 && room.width < leastTitleWidth * textScale ? 0 : count;
}

/** Whether the only lane has both: the first title of each day, and the count at its end. */
export function isLaneShared({ laneCount, cellWidth }: BarGrid, textScale: number): boolean {
  return laneCount === 1 && cellWidth >= leastTitleWidth * textScale;
}

/**
 * Gives items a bar in each row that they cover. What began earlier or lasts longer comes first: a bar keeps its place
 * among the others from row to row, and what is added later in the day moves none of them. Where not all of a day has room,
 * what comes every day and what is done give way. `firstEntry` stands above all.
 */
export function layOutBars(
  items: readonly PlacedEntry[],
  grid: BarGrid,
  text: TextMeasure,
  firstEntry: ViewEntry | null = null,
): readonly BarRow[] {
  const isShared = isLaneShared(grid, text.textScale);
  const rows = Array.from(
    { length: grid.rowCount },
    (_, row) => new RowLanes(grid, grid.firstDay + row * 7, isShared),
  );
  const counts = itemCountsOfDays(items, grid.days);
  // On a full day the special items come first: routine and done ones are only counted in "+4项".
  const standing = ({ first, isCompleted, isRoutine }: PlacedEntry) =>
    (counts.get(first) ?? 0) > grid.laneCount ? 2 * Number(isCompleted) + Number(isRoutine) : 0;
  const inOrder = items.toSorted(
    (a, b) => compareDays(a, b) || standing(a) - standing(b) || compareTimes(a, b),
  );
  if (firstEntry) inOrder.unshift(placeEntry(firstEntry));
  for (const item of inOrder) {
    const end = Math.min(item.lastInMonth, grid.days.last) - grid.firstDay;
    let start = Math.max(item.first, grid.days.first) - grid.firstDay;
    while (start <= end) {
      const row = Math.floor(start / 7);
      const endInRow = Math.min(end, row * 7 + 6);
      rows[row]?.add(item, start % 7, endInRow - start + 1);
      start = endInRow + 1;
    }
  }
  return rows.map(row => {
    const { firstDay, hidden } = row;
    const bars = row.finish();
    return { firstDay, bars: grid.isCompact ? fillSpareLanes(bars, hidden, grid, text) : bars, hidden };
  });
}

function compareDays(a: PlacedEntry, b: PlacedEntry): number {
  return a.first - b.first || b.lastInMonth - a.lastInMonth;
}

/** Compares items on the same days. A night out stands at its time, unlike in the lists of a day. */
function compareTimes(a: PlacedEntry, b: PlacedEntry): number {
  return Number(b.allDay) - Number(a.allDay) || a.timeOfDay - b.timeOfDay;
}

/** Lays out the items of seven days. On a full day most of them are only counted. */
class RowLanes {
  private readonly bars: PlacedBar[] = [];
  /** The days on which each lane is taken, a bit for each. The last lane is kept for what has no bar. */
  private readonly taken: number[];
  /** Items without a bar, by columns: how many, and the last one. */
  private readonly counts = columns.map(() => 0);
  private readonly left = columns.map((): PlacedEntry | null => null);

  constructor(
    private readonly grid: BarGrid,
    readonly firstDay: number,
    private readonly isShared: boolean,
  ) {
    this.taken = Array<number>(isShared ? 1 : grid.laneCount - 1).fill(0);
  }

  get hidden(): readonly HiddenItems[] {
    const least = this.isShared ? 1 : 2;
    return this.counts.map((count, column) => ({ column, count })).filter(({ count }) => count >= least);
  }

  add(item: PlacedEntry, column: number, dayCount: number): void {
    const days = ((1 << dayCount) - 1) << column;
    const lane = this.taken.findIndex(takenDays => (takenDays & days) === 0);
    if (lane >= 0) {
      this.taken[lane] = (this.taken[lane] ?? 0) | days;
      this.addBar(item, column, dayCount, lane);
      return;
    }
    for (let day = column; day < column + dayCount; day++) {
      this.counts[day] = (this.counts[day] ?? 0) + 1;
      this.left[day] = item;
    }
  }

  /** The bars of this row. Where "+1项" would stand, the item itself has room. */
  finish(): readonly PlacedBar[] {
    if (this.isShared) {
      return this.bars.map(bar => {
        const counted = this.hidden.find(({ column }) => covers(bar, column));
        return counted ? { ...bar, countedDay: counted.column - bar.column } : bar;
      });
    }
    const alone = this.left.map((item, column) => (this.counts[column] === 1 ? item : null));
    for (let column = 0; column < alone.length; column++) {
      const [start, item] = [column, alone[column]];
      if (!item) continue;
      while (alone[column + 1] === item) column++;
      this.addBar(item, start, column - start + 1, this.grid.laneCount - 1);
    }
    return this.bars;
  }

  private addBar(item: PlacedEntry, column: number, dayCount: number, lane: number): void {
    const first = this.firstDay + column;
    this.bars.push({
      ...{ entry: item.entry, column, dayCount, lane, laneSpan: 1 },
      beginsEarlier: first > item.first,
      endsLater: first + dayCount - 1 < item.lastInMonth,
    });
  }
}

/** Fills the lanes that a day has to spare: long titles go on in them, and times stand below. */
function fillSpareLanes(
  bars: readonly PlacedBar[],
  hidden: readonly HiddenItems[],
  { laneCount, cellWidth }: BarGrid,
  text: TextMeasure,
): readonly PlacedBar[] {
  const lasting = bars.filter(lastsDays);
  const ofOneDay = columns.flatMap(column => {
    const own = bars.filter(bar => bar.column === column && !lastsDays(bar));
    if (hidden.some(items => items.column === column)) return own;
    // What lasts for days stays in line with the days beside, and so does what stands above it.
    const top = Math.max(0, ...lasting.filter(bar => covers(bar, column)).map(({ lane }) => lane + 1));
    const growing = own
      .filter(({ lane }) => lane >= top)
      .map(bar => ({ bar, laneSpan: 1, lines: lineCountOf(bar, cellWidth, laneCount, text) }));
    let spare = laneCount - top - growing.length;
    // Each bar gets one line more before any gets two, from below: the upper ones rather stay where they are.
    for (let line = 2; line <= laneCount; line++) {
      for (const item of growing.toReversed()) {
        if (spare === 0 || item.lines < line) continue;
        item.laneSpan = line;
        spare--;
      }
    }
    let lane = top;
    const grown = growing.map(({ bar, laneSpan }) => {
      lane += laneSpan;
      return { ...bar, lane: lane - laneSpan, laneSpan };
    });
    return [...own.filter(bar => bar.lane < top), ...grown];
  });
  return [...lasting, ...ofOneDay];
}

function covers({ column, dayCount }: BarPiece, day: number): boolean {
  return column <= day && day < column + dayCount;
}
