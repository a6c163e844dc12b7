import { type RefObject, useContext, useEffect, useEffectEvent } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { tapFeedbackKey } from '../feedback/tap_feedback.ts';
import type { Point } from '../menus/menu_place.ts';
import { ServicesContext } from '../state/services_context.tsx';
import { EdgeScrolling } from './edge_scrolling.tsx';
import { type Gesture, PointerPress } from './pointer_press.ts';
import { overPage } from './under_pointer.tsx';
import styles from './use_gestures.module.css';

/** Presses that have become a gesture: the innermost element that has a use for one gets it. */
const taken = new WeakSet<PointerEvent>();

/**
 * Lets a press inside an element become a gesture. `gestureOf` says which one; null: none. Clicks, taps, swipes and
 * pinches go on as before. With `isForMouse`, fingers scroll without asking anybody.
 */
export function useGestures(
  area: RefObject<HTMLElement | null>,
  gestureOf: (press: PointerEvent) => Gesture | null,
  isForMouse = false,
): void {
  const services = useContext(ServicesContext);
  const begin = useEffectEvent(gestureOf);
  useEffect(() => {
    const element = area.current;
    if (!element) return;
    let cancel: Cancel = () => {};
    const press = (event: PointerEvent) => {
      if (!isMainPress(event) || taken.has(event) || isOnScrollBar(event)) return;
      if (isForMouse && event.pointerType !== 'mouse') return;
      const gesture = begin(event);
      if (!gesture) return;
      taken.add(event);
      cancel = followPress(event, gesture, services);
    };
    // With such a listener, the browser asks before it scrolls.
    const mayHoldStill = () => {};
    element.addEventListener('pointerdown', press);
    if (!isForMouse) element.addEventListener('touchmove', mayHoldStill, { passive: false });
    return () => {
      element.removeEventListener('pointerdown', press);
      element.removeEventListener('touchmove', mayHoldStill);
      cancel();
    };
  }, [area, services, isForMouse]);
}

export function pointOf({ clientX, clientY }: MouseEvent): Point {
  return { left: clientX, top: clientY };
}

export function isMainPress({ isPrimary, button, ctrlKey }: PointerEvent): boolean {
  // On a Mac, Ctrl makes it a press of the second button.
  return isPrimary && button === 0 && !ctrlKey;
}

/** Whether a press is on a scroll bar. The page then hears nothing of the mouse until it lets go. */
function isOnScrollBar({ target, offsetX, offsetY }: PointerEvent): boolean {
  if (!(target instanceof HTMLElement) || !/auto|scroll/.test(getComputedStyle(target).overflow))
    return false;
  return offsetX > target.clientWidth || offsetY > target.clientHeight;
}

/**
 * Follows a press until the pointer lets go. Whatever comes between calls the gesture off: another finger, Escape,
 * another window.
 */
export function followPress(event: PointerEvent, gesture: Gesture, services: Services): Cancel {
  const { pointerId, pointerType, target } = event;
  const isMouse = pointerType === 'mouse';
  const listening = new AbortController();
  const { signal } = listening;
  const start = pointOf(event);
  let place = start;

  // The veil keeps the pointer, whatever becomes of the pressed element, and keeps the page below from answering.
  const veil = document.createElement('div');
  veil.className = styles.veil ?? '';
  veil.setAttribute(overPage, '');
  veil.style.cursor = gesture.cursor ?? '';

  const scrolling = new EdgeScrolling(start, () => press.moveTo(place), gesture.staysInColumn);
  const press = new PointerPress({
    ...{ gesture, start, isMouse, clock: services.get(deviceKey).clock },
    onBegin() {
      document.body.append(veil);
      veil.setPointerCapture(pointerId);
      // Scrolling keeps what is selected elsewhere, such as the text for which a toolbar is there.
      if (!gesture.isScrolling) getSelection()?.removeAllRanges();
      services.get(tapFeedbackKey).hapticTap();
    },
  });

  const finish = (how: 'letGo' | 'cancel') => {
    listening.abort();
    scrolling.stop();
    veil.remove();
    if (press.hasBegun) swallowClick();
    press[how]();
  };
  const cancel = () => {
    if (!signal.aborted) finish('cancel');
  };
  gesture.callOff?.addEventListener('abort', cancel, { signal });
  const hold = (event: Event) => {
    if (press.hasBegun && event.cancelable) event.preventDefault();
  };

  const options = { capture: true, passive: false, signal };
  function on<Type extends keyof WindowEventMap>(type: Type, call: (event: WindowEventMap[Type]) => void) {
    window.addEventListener(type, call, options);
  }
  on('pointermove', event => {
    if (event.pointerId !== pointerId) return;
    place = pointOf(event);
    // Comes first, while nothing on the page has changed yet: it looks for what lies under the pointer.
    if (press.hasBegun && !gesture.isScrolling) scrolling.moveTo(place);
    press.moveTo(place);
    // The mouse was let go where nobody heard of it, or the finger scrolls.
    if (press.isOver || (isMouse && event.buttons === 0)) cancel();
  });
  on('pointerup', event => event.pointerId === pointerId && finish('letGo'));
  on('pointercancel', event => event.pointerId === pointerId && cancel());
  on('pointerdown', event => event.pointerId !== pointerId && cancel());
  // A field that loses the focus sends the same event.
  on('blur', event => event.target === window && cancel());
  document.addEventListener('visibilitychange', cancel, { signal });
  on('wheel', hold);
  on('selectstart', hold);
  on('dragstart', event => event.preventDefault());
  on('keydown', event => {
    if (event.key !== 'Escape' || !press.hasBegun) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    cancel();
  });
  on('contextmenu', event => {
    // A finger that rests would open the menu of what lies under it.
    event.preventDefault();
    event.stopImmediatePropagation();
    if (isMouse) cancel();
  });
  // Touches are reported to the pressed element, which may have left the page by then.
  target?.addEventListener('touchmove', hold, options);
  target?.addEventListener('touchend', hold, options);
  return cancel;
}

/**
 * Keeps the page from answering what the browser makes of a gesture: a click, however much has happened between press
 * and release, or a menu after a long press.
 */
export function swallowClick(): void {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  const swallow = (event: MouseEvent) => {
    // A click by key has no pointer.
    if (event.type !== 'dblclick' && !(event instanceof PointerEvent && event.pointerType)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  window.addEventListener('pointerdown', () => listening.abort(), options);
  window.addEventListener('click', swallow, options);
  // With a tap shortly before, the click counts as a double one.
  window.addEventListener('dblclick', swallow, options);
  window.addEventListener('contextmenu', swallow, options);
}
