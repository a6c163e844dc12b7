import type { ReactNode } from 'react';
import { useHingeSplit } from '../../ui_common/look/use_screen.tsx';
import { aroundHinge } from '../../ui_common/split/around_hinge.ts';
import { useBox } from '../../ui_common/split/use_box.tsx';

/** Keeps what stands above a page on the first side, where the page lies on both sides of a fold. */
export function FirstPane({ children }: { readonly children: ReactNode }) {
  const [box, measure] = useBox();
  const hinge = useHingeSplit();
  const panes = hinge && aroundHinge(hinge, box);
  return (
    <div ref={measure} style={panes?.isSideBySide ? { width: panes.firstSize } : undefined}>
      {children}
    </div>
  );
}
