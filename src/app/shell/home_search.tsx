import { type RefObject, useContext, useEffect } from 'react';
import { searchPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { fetchSearchPage } from '../../calendar_ui/search/search.page.tsx';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { type SearchedPage, searchedPagesKey } from '../../ui_common/pages/searched_page.ts';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { HomePageState } from './home_page.ts';

const fetchQuickSearchField = async () => (await import('./quick_search_field.tsx')).QuickSearchField;

/** Fetches the views of 搜索 ahead of the first search: whoever presses Ctrl+F types at once. */
export const fetchSearchViews = () => Promise.all([fetchQuickSearchField(), fetchSearchPage()]);

/** Opens 搜索 for the open tab. On phones, which have no button, a page shows its own field. */
export function openHomeSearch(services: Services, home: HomePageState, button: HTMLElement | null): void {
  const page = services.get(searchedPagesKey).value;
  const { searchHint } = home;
  if (searchHint === null) services.get(pageOpenerKey).open(searchPageKey);
  else if (page && button) void showQuickSearch(services, page, searchHint, button);
  else page?.openSearch();
}

async function showQuickSearch(services: Services, page: SearchedPage, hint: string, button: Anchor) {
  const QuickSearchField = await fetchQuickSearchField();
  await services
    .get(presenterKey)
    .showAdaptiveFormSheet<never>(
      hint,
      close => <QuickSearchField page={page} hint={hint} onClose={() => close(null)} />,
      { anchor: besideOf(button), isTitleHidden: true, maxWidth: 200, hasUnsavedText: () => false },
    );
}

/**
 * Opens 搜索 with Ctrl+F or Cmd+F, with any keyboard layout. What lies over the home page may use these keys otherwise.
 */
export function useSearchKeys(home: HomePageState, button: RefObject<HTMLElement | null>): void {
  const services = useContext(ServicesContext);
  useEffect(() => {
    const keydown = (event: KeyboardEvent) => {
      const isSearchKey = (event.ctrlKey || event.metaKey) && event.key.toLowerCase() === 'f';
      if (!isSearchKey || services.get(openLayersKey).coversHome) return;
      event.preventDefault();
      openHomeSearch(services, home, button.current);
    };
    window.addEventListener('keydown', keydown);
    return () => window.removeEventListener('keydown', keydown);
  }, [services, home, button]);
}

/** Whether the open page is narrowed to what was typed in its search. */
export function useIsSearched(): boolean {
  const pages = useService(searchedPagesKey);
  const page = useNotifier(pages);
  return useNotifier(page?.changes ?? pages, () => Boolean(page?.searchText.trim()));
}

const gap = 8;

/**
 * A place beside the button for the field, which is then as high as the button, whether it opens downwards or upwards.
 */
function besideOf(button: Anchor): Anchor {
  return {
    getBoundingClientRect() {
      const { left, right, top, bottom } = button.getBoundingClientRect();
      return { left: right + gap, right: 2 * right - left + gap, top: bottom + 5, bottom: top - 5 };
    },
  };
}
