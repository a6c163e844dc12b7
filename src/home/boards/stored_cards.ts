import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import type { BoardContent } from './board_form.ts';
import { type StoredCard, WidgetBoardItem } from './board_item.ts';
import { copyOptionsIfMissing, type OptionsByCard } from './card_options.ts';

/** Reads a stored text. Null when a newer version has written it. */
export function readVersionedText(text: string): JsonObject | null {
  const json: unknown = JSON.parse(text);
  return isJsonObject(json) && (json.version === 1 || json.version === 2) ? json : null;
}

export function readCardOptions(json: unknown): OptionsByCard {
  if (!isJsonObject(json)) return {};
  return Object.fromEntries(
    Object.entries(json).flatMap(([id, own]) => (isJsonObject(own) ? [[id, own]] : [])),
  );
}

export function storedCards(cards: readonly StoredCard[]) {
  return cards.map(({ kind, size }) => ({ kind, size }));
}

/**
 * Gives each card a size that its kind has, and takes its settings along. Of two cards that are the same afterwards,
 * the one stays that had the size before, else the first.
 */
export function normaliseCards(
  cards: readonly StoredCard[],
  options: OptionsByCard,
  fitSize: (card: StoredCard) => string,
): Pick<BoardContent, 'cards' | 'options'> {
  const fitted = cards.map(card => ({ id: card.id, card: new WidgetBoardItem(card.kind, fitSize(card)) }));
  const fitting = new Set(fitted.flatMap(({ id, card }) => (card.id === id ? [id] : [])));
  const placed = new Map<string, StoredCard>();
  let kept = options;
  for (const { id, card } of fitted) {
    if (placed.has(card.id) || (card.id !== id && fitting.has(card.id))) continue;
    placed.set(card.id, card);
    kept = copyOptionsIfMissing(kept, id, card.id);
  }
  return { cards: [...placed.values()], options: kept };
}
