/*
 * Looks up the entry for a card's kind and renders its component, handing the entry on as `info`.
 */
import { memo } from 'react';
import type { OverviewCardViewProps } from './overview_card_info.tsx';
import { overviewCards } from './overview_cards.tsx';

/** A card of 我的主页. */
export const OverviewCardView = memo(function OverviewCardView(props: OverviewCardViewProps) {
  const info = overviewCards[props.card.kind];
  return <info.Card {...props} info={info} />;
});
