import type { Point } from '../menus/menu_place.ts';
import { elementAt } from './edge_scrolling.tsx';

/** What lies under a point, from the innermost element outwards. */
export function* placesAt(point: Point): Generator<Element> {
  for (let element = elementAt(point); element; element = element.parentElement) yield element;
}
