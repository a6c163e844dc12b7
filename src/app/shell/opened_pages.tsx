/*
 * Draws the entries of `pages.pages` over the home page, and ties the open layers to the browser's
 * history. The adapter at the end keeps a depth number in the state of each history entry it
 * pushes, and reports that number when the user moves.
 */
import { useEffect } from 'react';
import { useFetched } from '../../ui_common/state/use_fetched.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { closeLayersOnBack, type WindowHistory } from './back_gesture.ts';
import type { OpenedPages } from './opened_pages.ts';

export const fetchPageOverHome = async () => (await import('./page_over_home.tsx')).PageOverHome;

/** Draws the pages that lie over the home page. */
export function OpenedPagesHost({ pages }: { readonly pages: OpenedPages }) {
  // Closed pages are still in this list, so that each can move out of sight before `forget` drops
  // it.
  const opened = useNotifier(pages, () => pages.pages);
  useEffect(() => closeLayersOnBack(pages.layers, windowHistory), [pages]);
  const View = useFetched(fetchPageOverHome, opened.length > 0);
  return View && opened.map(page => <View key={page.id} page={page} pages={pages} />);
}

const windowHistory: WindowHistory = {
  get depth() {
    return depthOf(history.state);
  },
  push: depth => history.pushState({ depth }, ''),
  go: entries => history.go(entries),
  onMove(call) {
    const moved = (event: PopStateEvent) => call(depthOf(event.state));
    window.addEventListener('popstate', moved);
    return () => window.removeEventListener('popstate', moved);
  },
};

/**
 * An entry without a numeric depth, such as one whose state is null, counts as 0.
 */
function depthOf(state: unknown): number {
  const depth: unknown = typeof state === 'object' && state !== null ? Reflect.get(state, 'depth') : 0;
  return typeof depth === 'number' ? depth : 0;
}
