import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import { type ReactNode, useRef } from 'react';
import { glideScroll } from '../scroll/glide_scroll.tsx';
import styles from './scroll_edge_row.module.css';
import { useRowByMouse } from './use_row_by_mouse.tsx';
import { useRowEndInSight } from './use_row_end_in_sight.tsx';
import { useScrollEdges } from './use_scroll_edges.tsx';

interface ScrollEdgeRowProps {
  /** Whether the end of the row is seen first. */
  readonly startsAtEnd?: boolean;
  /**
   * Whether arrows show that the row goes on. For equal buttons: where the last one in sight is whole, nobody would
   * look for more.
   */
  readonly hasArrows?: boolean;
  readonly children: ReactNode;
}

/** A row that scrolls sideways, by mouse too, and fades where it goes on. */
export function ScrollEdgeRow({ startsAtEnd = false, hasArrows = false, children }: ScrollEdgeRowProps) {
  const row = useRef<HTMLDivElement>(null);
  const { hasBefore, hasAfter } = useScrollEdges(row);
  useRowByMouse(row);
  useRowEndInSight(row, startsAtEnd);

  function turn(direction: number): void {
    const { current: element } = row;
    if (!element) return;
    glideScroll(
      element,
      element.scrollLeft + direction * 0.7 * element.clientWidth,
      200,
      () => {},
      'scrollLeft',
    );
  }

  const content = (
    <div
      ref={row}
      className={`${styles.row} ${hasBefore ? styles.before : ''} ${hasAfter ? styles.after : ''}`}
    >
      <div className={styles.content}>{children}</div>
    </div>
  );
  if (!hasArrows) return content;
  return (
    <div className={styles.frame}>
      {content}
      {hasBefore && <Arrow side={styles.back} icon={<ChevronLeftRounded />} onPress={() => turn(-1)} />}
      {hasAfter && <Arrow side={styles.on} icon={<ChevronRightRounded />} onPress={() => turn(1)} />}
    </div>
  );
}

interface ArrowProps {
  readonly side: string | undefined;
  readonly icon: ReactNode;
  readonly onPress: () => void;
}

/** A button that scrolls the row. Keys reach what is in the row without it. */
function Arrow({ side, icon, onPress }: ArrowProps) {
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-hidden
      className={`${styles.arrow} ${side}`}
      // The focus stays where it is.
      onMouseDown={event => event.preventDefault()}
      onClick={onPress}
    >
      {icon}
    </button>
  );
}
