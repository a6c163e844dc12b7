import { type RefCallback, useCallback } from 'react';
import type { MonthViewState } from './month_view.ts';
import { Pinch } from './pinch.ts';

/** Two fingers on a screen or a trackpad, or the wheel while Ctrl is held, make the months higher or lower. */
export function useMonthZoom(state: MonthViewState, isOn: boolean): RefCallback<HTMLElement> {
  return useCallback(
    (view: HTMLElement) => {
      if (!isOn) return;
      const fromTop = (y: number) => Math.max(y - view.getBoundingClientRect().top, 0);
      let pinch: Pinch | null = null;

      const touch = ({ touches }: TouchEvent) => {
        if (touches.length === 2) pinch = new Pinch(fingersOf(touches).distance, state.monthHeight);
        else if (touches.length < 2) pinch = null;
      };
      const move = (event: TouchEvent) => {
        if (!pinch) return;
        // Else the list would scroll along, or the whole page zoom.
        if (event.cancelable) event.preventDefault();
        const { distance, y } = fingersOf(event.touches);
        const height = pinch.spread(distance);
        if (height !== null) state.zoomTo(height, fromTop(y));
      };
      // Browsers tell the pinch of a trackpad as a wheel with Ctrl, in smaller steps.
      const turn = (event: WheelEvent) => {
        if (!event.ctrlKey) return;
        event.preventDefault();
        const step = Math.min(Math.max(event.deltaY, -12), 12) / 100;
        state.zoomTo(state.monthHeight * Math.exp(-step), fromTop(event.clientY));
      };

      view.addEventListener('touchstart', touch, { passive: true });
      view.addEventListener('touchend', touch);
      view.addEventListener('touchcancel', touch);
      view.addEventListener('touchmove', move, { passive: false });
      view.addEventListener('wheel', turn, { passive: false });
      return () => {
        view.removeEventListener('touchstart', touch);
        view.removeEventListener('touchend', touch);
        view.removeEventListener('touchcancel', touch);
        view.removeEventListener('touchmove', move);
        view.removeEventListener('wheel', turn);
      };
    },
    [state, isOn],
  );
}

function fingersOf(touches: TouchList): { readonly distance: number; readonly y: number } {
  const [a, b] = [touches[0], touches[1]];
  if (!a || !b) return { distance: 0, y: 0 };
  return {
    distance: Math.hypot(a.clientX - b.clientX, a.clientY - b.clientY),
    y: (a.clientY + b.clientY) / 2,
  };
}
