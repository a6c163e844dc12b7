import { type ComponentType, createContext, useContext } from 'react';

/** Lies over the rows of a section, with a way back to them. */
export interface InnerPage {
  readonly title: string;
  readonly Page: ComponentType;
}

export const InnerPageContext = createContext<(page: InnerPage) => void>(() => {});

/** For the rows of a section: opens a page in their place. */
export function useInnerPage(): (page: InnerPage) => void {
  return useContext(InnerPageContext);
}
