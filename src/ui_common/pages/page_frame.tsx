import { createContext, useContext } from 'react';
import type { Cancel } from '../../base/time/clock.ts';

/** What lies around a page that `PageOpener` has opened. */
export interface PageFrame {
  /** As the user does it, who may first be asked something. */
  leave(): void;
  /** At once: there is nothing left to show. */
  close(): void;
  /** Asked however the user leaves the page. It stays open unless the answer is true. */
  beforeLeaving(ask: () => Promise<boolean>): Cancel;
}

export const PageFrameContext = createContext<PageFrame>({
  leave() {},
  close() {},
  beforeLeaving: () => () => {},
});

export function usePageFrame(): PageFrame {
  return useContext(PageFrameContext);
}
