/*
 * Builds one usage event from a card action, with a name that sets `visible` apart from everything
 * else.
 */
import type { UsageEvents } from '../../app_state/usage_events.ts';
import type { WidgetBoardItem } from './board_item.ts';
import type { CardSize } from './card_size.ts';

export type CardSurface = 'my_overview' | 'month_cards';

/** Counts what the user does with a card or, without one, with the whole board. */
export function reportCardEvent(
  usage: UsageEvents,
  surface: CardSurface,
  action: string,
  item?: WidgetBoardItem,
  previousSize?: CardSize,
): void {
  // A `reset` on `month_cards` has no item: its placement is `month_cards.layout`, its operation
  // `month_cards.layout.reset` and its size `none`.
  const card = item?.kind ?? 'layout';
  const placement = `${surface}.${card}`;
  usage.record(action === 'visible' ? 'vornix_card_view' : 'vornix_card_action', {
    surface,
    card,
    size: item?.size ?? 'none',
    action,
    card_placement: placement,
    card_operation: `${placement}.${action}`,
    ...(previousSize && { previous_size: previousSize }),
  });
}
