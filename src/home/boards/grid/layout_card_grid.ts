import { type CardSize, cardSpans } from '../card_size.ts';

/** What a grid knows of a card. */
export interface GridCard {
  readonly id: string;
  readonly size: CardSize;
}

export interface CardGridMetrics {
  readonly spacing: number;
  /** Width of two columns. Where there is so much more room, the grid has two more. */
  readonly slotWidth: number;
  readonly mostSlots: number;
  /** The greatest height of a row. In narrow grids it is as high as a column is wide. */
  readonly rowHeight: number;
  /** The least width of a column. In narrower ones a small card takes two. */
  readonly leastColumnWidth: number;
  /** Whether later cards fill the gaps that earlier ones leave. */
  readonly isDense: boolean;
  readonly hasSquareSmallCards: boolean;
  /** Whether a card is as high as what it shows, whatever its size. */
  readonly hasOwnHeights: boolean;
}

export const overviewGridMetrics: CardGridMetrics = {
  spacing: 16,
  slotWidth: 344,
  mostSlots: Number.POSITIVE_INFINITY,
  rowHeight: 196,
  leastColumnWidth: 0,
  isDense: true,
  hasSquareSmallCards: true,
  hasOwnHeights: false,
};

export const monthGridMetrics: CardGridMetrics = {
  spacing: 10,
  slotWidth: 336,
  mostSlots: 2,
  rowHeight: 184,
  leastColumnWidth: 112,
  isDense: false,
  hasSquareSmallCards: false,
  hasOwnHeights: true,
};

/** The place of a card, in pixels from the upper left corner of the grid. */
export interface CardPlace {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

/** The strip of the grid that lies under the fold of the screen. */
export interface FoldGap {
  readonly left: number;
  readonly right: number;
}

export interface CardGridLayout {
  readonly places: ReadonlyMap<string, CardPlace>;
  readonly height: number;
}

/** Gives each card, in their order, the first place that has room for it. No card lies across a fold. */
export function layoutCardGrid(
  cards: readonly GridCard[],
  width: number,
  metrics: CardGridMetrics,
  fold: FoldGap | null = null,
): CardGridLayout {
  const { spacing, isDense, hasSquareSmallCards } = metrics;
  const first = { left: 0, start: 0, ...columnsIn(fold?.left ?? width, metrics) };
  const second = fold && {
    ...{ left: fold.right, start: first.columns },
    ...columnsIn(width - fold.right, metrics),
  };
  const sideAt = (column: number) => (second && column >= second.start ? second : first);
  const { spanOf, rowHeight } = second && second.pitch < first.pitch ? second : first;
  const columns = first.columns + (second?.columns ?? 0);
  const places = new Map<string, CardPlace>();
  const taken = new Set<number>();
  let firstRow = 0;
  let rowCount = 0;
  for (const { id, size } of cards) {
    const { rows } = cardSpans[size];
    const span = spanOf(size);
    const covered = Array.from(
      { length: span * rows },
      (_, at) => Math.floor(at / span) * columns + (at % span),
    );
    const hasRoomAt = (cell: number) => {
      const column = cell % columns;
      const side = sideAt(column);
      return column + span <= side.start + side.columns && !covered.some(step => taken.has(cell + step));
    };
    let cell = firstRow * columns;
    while (!hasRoomAt(cell)) cell++;
    for (const step of covered) taken.add(cell + step);

    const row = Math.floor(cell / columns);
    const column = cell % columns;
    const { left, start, pitch, widthOf } = sideAt(column);
    places.set(id, {
      left: left + (column - start) * pitch,
      top: row * (rowHeight + spacing),
      width: size === 'small' && hasSquareSmallCards ? rowHeight : widthOf(size),
      height: rows * (rowHeight + spacing) - spacing,
    });
    if (!isDense) firstRow = row;
    rowCount = Math.max(rowCount, row + rows);
  }
  return { places, height: Math.max(0, rowCount * (rowHeight + spacing) - spacing) };
}

/** Puts cards of any height side by side, row by row, each right below the one above it. */
export function layoutCardRows(
  cards: readonly GridCard[],
  width: number,
  metrics: CardGridMetrics,
  heights: ReadonlyMap<string, number>,
): CardGridLayout {
  const { columns, pitch, spanOf, widthOf } = columnsIn(width, metrics);
  const places = new Map<string, CardPlace>();
  const tops = new Array<number>(columns).fill(0);
  let column = 0;
  for (const { id, size } of cards) {
    const span = spanOf(size);
    if (column + span > columns) column = 0;
    const top = Math.max(...tops.slice(column, column + span));
    const height = heights.get(id) ?? 0;
    places.set(id, { left: column * pitch, top, width: widthOf(size), height });
    tops.fill(top + height + metrics.spacing, column, column + span);
    column += span;
  }
  return { places, height: Math.max(0, Math.max(...tops) - metrics.spacing) };
}

function columnsIn(width: number, metrics: CardGridMetrics) {
  const { spacing, slotWidth, mostSlots, leastColumnWidth } = metrics;
  const available = Math.max(0, width);
  const slots = Math.floor((available + spacing) / (slotWidth + spacing));
  const columns = 2 * Math.min(mostSlots, Math.max(1, slots));
  const gap = Math.min(spacing, available / 3);
  const pitch = (available + gap) / columns;
  const columnWidth = pitch - gap;
  const isWide = columnWidth >= leastColumnWidth;
  const highest = isWide ? columnWidth : Math.min(leastColumnWidth, available);
  const spanOf = (size: CardSize) => (isWide ? cardSpans[size].columns : 2);
  return {
    ...{ columns, pitch, spanOf },
    rowHeight: Math.min(metrics.rowHeight, highest),
    widthOf: (size: CardSize) => spanOf(size) * pitch - gap,
  };
}
