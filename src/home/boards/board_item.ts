import type { CardSize } from './card_size.ts';

/** A card on a board. A board can have the same kind once in each of its sizes. */
export class WidgetBoardItem<Kind extends string = string, Size extends string = CardSize> {
  constructor(
    readonly kind: Kind,
    readonly size: Size,
  ) {}

  get id(): string {
    return `${this.kind}.${this.size}`;
  }
}

/** A card as it is stored. A newer version may have more kinds and sizes. */
export type StoredCard = WidgetBoardItem<string, string>;
