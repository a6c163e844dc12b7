import type { Point } from '../../../ui_common/menus/menu_place.ts';
import type { CardGridLayout, GridCard } from './layout_card_grid.ts';

/** A place that a card may have in the order. */
interface CardOption {
  readonly place: number;
  /** Where the middle of the card would lie. */
  readonly middle: Point;
}

/** How much nearer another place must be than the present one, in pixels. So nothing flickers between two places. */
const leadOfPresent = 12;

export function withCardAt<Card extends GridCard>(
  cards: readonly Card[],
  id: string,
  place: number,
): readonly Card[] {
  const card = cards.find(card => card.id === id);
  return card ? cards.filter(other => other !== card).toSpliced(place, 0, card) : cards;
}

/** All places that a card may have. Those that leave no gaps come first. */
export function optionsOf(
  cards: readonly GridCard[],
  id: string,
  layout: (cards: readonly GridCard[]) => CardGridLayout,
): readonly CardOption[] {
  const options = cards.flatMap((_, place) => {
    const { places, height } = layout(withCardAt(cards, id, place));
    const box = places.get(id);
    if (!box) return [];
    return { place, height, middle: { left: box.left + box.width / 2, top: box.top + box.height / 2 } };
  });
  return options.sort((a, b) => a.height - b.height);
}

/** The place that lies nearest to a point. The present one stays, unless another is clearly nearer. */
export function nearestPlace(options: readonly CardOption[], present: number, point: Point): number {
  const distanceTo = ({ middle }: CardOption) => Math.hypot(middle.left - point.left, middle.top - point.top);
  let nearest = options.find(({ place }) => place === present);
  for (const option of options) {
    if (nearest && distanceTo(nearest) > distanceTo(option) + leadOfPresent) nearest = option;
  }
  return nearest?.place ?? present;
}
