export type CardSize = 'small' | 'medium' | 'large' | 'extraLarge';

interface CardSpan {
  readonly label: string;
  readonly columns: number;
  readonly rows: number;
}

/** What each size means on the grid, in the order in which sizes are offered. */
export const cardSpans: Readonly<Record<CardSize, CardSpan>> = {
  small: { label: '小号', columns: 1, rows: 1 },
  medium: { label: '中号', columns: 2, rows: 1 },
  large: { label: '大号', columns: 2, rows: 2 },
  extraLarge: { label: '超大号', columns: 2, rows: 4 },
};

export const cardSizes = Object.keys(cardSpans) as CardSize[];
