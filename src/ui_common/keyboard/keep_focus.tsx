import { useEffect } from 'react';
import { usePageWindow } from '../look/use_screen.tsx';
import { keyboardFocus } from './keyboard_focus.ts';

/** Where the focus was, with all that is needed to find what has taken its place. */
interface Place {
  readonly control: HTMLElement;
  /** The elements around the control, from the inside outwards. */
  readonly boxes: readonly Box[];
}

interface Box {
  readonly element: Element;
  /** The children that the box had then. */
  readonly contents: readonly Element[];
  /** Which of these children held the control, counted from 0. */
  readonly at: number;
}

const controls =
  'a[href], button, input, select, textarea, summary, [contenteditable="true"], [tabindex="0"]';

const typedInto = 'input, textarea, [contenteditable="true"]';

/** Changes of an element that may take the focus from what lies in it. */
const watched = { childList: true, attributeFilter: ['class', 'disabled', 'hidden', 'inert', 'style'] };

/**
 * At first only the nearest box is searched, and all of them after `patience` milliseconds: a list may be empty for a
 * moment, until it has what takes the place.
 */
const nearest = 1;
const patience = 150;

const places = new WeakMap<Element, Place>();

/**
 * Gives those who work by keyboard a place at all times: when what has the focus is deleted, ticked away or closed, the
 * focus goes to what has taken its place, else to what comes next. Stands once in each window.
 */
export function KeptFocus() {
  const { document } = usePageWindow();
  useEffect(() => keepFocus(document), [document]);
  return null;
}

/** Gives the focus to a control, or to what has taken its place. */
export function focusPlaceOf(control: HTMLElement): void {
  const place = places.get(control);
  (place ? controlAt(place) : control)?.focus();
}

function keepFocus(page: Document): () => void {
  /** The last place of the focus on the page, and in each dialog over it. */
  const lastPlaces = new Map<Element, Place>();
  const observer = new MutationObserver(() => checkSoon());
  let noted: Element | null = null;
  /** The control that was left last, if it could have kept the focus. */
  let left: HTMLElement | null = null;
  let isWaiting = false;

  function noteFocus(): void {
    const control = page.activeElement;
    const layer = layerOf(control);
    if (!layer || !(control instanceof HTMLElement) || control === noted) return;
    noted = control;
    const place = placeOf(control);
    places.set(control, place);
    for (const other of lastPlaces.keys()) if (!other.isConnected) lastPlaces.delete(other);
    // Added anew, the newest place is the last one in the map.
    lastPlaces.delete(layer);
    lastPlaces.set(layer, place);
    observer.disconnect();
    for (const element of [page.body, control, ...place.boxes.map(box => box.element)]) {
      observer.observe(element, watched);
    }
  }

  /**
   * Looks a little later whether the focus is gone. Others may have a better place for it, and what is hidden loses it
   * only once the page is laid out.
   */
  function checkSoon(): void {
    if (isWaiting) return;
    isWaiting = true;
    page.defaultView?.requestAnimationFrame(() =>
      setTimeout(() => {
        isWaiting = false;
        // Whoever has left a control that is still there has gone elsewhere.
        if (page.activeElement !== page.body || (left && canHaveFocus(left))) return;
        if (!handOn(nearest))
          page.defaultView?.setTimeout(() => page.activeElement === page.body && handOn(), patience);
      }),
    );
  }

  /**
   * Gives the focus to what has taken the last place. Only so many of the boxes around that are searched. False when
   * there is nothing in them.
   */
  function handOn(most?: number): boolean {
    // Earlier places count, too: a notice that was answered leaves nothing behind, but before it somebody was on the
    // page.
    const next = firstOf([...lastPlaces.values()].reverse(), place => controlAt(place, most));
    next?.focus();
    return Boolean(next);
  }

  /** Notes whether the user taps. What is typed then comes from the keyboard on the screen. */
  function noteTaps(isFinger: boolean): void {
    page.documentElement.toggleAttribute('data-tapped', isFinger);
  }

  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  // Only a focus that came by keyboard is kept: whoever works with a mouse does not look for it, and Space should go on
  // scrolling.
  const focusin = () => {
    const { activeElement } = page;
    left = null;
    const isGivenBack = [...lastPlaces.values()].some(({ control }) => control === activeElement);
    if (isGivenBack || activeElement?.matches(keyboardFocus)) noteFocus();
  };
  const focusout = ({ target }: FocusEvent) => {
    left = target instanceof HTMLElement && canHaveFocus(target) ? target : null;
  };
  const keydown = ({ key, target }: KeyboardEvent) => {
    const isTyping = target instanceof HTMLElement && target.matches(typedInto) && key !== 'Tab';
    if (isTyping && page.documentElement.matches('[data-tapped]')) return;
    noteTaps(false);
    noteFocus();
  };
  const pointerdown = ({ target, pointerType }: PointerEvent) => {
    noteTaps(pointerType === 'touch');
    const layer = layerOf(target);
    if (layer) lastPlaces.delete(layer);
    noted = null;
  };
  page.addEventListener('focusin', focusin, options);
  page.addEventListener('focusout', focusout, options);
  page.addEventListener('keydown', keydown, options);
  page.addEventListener('pointerdown', pointerdown, options);
  return () => {
    listening.abort();
    observer.disconnect();
  };
}

