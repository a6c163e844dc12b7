/*
 * Keeps one button of an area in the Tab order and moves the focus between rows by arrow keys. The
 * effect chooses the first stop, and a new one once the old has left the page. A key press only
 * focuses another control; the focus event that follows moves the stop, so the area needs both
 * handlers.
 */
import { type FocusEvent, type KeyboardEvent, type RefObject, useEffect, useRef } from 'react';

/**
 * Makes many rows one stop of Tab. The arrows lead from one to the next, left and right also to what else can be pressed in
 * a row.
 *
 * A row has a `data-row` of its own; the button that stands for it, if not the first, has `data-main`. In long lists all
 * buttons begin with `tabIndex={-1}`.
 */
export function useRowKeys(area: RefObject<HTMLElement | null>) {
  const stop = useRef<HTMLElement>(null);

  useEffect(() => {
    const element = area.current;
    if (!element) return;
    const check = () => {
      // A stop that is still in the page is kept when rows come and go. Otherwise the current item
      // is preferred, then the first `li` row, even if another kind of row stands before it.
      if (!stop.current?.isConnected) {
        const first = element.querySelector('li[data-row]') ?? element.querySelector('[data-row]');
        stopAt(stop, element.querySelector<HTMLElement>('[data-row] [aria-current="true"]') ?? mainOf(first));
      }
      // Buttons drawn since the last check could be stops of their own. The observer does not
      // watch attributes, so setting `tabIndex` here does not call it again.
      for (const button of element.querySelectorAll<HTMLElement>('[data-row] button')) {
        if (button !== stop.current && button.tabIndex !== -1) button.tabIndex = -1;
      }
    };
    check();
    const observer = new MutationObserver(check);
    observer.observe(element, { childList: true, subtree: true });
    return () => observer.disconnect();
  }, [area]);

  return {
    onFocus({ target }: FocusEvent<HTMLElement>): void {
      const row = target.closest('[data-row]');
      if (row) stopAt(stop, mainOf(row));
    },
    onKeyDown(event: KeyboardEvent<HTMLElement>): void {
      const { key, target } = event;
      const hasModifier = event.ctrlKey || event.metaKey || event.altKey || event.shiftKey;
      if (event.defaultPrevented || hasModifier || !(target instanceof HTMLElement)) return;
      // React also passes on events from portals, which may lie outside the area in the page. Text
      // fields need the arrows for their cursor.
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
  return [...area.querySelectorAll<HTMLElement>('[data-row]:not([inert])')];
}

function mainOf(row: Element | null | undefined): HTMLElement | null {
  return row?.querySelector<HTMLElement>('[data-main]') ?? row?.querySelector('button') ?? null;
}

function controlAfterKey(area: HTMLElement, from: HTMLElement, key: string): HTMLElement | null {
  const step = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 }[key];
  if (!step) return null;
  const rows = rowsIn(area);
  const row = from.closest<HTMLElement>('[data-row]');
  // The focus is on a button beside the rows.
  if (!row)
    return mainOf(step > 0 ? rows.find(isBehind(from)) : rows.findLast(other => !isBehind(from)(other)));
  const at = rows.indexOf(row);
  if (key === 'ArrowLeft' || key === 'ArrowRight') {
    const controls = [...row.querySelectorAll<HTMLElement>('button:enabled')];
    const seen = controls.filter(control => control.getClientRects().length > 0);
    // With three buttons seen, the right arrow leads from the second to the third and from there
    // nowhere; a row with a single button leads to the next row.
    return seen.length > 1 ? (seen[seen.indexOf(from) + step] ?? null) : mainOf(rows[at + step]);
  }
  const { left, right, top, bottom } = row.getBoundingClientRect();
  // For a row from 0 to 50 px, one below may begin at 49, which forgives rounding; a neighbour in
  // the same line begins at 0 and is passed over.
  const isInColumn = (other: HTMLElement) => {
    const box = other.getBoundingClientRect();
    return box.left < right && box.right > left && (step > 0 ? box.top >= bottom - 1 : box.bottom <= top + 1);
  };
  // `at` is -1 for an inert row: without the clamp, `slice(0, -1)` would search nearly all rows.
  return mainOf(
    step > 0 ? rows.slice(at + 1).find(isInColumn) : rows.slice(0, Math.max(at, 0)).findLast(isInColumn),
  );
}

function isBehind(from: HTMLElement): (other: HTMLElement) => boolean {
  return other => Boolean(from.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING);
}
