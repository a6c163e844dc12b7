/*
 * Draws an agenda card that puts its item into the share basket or takes it out. The entry is
 * first resolved to its item; without one, or with one that cannot be shared, the plain card is
 * returned. Otherwise the basket decides how the card looks, and each press changes the basket and
 * then reports it.
 */
import { useContext } from 'react';
import { canShareItem, itemSharerKey } from '../../events/operations/item_sharer.ts';
import { reportShareAction, shareItemType } from '../../events/operations/report_share_action.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { findItem } from '../panel/find_item.ts';
import { AgendaItemCard } from './agenda_item_card.tsx';

/**
 * A card while the user picks what to share. A press picks the item or takes it out again. What cannot be shared opens
 * as ever.
 */
export function PickableItemCard({ entry, day }: { readonly entry: ViewEntry; readonly day: number }) {
  const services = useContext(ServicesContext);
  const { basket } = useService(itemSharerKey);
  const isPicked = useNotifier(basket, () => basket.contains(entry));
  const hasOnlyItsPage = services.get(agendaItemsKey).otherItem(entry.id)?.openLabel !== undefined;
  const item = hasOnlyItsPage ? null : (findItem(services, entry)?.item ?? null);
  if (!item || !canShareItem(services, item)) return <AgendaItemCard entry={entry} day={day} />;

  const toggle = () => {
    if (isPicked) basket.remove(item);
    else basket.add(item);
    // `isPicked` still has its value from the last render, so it tells which way the press went,
    // while `basket.count` is read after the change.
    const action = isPicked ? 'action_share_remove_from_basket' : 'action_share_add_to_basket';
    reportShareAction(services, action, [item], {
      source: 'list_selection',
      item_type: shareItemType(item),
      basket_count: basket.count,
    });
  };
  return <AgendaItemCard entry={entry} day={day} isPicked={isPicked} onPick={toggle} />;
}
