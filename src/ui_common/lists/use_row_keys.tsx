import { type FocusEvent, type KeyboardEvent, type RefObject, useEffect, useRef } from 'react';

/** Where the focus was: a row may be drawn anew, or be gone when the dialog that was opened from it closes. */
interface Place {
  readonly control: HTMLElement;
  /** Of the rows around it, whose own is `at`. None when it was no row. */
  readonly ids: readonly string[];
  readonly at: number;
}

/**
 * Makes many rows one stop of Tab. The arrows lead from one to the next, left and right also to what else can be pressed in
 * a row. Where what had the focus goes, the next row takes it over.
 *
 * A row has a `data-row` of its own and all its buttons `tabIndex={-1}`; the one that stands for it, if not the first, has
 * `data-main`.
 */
export function useRowKeys(area: RefObject<HTMLElement | null>) {
  const stop = useRef<HTMLElement>(null);
  const place = useRef<Place>(null);

  useEffect(() => {
    const element = area.current;
    if (!element) return;
    const check = () => {
      if (!stop.current?.isConnected) {
        stopAt(stop, mainOf(element.querySelector('li[data-row]') ?? element.querySelector('[data-row]')));
      }
      if (!place.current || place.current.control.isConnected || document.activeElement !== document.body) {
        return;
      }
      const { ids, at } = place.current;
      place.current = null;
      const rows = new Map(rowsIn(element).map(row => [row.dataset.row, row]));
      const nextId = [...ids.slice(at), ...ids.slice(0, at).reverse()].find(id => rows.has(id));
      const next = mainOf(rows.get(nextId)) ?? stop.current ?? element.querySelector('button');
      next?.focus({ preventScroll: true });
    };
    check();
    const observer = new MutationObserver(check);
    observer.observe(element, { childList: true, subtree: true });
    // Dialogs come and go there.
    observer.observe(document.body, { childList: true });
    return () => observer.disconnect();
  }, [area]);

  function notePlace(control: HTMLElement): void {
    if (!area.current?.contains(control)) return;
    const row = control.closest<HTMLElement>('[data-row]');
    if (row) stopAt(stop, mainOf(row));
    const rows = row ? rowsIn(area.current) : [];
    const ids = rows.map(({ dataset }) => dataset.row ?? '');
    place.current = { control, ids, at: row ? rows.indexOf(row) : 0 };
  }

  return {
    onFocus({ target }: FocusEvent<HTMLElement>): void {
      // Whoever works with a mouse does not look for the focus, and Space should go on scrolling.
      if (target.matches(':focus-visible')) notePlace(target);
    },
    onBlur({ target, relatedTarget }: FocusEvent<HTMLElement>): void {
      // Whoever presses beside the rows has left them; a dialog gives the focus back.
      if (!relatedTarget && document.hasFocus() && target.isConnected) place.current = null;
    },
    onKeyDown(event: KeyboardEvent<HTMLElement>): void {
      const { key, target } = event;
      if (target instanceof HTMLElement) notePlace(target);
      const hasModifier = event.ctrlKey || event.metaKey || event.altKey || event.shiftKey;
      if (event.defaultPrevented || hasModifier || !(target instanceof HTMLElement)) return;
      if (!area.current?.contains(target) || target.matches('input, textarea')) return;
      const next = controlAfterKey(area.current, target, key);
      if (!next) return;
      event.preventDefault();
      next.focus();
    },
  };
}

function stopAt(stop: RefObject<HTMLElement | null>, control: HTMLElement | null): void {
  if (stop.current) stop.current.tabIndex = -1;
  stop.current = control;
  if (control) control.tabIndex = 0;
}

function rowsIn(area: HTMLElement): readonly HTMLElement[] {
  return [...area.querySelectorAll<HTMLElement>('[data-row]')];
}

function mainOf(row: Element | null | undefined): HTMLElement | null {
  return row?.querySelector<HTMLElement>('[data-main]') ?? row?.querySelector('button') ?? null;
}

function controlAfterKey(area: HTMLElement, from: HTMLElement, key: string): HTMLElement | null {
  const step = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 }[key];
  if (!step) return null;
  const rows = rowsIn(area);
  const row = from.closest<HTMLElement>('[data-row]');
  // From a button beside the rows.
  if (!row)
    return mainOf(step > 0 ? rows.find(isBehind(from)) : rows.findLast(other => !isBehind(from)(other)));
  const at = rows.indexOf(row);
  if (key === 'ArrowLeft' || key === 'ArrowRight') {
    const controls = [...row.querySelectorAll<HTMLElement>('button:enabled')];
    const seen = controls.filter(control => control.getClientRects().length > 0);
    return seen.length > 1 ? (seen[seen.indexOf(from) + step] ?? null) : mainOf(rows[at + step]);
  }
  const { left, right, top, bottom } = row.getBoundingClientRect();
  const isInColumn = (other: HTMLElement) => {
    const box = other.getBoundingClientRect();
    return box.left < right && box.right > left && (step > 0 ? box.top >= bottom - 1 : box.bottom <= top + 1);
  };
  return mainOf(
    step > 0 ? rows.slice(at + 1).find(isInColumn) : rows.slice(0, Math.max(at, 0)).findLast(isInColumn),
  );
}

function isBehind(from: HTMLElement): (other: HTMLElement) => boolean {
  return other => Boolean(from.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING);
}
