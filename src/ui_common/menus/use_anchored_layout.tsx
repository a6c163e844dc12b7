import { useEffect, useState } from 'react';
import { type Box, dialogPaneOf } from '../look/screen_layout.ts';
import { readSafeArea, useHingeSplit, usePageWindow } from '../look/use_screen.tsx';
import { type AnchoredMenuOptions, anchoredMenuLayout, type MenuLayout } from './anchored_menu_layout.ts';
import type { Anchor } from './menu_place.ts';

export interface AnchoredLayout extends MenuLayout {
  /** The part of the window on the control's side of a hinge. */
  readonly pane: Box | null;
}

/**
 * Places something at a control, and follows it when the window changes. When the control is gone, its menu stays where
 * it was.
 */
export function useAnchoredLayout(anchor: Anchor, options: AnchoredMenuOptions): AnchoredLayout {
  const page = usePageWindow();
  const split = useHingeSplit();
  const [control, setControl] = useState(() => anchor.getBoundingClientRect());
  useEffect(() => {
    const resized = () => {
      const box = anchor.getBoundingClientRect();
      const isGone = box.left === box.right && box.top === box.bottom;
      if (!isGone) setControl(box);
    };
    page.addEventListener('resize', resized);
    return () => page.removeEventListener('resize', resized);
  }, [anchor, page]);

  const pane = split && dialogPaneOf(split, control);
  const safe = readSafeArea(page);
  const room = pane
    ? {
        left: Math.max(pane.left, safe.left),
        top: Math.max(pane.top, safe.top),
        right: Math.min(pane.right, safe.right),
        bottom: Math.min(pane.bottom, safe.bottom),
      }
    : safe;
  return { ...anchoredMenuLayout(control, room, options), pane };
}
