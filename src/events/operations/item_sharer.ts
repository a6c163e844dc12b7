import { ServiceKey, type Services } from '../../app_state/services.ts';
import type { AgendaItem } from '../range/item_source.ts';

/** Lets the user send an item to others. Until there is one, 分享 is not offered. */
export interface ItemSharer {
  shareItem(item: AgendaItem): void;
}

export const itemSharerKey = new ServiceKey<ItemSharer>('itemSharer');

export function canShareItem(services: Services, { start, title }: AgendaItem): boolean {
  return services.find(itemSharerKey) !== null && start !== null && title.trim() !== '';
}
