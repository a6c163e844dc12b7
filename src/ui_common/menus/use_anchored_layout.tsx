import { useEffect, useState } from 'react';
import { type Box, dialogPaneOf } from '../look/screen_layout.ts';
import { useHingeSplit } from '../look/use_screen.tsx';
import { type AnchoredMenuOptions, anchoredMenuLayout, type MenuLayout } from './anchored_menu_layout.ts';
import type { Anchor } from './menu_place.ts';

interface AnchoredLayout extends MenuLayout {
  /** The part of the window on the control's side of a hinge. */
  readonly pane: Box | null;
}

/** Follows the control when the window changes. When the control is gone, its menu stays where it was. */
export function useAnchoredLayout(anchor: Anchor, options: AnchoredMenuOptions): AnchoredLayout {
  const split = useHingeSplit();
  const [control, setControl] = useState(() => anchor.getBoundingClientRect());
  useEffect(() => {
    const resized = () => {
      const box = anchor.getBoundingClientRect();
      const isGone = box.left === box.right && box.top === box.bottom;
      if (!isGone) setControl(box);
    };
    window.addEventListener('resize', resized);
    return () => window.removeEventListener('resize', resized);
  }, [anchor]);

  const pane = split && dialogPaneOf(split, control);
  const wholeWindow = { left: 0, top: 0, right: window.innerWidth, bottom: window.innerHeight };
  return { ...anchoredMenuLayout(control, pane ?? wholeWindow, options), pane };
}
