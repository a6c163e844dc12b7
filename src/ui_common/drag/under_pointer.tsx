import type { Point } from '../menus/menu_place.ts';

/** Marks what floats over the page, such as what a drag draws itself: things are let go on what lies below. */
export const overPage = 'data-over-page';

export function elementAt({ left, top }: Point): Element | null {
  return document.elementsFromPoint(left, top).find(element => !element.closest(`[${overPage}]`)) ?? null;
}

/** What lies under a point, from the innermost element outwards. */
export function* placesAt(point: Point): Generator<Element> {
  for (let element = elementAt(point); element; element = element.parentElement) yield element;
}
