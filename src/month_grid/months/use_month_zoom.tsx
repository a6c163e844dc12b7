/*
 * Hands `useZoom` a way to read the present month height, its limits and the method that applies a
 * new one, all taken from one view state.
 */
import { type RefCallback, useCallback } from 'react';
import type { Zoomed } from '../../ui_common/zoom/pinch.ts';
import { useZoom } from '../../ui_common/zoom/use_zoom.tsx';
import { limitMonthHeight } from './month_height.ts';
import type { MonthViewState } from './month_view.ts';

export function useMonthZoom(state: MonthViewState): RefCallback<HTMLElement> {
  // Kept until the state is another one, so that `useZoom` gets the same function on each render.
  const months = useCallback(
    (): Zoomed => ({
      height: state.monthHeight,
      limit: limitMonthHeight,
      zoomTo: (height, y) => state.zoomTo(height, y),
    }),
    [state],
  );
  return useZoom(months);
}
