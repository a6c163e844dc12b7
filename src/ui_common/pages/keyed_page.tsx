import { createContext, useContext } from 'react';
import type { PageKey } from '../../app_state/page_opener.ts';
import type { RegisteredPage } from './registered_page.tsx';

export const KeyedPagesContext = createContext<ReadonlyMap<string, RegisteredPage>>(new Map());

/** Draws a page of a folder further up within another one, in place of opening it. */
export function KeyedPage({ pageKey }: { readonly pageKey: PageKey }) {
  const page = useContext(KeyedPagesContext).get(pageKey.name);
  return page && <page.Page input={undefined} />;
}
