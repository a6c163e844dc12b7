import { monthDaysOfSpan } from '../../events/range/item_days.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import type { DaySpan } from '../../events/store/day_changes.ts';
import type { TextMeasure } from '../../ui_common/text_measure/text_measure.ts';
import { lineCountOf } from './bar_texts.ts';
import { type BarPiece, lastsDays, type PlacedBar } from './placed_bar.ts';

/** From the top of one bar to that of the next, as designed: the user's text size makes it larger. */
const laneHeight = 18;
const columns = [0, 1, 2, 3, 4, 5, 6];

/** Rows of seven days that bars are laid in. Days are `epochDay` numbers. */
export interface BarGrid {
  /** The day of the first cell. */
  readonly firstDay: number;
  readonly rowCount: number;
  /** The days that show items, as a rule those of the month. */
  readonly days: DaySpan;
  /** So many bars fit below one another into a cell: at least one. */
  readonly laneCount: number;
  /** In pixels. */
  readonly cellWidth: number;
  /** Cells too narrow for a title with its time beside it. */
  readonly isCompact: boolean;
  /** In what scrolls sideways so many are seen at once. The titles of longer bars stay there. */
  readonly columnsInSight?: number | undefined;
}

/** From the first to the last of some rows, both included. */
export interface RowSpan {
  readonly first: number;
  readonly last: number;
}

/** What has no bar on a day. It is counted in the last lane. */
interface HiddenItems {
  readonly column: number;
  readonly count: number;
}

interface BarRow {
  readonly firstDay: number;
  readonly bars: readonly PlacedBar[];
  readonly hidden: readonly HiddenItems[];
}

/** Of cells that leave so much room, in pixels. Below 1 there is none for bars. */
export function barLaneCount(room: { width: number; height: number }, textScale: number): number {
  const count = Math.max(Math.floor(room.height / (laneHeight * textScale)), 0);
  // A single short line would say "+2项" on most days.
  return count === 1 && room.width < 60 * textScale ? 0 : count;
}

/**
 * Gives items a bar in each row that they cover. What began earlier or lasts longer comes first: a bar keeps its place
 * among the others from row to row, and what is added later in the day moves none of them. `firstEntry` stands above all.
 */
export function layOutBars(
  entries: readonly ViewEntry[],
  grid: BarGrid,
  text: TextMeasure,
  firstEntry: ViewEntry | null = null,
): readonly BarRow[] {
  const rows: BarPiece[][] = Array.from({ length: grid.rowCount }, () => []);
  const items = entries.map(itemOf).sort(compareItems);
  if (firstEntry) items.unshift(itemOf(firstEntry));
  for (const { entry, first, last } of items) {
    const end = Math.min(last, grid.days.last) - grid.firstDay;
    let start = Math.max(first, grid.days.first) - grid.firstDay;
    while (start <= end) {
      const row = Math.floor(start / 7);
      const endInRow = Math.min(end, row * 7 + 6);
      rows[row]?.push({
        entry,
        column: start % 7,
        dayCount: endInRow - start + 1,
        beginsEarlier: grid.firstDay + start > first,
        endsLater: grid.firstDay + endInRow < last,
      });
      start = endInRow + 1;
    }
  }
  return rows.map((pieces, row) => ({ firstDay: grid.firstDay + row * 7, ...layOutRow(pieces, grid, text) }));
}

interface Item extends DaySpan {
  readonly entry: ViewEntry;
}

function itemOf(entry: ViewEntry): Item {
  return { entry, ...monthDaysOfSpan(entry) };
}

/** A night out stands at its time, unlike in the lists of a day. */
function compareItems(a: Item, b: Item): number {
  return (
    a.first - b.first ||
    b.last - a.last ||
    Number(b.entry.allDay) - Number(a.entry.allDay) ||
    a.entry.start.compareTo(b.entry.start)
  );
}

function layOutRow(pieces: readonly BarPiece[], grid: BarGrid, text: TextMeasure): Omit<BarRow, 'firstDay'> {
  const { laneCount, isCompact } = grid;
  const bars: PlacedBar[] = [];
  const left: BarPiece[] = [];
  /** The days on which each lane is taken, a bit for each. The last lane is kept for what has no bar. */
  const taken = Array<number>(laneCount - 1).fill(0);
  for (const piece of pieces) {
    const days = ((1 << piece.dayCount) - 1) << piece.column;
    const lane = taken.findIndex(takenDays => (takenDays & days) === 0);
    if (lane < 0) {
      left.push(piece);
    } else {
      taken[lane] = (taken[lane] ?? 0) | days;
      bars.push({ ...piece, lane, laneSpan: 1 });
    }
  }
  const counts = columns.map(column => left.filter(piece => covers(piece, column)).length);
  // Where "+1项" would stand, the item itself has room.
  for (const piece of left.flatMap(piece => partsOn(piece, column => counts[column] === 1))) {
    bars.push({ ...piece, lane: laneCount - 1, laneSpan: 1 });
  }
  const hidden = counts.map((count, column) => ({ column, count })).filter(({ count }) => count > 1);
  return { bars: isCompact ? fillSpareLanes(bars, hidden, grid, text) : bars, hidden };
}

/** What is left of an item that shows only on some of its days. */
function partsOn(piece: BarPiece, isShown: (column: number) => boolean): readonly BarPiece[] {
  const parts: BarPiece[] = [];
  const end = piece.column + piece.dayCount;
  for (let column = piece.column; column < end; column++) {
    const start = column;
    while (column < end && isShown(column)) column++;
    if (column === start) continue;
    parts.push({
      ...piece,
      column: start,
      dayCount: column - start,
      beginsEarlier: piece.beginsEarlier || start > piece.column,
      endsLater: piece.endsLater || column < end,
    });
  }
  return parts;
}

/** Where a day has room to spare, long titles go on in it, and times stand below them. */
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
    // One line more for each before any takes two, from below: the upper ones rather stay where they are.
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
