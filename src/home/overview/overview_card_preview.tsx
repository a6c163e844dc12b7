import type { OverviewCard } from '../boards/card_board.ts';
import { layoutCardGrid, overviewGridMetrics } from '../boards/grid/layout_card_grid.ts';
import { OverviewCardView } from './overview_card_view.tsx';

/** A card as it would lie on the board of a phone. */
export function OverviewCardPreview({ card }: { readonly card: OverviewCard }) {
  const place = layoutCardGrid([card], 408, overviewGridMetrics).places.get(card.id);
  return (
    <div style={{ width: place?.width, height: place?.height }}>
      <OverviewCardView card={card} host={null} />
    </div>
  );
}
