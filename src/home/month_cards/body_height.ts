import type { CardSize } from '../boards/card_size.ts';
import type { MonthCardKind } from '../boards/month_card_kinds.ts';

type Heights = Readonly<Record<CardSize, number | null>>;

const drawn: Heights = { small: 108, medium: 140, large: 236, extraLarge: null };
const onlySmall: Heights = { small: 108, medium: null, large: null, extraLarge: null };

const heights: Partial<Record<MonthCardKind, Heights>> = {
  ...{ calendar: drawn, progress: drawn, motto: drawn, flipClock: drawn, analogClock: drawn },
  ...{ date: onlySmall, dates: onlySmall, festivals: onlySmall },
  almanac: { ...onlySmall, medium: 114 },
  weather: { ...drawn, large: 328 },
  arrange: { ...drawn, large: 254 },
  worldClock: { ...drawn, small: 116 },
};

/** Height of a card's content in pixels, at the usual text size. Null for a card that is as high as what it shows. */
export function bodyHeight(kind: MonthCardKind, size: CardSize): number | null {
  return heights[kind]?.[size] ?? null;
}