/** The page in which an element lies, or the dialog over it. */
function layerOf(target: EventTarget | null): Element | null {
  return target instanceof Element ? target.closest('body > *') : null;
}

function placeOf(control: HTMLElement): Place {
  const boxes: Box[] = [];
  const { body } = control.ownerDocument;
  for (
    let inner: Element = control, element = inner.parentElement;
    element && element !== body;
    inner = element, element = inner.parentElement
  ) {
    const contents = [...element.children];
    boxes.push({ element, contents, at: contents.indexOf(inner) });
  }
  return { control, boxes };
}

function controlAt({ control, boxes }: Place, most?: number): HTMLElement | null {
  if (canHaveFocus(control)) return control;
  const there = boxes.filter(isThere);
  const row = meantRow(control);
  const rows = there.map(({ element }) => row && element.querySelector(row));
  const meant = rows.find(found => found);
  return (meant && firstControl(meant)) || firstOf(there.slice(0, most), nextIn);
}

/**
 * A selector for the row that is to have the focus. The former row may have been drawn anew, and whoever ends a search
 * is at what was found.
 */
function meantRow(control: HTMLElement): string | null {
  const id = control.closest<HTMLElement>('[data-row]')?.dataset.row;
  if (id !== undefined) return `[data-row="${CSS.escape(id)}"]`;
  return control.matches('[enterkeyhint="search"]') ? '[data-row]' : null;
}

/** The control that stands in the place now or comes behind it, else the nearest one before. */
function nextIn({ element, contents, at }: Box): HTMLElement | null {
  const now = [...element.children];
  const before = contents.slice(0, at).findLast(other => other.parentElement === element);
  const place = before ? now.indexOf(before) + 1 : 0;
  return firstOf([...now.slice(place), ...now.slice(0, place).reverse()], firstControl);
}

function firstOf<T>(list: readonly T[], find: (entry: T) => HTMLElement | null): HTMLElement | null {
  for (const entry of list) {
    const found = find(entry);
    if (found) return found;
  }
  return null;
}

/** The first control in an element that can have the focus. In a row, the one that stands for the row. */
function firstControl(element: Element): HTMLElement | null {
  const inside = [...element.querySelectorAll<HTMLElement>(controls)];
  if (element instanceof HTMLElement && element.matches(controls)) inside.unshift(element);
  const main = inside.find(control => control.matches('[data-main]') && canHaveFocus(control));
  return main ?? inside.find(canHaveFocus) ?? null;
}

function isThere({ element }: Box): boolean {
  return element.isConnected;
}

function canHaveFocus(control: HTMLElement): boolean {
  return (
    control.checkVisibility() &&
    !control.matches(':disabled') &&
    !control.closest('[inert], [aria-hidden="true"]')
  );
}
