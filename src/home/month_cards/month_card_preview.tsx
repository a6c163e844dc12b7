import type { MonthCardItem } from '../boards/card_board.ts';
import { layoutCardGrid, monthGridMetrics } from '../boards/grid/layout_card_grid.ts';
import { MonthCardView } from './month_card_view.tsx';

/** Width of the cards on a phone, in pixels. */
const boardWidth = 366;

/** A card as it would look if it was the only one on the board. */
export function MonthCardPreview({ card }: { readonly card: MonthCardItem }) {
  const place = layoutCardGrid([card], boardWidth, monthGridMetrics).places.get(card.id);
  return (
    <div style={{ width: place?.width }}>
      <MonthCardView card={card} isPicture />
    </div>
  );
}
