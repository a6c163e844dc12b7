import { type CSSProperties, useState } from 'react';
import { type Box, dialogPaneOf } from '../look/screen_layout.ts';
import { useHingeSplit } from '../look/use_screen.tsx';

/** The side of a fold on which something opens: that of the control that was pressed for it. */
export function useOpenedPane(): Box | null {
  const hinge = useHingeSplit();
  const [opener] = useState(() => (document.activeElement ?? document.body).getBoundingClientRect());
  return hinge && dialogPaneOf(hinge, opener);
}

/** Places what holds a dialog on that side of the fold. */
export function paneStyle(pane: Box | null): CSSProperties {
  if (!pane) return {};
  const { left, top, right, bottom } = pane;
  return { position: 'absolute', left, top, width: right - left, height: bottom - top };
}
