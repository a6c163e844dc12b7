import { ServiceKey, type Services } from '../../app_state/services.ts';
import { type Listenable, ValueNotifier } from '../../base/change/change_notifier.ts';
import { toastCenterKey } from '../feedback/toast_center.ts';

/** A page that has a search of its own: 搜索 narrows it to what the user types. */
export interface SearchedPage {
  readonly searchText: string;
  /** Tells when the text may be another one, whoever has changed it. */
  readonly changes: Listenable;
  search(text: string): void;
  /** Opens the page's own field, for where no other has room. */
  openSearch(): void;
}

/** The searched page that is in sight. */
export class SearchedPages extends ValueNotifier<SearchedPage | null> {
  constructor() {
    super(null);
  }

  /** Notes that a page is in sight. The result ends that. */
  show(page: SearchedPage) {
    this.value = page;
    return () => {
      if (this.value === page) this.value = null;
    };
  }
}

/** Says how much was found, for whoever does not see the page become shorter. */
export function sayFound(services: Services, count: number): void {
  services.get(toastCenterKey).sayUnlessTold(count > 0 ? `找到 ${count} 条` : '没有找到');
}

export const searchedPagesKey = new ServiceKey<SearchedPages>('searchedPages');
