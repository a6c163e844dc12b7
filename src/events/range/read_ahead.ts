import type { DayStore } from '../../app_state/data_store.ts';
import type { ItemSource } from './item_source.ts';

/** The source, which may be asked before all of its store is loaded: then the store reads these days first. */
export function readAhead(store: Pick<DayStore, 'loadDays' | 'whenLoaded'>, source: ItemSource): ItemSource {
  return {
    itemsBetween(firstDay, lastDay) {
      store.loadDays(firstDay, lastDay).catch(error => console.error('[readAhead]', error));
      return source.itemsBetween(firstDay, lastDay);
    },
    whenLoaded: () => store.whenLoaded(),
    otherItem: id => source.otherItem?.(id) ?? null,
  };
}
