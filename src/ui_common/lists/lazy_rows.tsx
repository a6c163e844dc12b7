import { type ReactNode, startTransition, useEffect, useLayoutEffect, useRef, useState } from 'react';

/** A row that is to come into sight, however far away it is. */
export interface RevealedRow<Row> {
  readonly isRow: (row: Row) => boolean;
  /** Called once the row was looked for, also when there is none: it is asked for only once. */
  readonly onSeen: () => void;
}

interface LazyRowsProps<Row> {
  readonly rows: readonly Row[];
  /** Draws a row, as an `li` with a key. */
  readonly draw: (row: Row) => ReactNode;
  /** The usual height of a row, in pixels. */
  readonly rowHeight: number;
  /** How many rows are drawn from the first moment: those that are seen first. */
  readonly drawnAtOnce: number;
  /** How many pixels ahead rows are drawn: less where several lists are seen at once, since each has its own. */
  readonly ahead?: number | undefined;
  /** How many rows share one `ul`. In a grid they fill its lines. */
  readonly blockSize?: number | undefined;
  readonly revealed?: RevealedRow<Row> | null | undefined;
  readonly label?: string | undefined;
  readonly className?: string | undefined;
}

/** Thousands of rows in a page that scrolls: those far from what is seen are empty boxes. */
export function LazyRows<Row>({ rows, drawnAtOnce, blockSize = 8, revealed, ...block }: LazyRowsProps<Row>) {
  const found = revealed ? rows.findIndex(revealed.isRow) : -1;
  const revealedAt = found === -1 ? Number.NaN : found;
  useEffect(() => revealed?.onSeen(), [revealed]);
  const blocks = Array.from({ length: Math.ceil(rows.length / blockSize) }, (_, at) => at * blockSize);
  return blocks.map(first => (
    <Block
      key={first}
      {...block}
      rows={rows.slice(first, first + blockSize)}
      isDrawnAtOnce={first < drawnAtOnce}
      revealedAt={revealedAt - first}
    />
  ));
}

interface BlockProps<Row> extends Omit<LazyRowsProps<Row>, 'drawnAtOnce' | 'blockSize' | 'revealed'> {
  readonly isDrawnAtOnce: boolean;
  /** The place of the revealed row, counted from the first one in this block; `NaN` when there is none. */
  readonly revealedAt: number;
}

/**
 * How many rows on either side of a revealed one are drawn with it: any that became higher later would move it away.
 */
const revealedWith = 24;

function Block<Row>(props: BlockProps<Row>) {
  const { rows, draw, rowHeight, isDrawnAtOnce, revealedAt, ahead = 1000, label, className } = props;
  const list = useRef<HTMLUListElement>(null);
  const [isNear, setNear] = useState(isDrawnAtOnce);
  const isNeeded = Math.abs(revealedAt) < revealedWith;
  const isDrawn = isNear || isNeeded;
  /** The height of a row, as last seen. */
  const height = useRef(rowHeight);

  useEffect(() => {
    const element = list.current;
    if (!element) return;
    const observer = new IntersectionObserver(
      entries => {
        // Only the last entry counts: where rows above have become lower, the block was far a moment ago.
        const seen = entries.at(-1);
        // Rows with the focus stay, or whoever moves by keyboard would lose their place.
        if (!seen || (!seen.isIntersecting && element.contains(document.activeElement))) return;
        if (!seen.isIntersecting && element.childElementCount > 0) {
          height.current = element.offsetHeight / element.childElementCount;
        }
        startTransition(() => setNear(seen.isIntersecting));
      },
      { scrollMargin: `${ahead}px` },
    );
    observer.observe(element);
    return () => observer.disconnect();
  }, [ahead]);

  useLayoutEffect(() => {
    if (!isNeeded) return;
    setNear(true);
    const row = list.current?.children[revealedAt];
    if (row) bringIntoSight(row);
  }, [isNeeded, revealedAt]);

  return (
    <ul
      ref={list}
      className={className}
      aria-label={label}
      aria-hidden={!isDrawn}
      style={isDrawn ? undefined : { height: height.current * rows.length }}
    >
      {isDrawn && rows.map(draw)}
    </ul>
  );
}

/** Milliseconds for which a revealed row is kept in sight, or until the user scrolls. */
const drawingTime = 1000;

/** Brings a row into sight and keeps it there while the rows around it are drawn, which would push it out again. */
function bringIntoSight(row: Element): void {
  const { top } = row.getBoundingClientRect();
  row.scrollIntoView({ block: 'nearest' });
  if (row.getBoundingClientRect().top !== top) row.scrollIntoView({ block: 'start' });
  const observer = new ResizeObserver(() => row.scrollIntoView({ block: 'nearest' }));
  for (let list = row.parentElement; list && list !== document.body; list = list.parentElement) {
    observer.observe(list);
  }
  const ending = new AbortController();
  ending.signal.addEventListener('abort', () => observer.disconnect());
  for (const scrolls of ['wheel', 'pointerdown']) {
    window.addEventListener(scrolls, () => ending.abort(), { passive: true, signal: ending.signal });
  }
  setTimeout(() => ending.abort(), drawingTime);
}
