import { type RefCallback, useCallback } from 'react';
import { Pinch, type Zoomed } from './pinch.ts';

/**
 * Two fingers on a screen or a trackpad, or the wheel while Ctrl is held, make something higher or lower. `zoomedAt` says
 * what, for a place so many pixels below the upper edge of the view; hand in the same function again.
 */
export function useZoom(zoomedAt: (y: number) => Zoomed, isOn = true): RefCallback<HTMLElement> {
  return useCallback(
    (view: HTMLElement) => {
      if (!isOn) return;
      const fromTop = (y: number) => Math.max(y - view.getBoundingClientRect().top, 0);
      let pinch: { readonly fingers: Pinch; readonly zoomed: Zoomed } | null = null;

      const touch = ({ touches }: TouchEvent) => {
        if (touches.length === 2) {
          const { distance, y } = fingersOf(touches);
          const zoomed = zoomedAt(fromTop(y));
          pinch = { fingers: new Pinch(distance, zoomed), zoomed };
        } else if (touches.length < 2) {
          pinch = null;
        }
      };
      const move = (event: TouchEvent) => {
        if (!pinch) return;
        // Else the list would scroll along, or the whole page zoom.
        if (event.cancelable) event.preventDefault();
        const { distance, y } = fingersOf(event.touches);
        const height = pinch.fingers.spread(distance);
        if (height !== null) pinch.zoomed.zoomTo(height, fromTop(y));
      };
      // Browsers tell the pinch of a trackpad as a wheel with Ctrl, in smaller steps.
      const turn = (event: WheelEvent) => {
        if (!event.ctrlKey) return;
        event.preventDefault();
        const y = fromTop(event.clientY);
        const zoomed = zoomedAt(y);
        const step = Math.min(Math.max(event.deltaY, -12), 12) / 100;
        zoomed.zoomTo(zoomed.limit(zoomed.height * Math.exp(-step)), y);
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
    [zoomedAt, isOn],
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
