import { useEffect } from 'react';
import { presenterKey } from '../dialogs/presenter.ts';
import { isOnlyPress } from '../drag/is_only_press.ts';
import { usePageWindow } from '../look/use_screen.tsx';
import { useService } from '../state/services_context.tsx';
import { tappable } from './tappable.ts';

/** In milliseconds. Nobody has meant what has appeared under the finger so lately. */
export const strayPause = 500;
/** A picker gives back the form below it, whose 保存 often lies where its 确定 was: only a double press is quicker. */
const pauseAfterPicker = 250;

const dialog = '[role="dialog"]';

interface LastPress {
  /** What could be seen under the finger when it went down. */
  readonly control: Element;
  /** Those that were open. */
  readonly dialogs: readonly Element[];
  readonly x: number;
  readonly y: number;
  /** What came of it did so then. */
  at: number;
}

/**
 * A press counts for what could be seen when the finger went down. So the second of two quick ones reaches nothing that has
 * come, moved or been uncovered by the first, and changes no tick back. Stands once in each window.
 */
export function StrayPresses() {
  const { document } = usePageWindow();
  const presenter = useService(presenterKey);
  useEffect(() => {
    const listening = new AbortController();
    let last: LastPress | null = null;
    const countOpen = () => presenter.layers.filter(({ open }) => open).length;
    let openCount = countOpen();
    // What is stored or fetched first opens and closes a while after the press.
    const stopFollowing = presenter.listen(() => {
      if (countOpen() === openCount) return;
      openCount = countOpen();
      // Only events have the time of events.
      if (last) last.at = new Event('changed').timeStamp;
    });
    let isStray = false;
    const press = (event: PointerEvent) => {
      isStray = false;
      if (!event.isPrimary || event.button !== 0 || !(event.target instanceof Element)) return;
      const control = controlAt(event.target);
      isStray =
        last !== null &&
        isOnlyPress(event.clientX - last.x, event.clientY - last.y) &&
        !isMeant(control, last, event.timeStamp - last.at);
      if (isStray) return;
      const dialogs = [...document.querySelectorAll(dialog)];
      last = { control, dialogs, x: event.clientX, y: event.clientY, at: event.timeStamp };
    };
    const swallow = (event: MouseEvent) => {
      // Keys press, too, and no finger has to come down for that.
      if (event.type === 'click' && event.detail === 0) return;
      if (isStray) {
        event.preventDefault();
        event.stopImmediatePropagation();
      } else if (last && event.type === 'click') {
        last.at = event.timeStamp;
      }
    };
    const options = { capture: true, signal: listening.signal };
    document.addEventListener('pointerdown', press, options);
    // It scrolls: what comes under the finger then is meant to.
    document.addEventListener('pointercancel', () => (last = null), options);
    for (const type of ['pointerdown', 'mousedown', 'click', 'dblclick'] as const) {
      document.addEventListener(type, swallow, options);
    }
    return () => {
      listening.abort();
      stopFollowing();
    };
  }, [document, presenter]);
  return null;
}

function controlAt(target: Element): Element {
  return target.closest(tappable) ?? target;
}

function isMeant(control: Element, last: LastPress, passed: number): boolean {
  if (passed >= strayPause) return true;
  if (control === last.control) return control.role !== 'checkbox';
  // Who presses 返回 twice goes back two steps.
  if (last.control.closest('header') && control.closest('header')) return true;
  const form = control.closest(dialog);
  const isBackInForm = form !== null && form !== last.control.closest(dialog) && last.dialogs.includes(form);
  return isBackInForm && passed >= pauseAfterPicker;
}
