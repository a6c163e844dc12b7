import { createContext, type ReactNode, useContext, useLayoutEffect, useState } from 'react';
import { isSideBySideSplit } from '../look/screen_layout.ts';
import { PageBoxContext, useHingeSplit } from '../look/use_screen.tsx';
import { aroundHinge } from '../split/around_hinge.ts';
import { useBox } from '../split/use_box.tsx';
import styles from './two_pane_layout.module.css';

/** Around which folds a page lays itself out: any, those between two panes side by side, or none. */
type Spread = 'always' | 'sideBySide' | 'never';

const SpreadContext = createContext<(spread: Spread) => void>(() => {});

/**
 * Gives both panes to a page that keeps clear of the fold by itself. All others get one of them. The page itself calls
 * this, not a part that comes and goes: out of sight, the page stays as it is.
 */
export function useBothPanes(spread: Spread): void {
  const setSpread = useContext(SpreadContext);
  useLayoutEffect(() => setSpread(spread), [setSpread, spread]);
}

interface TwoPaneLayoutProps {
  readonly children: ReactNode;
  /** What stands on the other side of the fold. */
  readonly second: ReactNode;
}

/** Keeps a page off the fold of a window. What it remembers stays when the window is bent. */
export function TwoPaneLayout({ children, second }: TwoPaneLayoutProps) {
  const hinge = useHingeSplit();
  const outerBox = useContext(PageBoxContext);
  const [spread, setSpread] = useState<Spread>('never');
  const isSpread = spread === 'always' || (spread === 'sideBySide' && isSideBySideSplit(hinge));
  const [box, measure] = useBox();
  const panes = hinge && !isSpread ? aroundHinge(hinge, box) : null;
  const { isSideBySide, firstSize = 0, gap } = panes ?? {};
  const room = isSideBySide
    ? { width: firstSize, height: box.height }
    : { width: box.width, height: firstSize };
  return (
    <div
      ref={hinge ? measure : undefined}
      className={styles.layout}
      style={panes ? { flexDirection: isSideBySide ? 'row' : 'column', gap } : undefined}
    >
      <div className={styles.pane} style={panes ? { flex: `0 0 ${firstSize}px` } : undefined}>
        <SpreadContext value={setSpread}>
          <PageBoxContext value={panes ? { ...room, isPane: true } : outerBox}>{children}</PageBoxContext>
        </SpreadContext>
      </div>
      {panes && <div className={styles.pane}>{second}</div>}
    </div>
  );
}
