import { type RefObject, useContext, useEffect, useEffectEvent } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { tapFeedbackKey } from '../feedback/tap_feedback.ts';
import type { Point } from '../menus/menu_place.ts';
import { ServicesContext } from '../state/services_context.tsx';
import { EdgeScrolling } from './edge_scrolling.tsx';
import { type Gesture, Press } from './press.ts';
import { overPage } from './under_pointer.tsx';
import styles from './use_gestures.module.css';

/** Presses that have become something: the innermost element that has a use for one gets it. */
const taken = new WeakSet<PointerEvent>();

/**
 * Makes more of presses inside an element than clicks. `gestureOf` says what one may become; null: nothing. Clicks, taps,
 * swipes and pinches go on as before. With `isForMouse`, fingers scroll without asking anybody.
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
    // Unless somebody here may say no, the browser scrolls without asking.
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
  // With Ctrl a Mac means the second button.
  return isPrimary && button === 0 && !ctrlKey;
}

/** There the page hears nothing of a mouse until it lets go. */
function isOnScrollBar({ target, offsetX, offsetY }: PointerEvent): boolean {
  if (!(target instanceof HTMLElement) || !/auto|scroll/.test(getComputedStyle(target).overflow))
    return false;
  return offsetX > target.clientWidth || offsetY > target.clientHeight;
}

/** Until the pointer lets go. Whatever comes between calls it off: another finger, Escape, another window. */
export function followPress(event: PointerEvent, gesture: Gesture, services: Services): Cancel {
  const { pointerId, pointerType, target } = event;
  const isMouse = pointerType === 'mouse';
  const listening = new AbortController();
  const { signal } = listening;
  const start = pointOf(event);
  let place = start;

  // Keeps the pointer, whatever becomes of the element that was pressed, and the page below from answering it.
  const veil = document.createElement('div');
  veil.className = styles.veil ?? '';
  veil.setAttribute(overPage, '');
  veil.style.cursor = gesture.cursor ?? '';

  const scrolling = new EdgeScrolling(start, () => press.moveTo(place), gesture.staysInColumn);
  const press = new Press({
    ...{ gesture, start, isMouse, clock: services.get(deviceKey).clock },
    onBegin() {
      document.body.append(veil);
      veil.setPointerCapture(pointerId);
      // What was selected before belongs to a text elsewhere, such as the one of a toolbar that is moved.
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
    // First, while nothing on the page has changed yet: it has to look what lies there.
    if (press.hasBegun && !gesture.isScrolling) scrolling.moveTo(place);
    press.moveTo(place);
    // It was let go where nobody heard of it, or scrolls.
    if (press.isOver || (isMouse && event.buttons === 0)) cancel();
  });
  on('pointerup', event => event.pointerId === pointerId && finish('letGo'));
  on('pointercancel', event => event.pointerId === pointerId && cancel());
  on('pointerdown', event => event.pointerId !== pointerId && cancel());
  // Not when only a field loses the focus.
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
  // Of the element itself: it may have left the page by then.
  target?.addEventListener('touchmove', hold, options);
  target?.addEventListener('touchend', hold, options);
  return cancel;
}

/** The browser takes press and release for a click, also when much has happened in between, and a long one for more. */
export function swallowClick(): void {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  const swallow = (event: MouseEvent) => {
    // Those of keys have no pointer.
    if (event.type !== 'dblclick' && !(event instanceof PointerEvent && event.pointerType)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  window.addEventListener('pointerdown', () => listening.abort(), options);
  window.addEventListener('click', swallow, options);
  // A tap shortly before makes two of them.
  window.addEventListener('dblclick', swallow, options);
  window.addEventListener('contextmenu', swallow, options);
}
