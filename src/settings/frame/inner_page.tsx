import { createContext, useContext } from 'react';
import type { InnerPage } from './settings_page.ts';

export const InnerPageContext = createContext<(page: InnerPage) => void>(() => {});

/** Lets the rows of a section open a page in their place, with a way back. */
export function useInnerPage(): (page: InnerPage) => void {
  return useContext(InnerPageContext);
}
