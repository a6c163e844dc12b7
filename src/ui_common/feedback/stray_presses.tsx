import { useEffect } from 'react';
import { presenterKey } from '../dialogs/presenter.ts';
import { isOnlyPress } from '../drag/is_only_press.ts';
import { usePageWindow } from '../look/use_screen.tsx';
import { useService } from '../state/services_context.tsx';
import { tappable } from './tappable.ts';

/** Milliseconds after which something new under the finger takes presses. Nobody has meant what appeared so lately. */
export const strayPause = 500;
/**
 * The same for a form from which a picker has just gone. Its 保存 often lies where the 确定 of the picker was, and only a
 * double press is quicker.
 */
const pauseAfterPicker = 250;

const dialog = '[role="dialog"]';
const tick = '[role="checkbox"]';
/** A wheel turns under the finger: each press means the wheel, not the entry that lies there. */
const wheel = '[role="listbox"][tabindex="0"]';

/** Pixels around a control where a press still means it. */
const rim = 12;

type Places = ReadonlyMap<Element, DOMRect>;

/** When something has last moved by itself on a page, and where the controls were before. */
const moves = new WeakMap<Document, { readonly at: number; readonly places: Places }>();

/** Notes where the controls were before the page has moved. */
function noteMove(page: Document, places: Places): void {
  // Only the time of an event can be compared with that of a press.
  moves.set(page, { at: new Event('moved').timeStamp, places });
}

interface LastPress {
  /** What could be seen under the finger when it went down. */
  readonly control: Element;
  /** The dialogs that were open. */
  readonly dialogs: readonly Element[];
  readonly openCount: number;
  /** Where the ticks were when one of them was pressed. Null once somebody has scrolled. */
  ticks: Places | null;
  readonly x: number;
  readonly y: number;
  /** When the press took effect. */
  at: number;
}

/**
 * A press counts for what could be seen when the finger went down. So the second of two quick ones reaches nothing that has
 * come, moved or been uncovered by the first, and changes no tick back. Nor does any press reach a tick that has just moved.
 * Stands once in each window.
 */
export function StrayPresses() {
  const { document } = usePageWindow();
  const presenter = useService(presenterKey);
  useEffect(() => {
    const listening = new AbortController();
    let last: LastPress | null = null;
    const countOpen = () => presenter.layers.filter(({ open }) => open).length;
    let openCount = countOpen();
    // A dialog may open or close a while after the press, when something has to be stored or fetched first.
    const stopFollowing = presenter.listen(() => {
      if (countOpen() === openCount) return;
      openCount = countOpen();
      // Only the time of an event can be compared with that of a press.
      if (last) last.at = new Event('changed').timeStamp;
    });
    // A row that is ticked off makes room for others, some of them a while later.
    const rows = new MutationObserver(changes => {
      if (last?.ticks && changes.some(hasOtherRows)) noteMove(document, last.ticks);
    });
    rows.observe(document.body, { childList: true, subtree: true });
    let isStray = false;
    const press = (event: PointerEvent) => {
      isStray = false;
      // Whoever presses for a menu waits for it.
      if (event.button !== 0) last = null;
      if (!event.isPrimary || event.button !== 0 || !(event.target instanceof Element)) return;
      const control = controlAt(event.target);
      const { clientX: x, clientY: y, timeStamp: at } = event;
      // Whoever ticks off a list does not wait for a question that a tick may ask.
      const isAsked = last?.control.matches(tick) && openCount > last.openCount;
      if (last && (isAsked || isOnlyPress(x - last.x, y - last.y)))
        isStray = !isMeant(control, last, at - last.at);
      const move = moves.get(document);
      if (move && at - move.at < strayPause) isStray ||= hasCome(control, move.places, x, y);
      if (isStray) return;
      const dialogs = [...document.querySelectorAll(dialog)];
      const ticks = control.matches(tick) ? placesOf(document, tick) : null;
      last = { control, dialogs, openCount, ticks, x, y, at };
    };
    const swallow = (event: MouseEvent) => {
      // A click by keyboard has no finger that came down before it.
      if (event.type === 'click' && event.detail === 0) return;
      // Whoever goes on to drag means it: a double press does not move. In dialogs, dials turn at once.
      if (event.type === 'pointerdown' && event.target instanceof Element && !event.target.closest(dialog))
        return;
      if (isStray) stop(event);
      else if (last && event.type === 'click') last.at = event.timeStamp;
    };
    let byKey: Event | null = null;
    const pressByKey = (event: MouseEvent) => {
      if (event.detail > 0) return;
      const { target, timeStamp } = event;
      const isAgain = target === byKey?.target && timeStamp - byKey.timeStamp < strayPause;
      byKey = event;
      // A key that is held presses again and again.
      if (isAgain && target instanceof Element && target.matches(tick)) stop(event);
    };
    const options = { capture: true, signal: listening.signal };
    document.addEventListener('pointerdown', press, options);
    // The finger scrolls, and is meant to have other things under it.
    document.addEventListener('pointercancel', () => (last = null), options);
    const scroll = () => {
      moves.delete(document);
      if (last) last.ticks = null;
    };
    document.addEventListener('scroll', scroll, options);
    for (const type of ['pointerdown', 'mousedown', 'click', 'dblclick'] as const) {
      document.addEventListener(type, swallow, options);
    }
    document.addEventListener('click', pressByKey, options);
    return () => {
      listening.abort();
      rows.disconnect();
      stopFollowing();
    };
  }, [document, presenter]);
  return null;
}

function stop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

function controlAt(target: Element): Element {
  return target.closest(wheel) ?? target.closest(tappable) ?? target;
}

function hasOtherRows({ addedNodes, removedNodes }: MutationRecord): boolean {
  return [...addedNodes, ...removedNodes].some(node => node.nodeName === 'LI');
}

function placesOf(page: Document, controls: string): Places {
  return new Map([...page.querySelectorAll(controls)].map(each => [each, each.getBoundingClientRect()]));
}

/** Whether a control has moved under the finger, or lies where another one was that has moved away. */
function hasCome(control: Element, places: Places, x: number, y: number): boolean {
  const place = places.get(control);
  if (place) return !contains(place, x, y, rim);
  const [former] = [...places].find(([, before]) => contains(before, x, y)) ?? [];
  if (!former || contains(former.getBoundingClientRect(), x, y)) return false;
  // A control that was drawn anew is the same for its user.
  return former.ariaLabel !== control.ariaLabel;
}

function contains({ left, right, top, bottom }: DOMRect, x: number, y: number, around = 0): boolean {
  return x > left - around && x < right + around && y > top - around && y < bottom + around;
}

function isMeant(control: Element, last: LastPress, passed: number): boolean {
  if (passed >= strayPause) return true;
  if (control === last.control) return control.role !== 'checkbox';
  // Whoever presses 返回 twice goes back two steps.
  if (last.control.closest('header') && control.closest('header')) return true;
  const form = control.closest(dialog);
  const isBackInForm = form !== null && form !== last.control.closest(dialog) && last.dialogs.includes(form);
  return isBackInForm && passed >= pauseAfterPicker;
}
