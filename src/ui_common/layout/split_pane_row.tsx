import type { ReactNode } from 'react';
import { useHingeSplit } from '../look/use_screen.tsx';
import { aroundHinge } from '../split/around_hinge.ts';
import { useBox } from '../split/use_box.tsx';
import styles from './split_pane_row.module.css';

interface SplitPaneRowProps {
  readonly className: string | undefined;
  readonly firstChild: ReactNode;
  /** Stands at the end of the row. */
  readonly secondChild: ReactNode;
}

/** The room at the edges of a bar, in pixels. */
const edge = 12;

/** The bar above a page. Where it lies on both sides of a fold, each has its part of it. */
export function SplitPaneRow({ className, firstChild, secondChild }: SplitPaneRowProps) {
  const [box, measure] = useBox();
  const hinge = useHingeSplit();
  const { isSideBySide, firstSize = 0, gap = 0 } = hinge ? aroundHinge(hinge, box) : {};
  const isSplit = isSideBySide && box.width > firstSize + gap;
  return (
    <header ref={hinge ? measure : undefined} className={className}>
      <div
        className={isSplit ? styles.first : styles.whole}
        style={isSplit ? { width: firstSize + gap, paddingRight: gap + edge } : undefined}
      >
        {firstChild}
      </div>
      {secondChild}
    </header>
  );
}
