import { type CSSProperties, type ReactNode, useContext } from 'react';
import type { WidgetTarget } from '../widget_content.ts';
import { OpenContext, Press } from './press.tsx';
import styles from './widget_row_list.module.css';

interface WidgetRowListProps {
  /** Height of a row in pixels as designed. */
  readonly rowHeight: number;
  readonly gap: number;
  /** The rows, each an `li`. */
  readonly children: readonly ReactNode[];
  /** What a list without rows says, and the page to which it leads. */
  readonly empty: string;
  readonly page: WidgetTarget['type'];
}

/**
 * Rows of one height, as many as there is room for. On a widget that can be pressed, the others are reached by
 * scrolling.
 */
export function WidgetRowList({ rowHeight, gap, children, empty, page }: WidgetRowListProps) {
  const scrolls = useContext(OpenContext) !== null;
  if (children.length === 0) {
    return (
      <Press target={{ type: page }} className={styles.empty}>
        {empty}
      </Press>
    );
  }
  return (
    <div className={styles.room}>
      <ul
        className={scrolls ? `${styles.rows} ${styles.scrolls}` : styles.rows}
        style={{ '--row': `${rowHeight / 16}rem`, '--gap': `${gap / 16}rem` } as CSSProperties}
      >
        {children}
      </ul>
    </div>
  );
}
