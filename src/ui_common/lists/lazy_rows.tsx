import { type ReactNode, startTransition, useEffect, useRef, useState } from 'react';

interface LazyRowsProps<Row> {
  readonly rows: readonly Row[];
  /** Draws an `li` with a key. */
  readonly draw: (row: Row) => ReactNode;
  /** About as high as one is, in pixels. */
  readonly rowHeight: number;
  /** So many are there from the first moment: those that are seen first. */
  readonly drawnAtOnce: number;
  /** So many pixels ahead they are drawn: less where several lists are seen at once, since each has its own. */
  readonly ahead?: number | undefined;
  /** So many are one list. In a grid they fill its lines. */
  readonly blockSize?: number | undefined;
  readonly label?: string | undefined;
  readonly className?: string | undefined;
}

/** Thousands of rows in a page that scrolls: those far from what is seen are empty boxes. */
export function LazyRows<Row>({ rows, drawnAtOnce, blockSize = 8, ...block }: LazyRowsProps<Row>) {
  const blocks = Array.from({ length: Math.ceil(rows.length / blockSize) }, (_, at) => at * blockSize);
  return blocks.map(first => (
    <Block
      key={first}
      {...block}
      rows={rows.slice(first, first + blockSize)}
      isDrawnAtOnce={first < drawnAtOnce}
    />
  ));
}

interface BlockProps<Row> extends Omit<LazyRowsProps<Row>, 'drawnAtOnce' | 'blockSize'> {
  readonly isDrawnAtOnce: boolean;
}

function Block<Row>(props: BlockProps<Row>) {
  const { rows, draw, rowHeight, isDrawnAtOnce, ahead = 1000, label, className } = props;
  const list = useRef<HTMLUListElement>(null);
  const [isNear, setNear] = useState(isDrawnAtOnce);
  /** Of one row, as last seen. */
  const height = useRef(rowHeight);

  useEffect(() => {
    const element = list.current;
    if (!element) return;
    const observer = new IntersectionObserver(
      ([seen]) => {
        // Whoever moves by keyboard would lose their place.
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

  return (
    <ul
      ref={list}
      className={className}
      aria-label={label}
      aria-hidden={!isNear}
      style={isNear ? undefined : { height: height.current * rows.length }}
    >
      {isNear && rows.map(draw)}
    </ul>
  );
}
