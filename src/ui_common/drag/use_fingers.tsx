import { useContext, useEffect } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { tapFeedbackKey } from '../feedback/tap_feedback.ts';
import { ServicesContext } from '../state/services_context.tsx';
import { isOnlyPress } from './is_only_press.ts';
import { isMainPress, pointOf, swallowClick } from './use_gestures.tsx';

const longPress = 500;

/**
 * Marks an element whose menu also opens when the mouse rests on it pressed. Elsewhere that is the beginning of a drag.
 */
export const longPressMenu = 'data-long-press-menu';

/** Makes all browsers agree on two things about fingers, for the whole page. */
export function useFingers(): void {
  const services = useContext(ServicesContext);
  useEffect(() => {
    const { clock } = services.get(deviceKey);
    const listening = new AbortController();
    const { signal } = listening;
    const options = { capture: true, signal };
    let isFinger = false;
    let stopWaiting: Cancel = () => {};
    let start = { left: 0, top: 0 };

    // Not all browsers tell of a long press, and some only when it is over. So this opens the menu that the second
    // button opens.
    const press = (event: PointerEvent) => {
      isFinger = event.pointerType === 'touch';
      stopWaiting();
      const { target, clientX, clientY } = event;
      if (!(target instanceof Element) || !isMainPress(event)) return;
      if (!isFinger && !target.closest(`[${longPressMenu}]`)) return;
      start = pointOf(event);
      stopWaiting = clock.after(longPress, () => {
        // The element is being moved by now.
        if (document.elementFromPoint(clientX, clientY) !== target) return;
        const menu = new MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX, clientY });
        // Nothing here has a menu.
        if (target.dispatchEvent(menu)) return;
        swallowClick();
        services.get(tapFeedbackKey).hapticTap();
      });
    };
    const move = (event: PointerEvent) => {
      const { left, top } = pointOf(event);
      if (!isOnlyPress(left - start.left, top - start.top)) stopWaiting();
      if (!isFinger || event.pointerType === 'touch') return;
      isFinger = false;
      // The browser has sent this event already, but it was held back below.
      event.target?.dispatchEvent(new MouseEvent('mouseover', event));
    };
    window.addEventListener('pointerdown', press, options);
    window.addEventListener('pointermove', move, options);
    for (const end of ['pointerup', 'pointercancel', 'contextmenu'])
      window.addEventListener(end, () => stopWaiting(), options);

    // After a tap, browsers act as if a mouse rested there: what is drawn next at that place would show its hint. A
    // mouse that is really there moves.
    window.addEventListener('mouseover', event => isFinger && event.stopPropagation(), options);
    return () => {
      listening.abort();
      stopWaiting();
    };
  }, [services]);
}
