import { ServiceKey, type Services } from '../../app_state/services.ts';
import type { AgendaItem } from '../range/item_source.ts';
import type { ShareBasket } from './share_basket.ts';

/**
 * Lets the user send items to others. It is only provided where the app knows the address of a service: without one,
 * nothing of it is offered.
 */
export interface ItemSharer {
  readonly basket: ShareBasket;
  /** Shares an item together with what is in the basket already. */
  shareItem(item: AgendaItem): void;
  /** Leads to the form for what is in the basket; an empty one is filled first. */
  shareBasket(): void;
  /** Leads to the list of the calendar, where items are picked. */
  chooseItems(): void;
  /** Leads to where the user sees and ends what is shared. */
  openShareCenter(): void;
}

export const itemSharerKey = new ServiceKey<ItemSharer>('itemSharer');

export function canShareItem(services: Services, { start, title }: AgendaItem): boolean {
  return services.find(itemSharerKey) !== null && start !== null && title.trim() !== '';
}
