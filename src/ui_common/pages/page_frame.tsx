import { createContext, useContext } from 'react';
import type { Cancel } from '../../base/time/clock.ts';

/** What lies around a page that `PageOpener` has opened. */
export interface PageFrame {
  /** Leaves the page as the user does, who may first be asked something. */
  leave(): void;
  /** Closes the page at once: there is nothing left to show. */
  close(): void;
  /** Adds a question that is asked however the user leaves the page. The page stays open unless the answer is true. */
  beforeLeaving(ask: () => Promise<boolean>): Cancel;
  /** What the buttons of the page's header do. */
  readonly exits: PageExits;
}

interface PageExits {
  /** What 返回 does, the button before the title. */
  readonly back?: (() => void) | undefined;
  /** What 关闭 does, the button after the title. */
  readonly close?: (() => void) | undefined;
}

export const PageFrameContext = createContext<PageFrame>({
  leave() {},
  close() {},
  beforeLeaving: () => () => {},
  exits: {},
});

export function usePageFrame(): PageFrame {
  return useContext(PageFrameContext);
}
