import type { CardSize } from './card_size.ts';

/** What a board offers of one kind of card. */
export interface CardKindInfo {
  readonly title: string;
  readonly description: string;
  readonly defaultSize: CardSize;
  /** The sizes in the order in which they are offered. */
  readonly sizes: readonly CardSize[];
  readonly isConfigurable?: true;
  /** Whether the card is as high as what is on it, whatever its size. */
  readonly expandsWithContent?: true;
}

/** All kinds of a board, in the order in which they are offered. */
export type CardKindTable<Kind extends string> = Readonly<Record<Kind, CardKindInfo>>;

/** What a board offers of a kind. Null for one that only a newer version has. */
export function findKind(kinds: Readonly<Record<string, CardKindInfo>>, kind: string): CardKindInfo | null {
  return (Object.hasOwn(kinds, kind) && kinds[kind]) || null;
}
