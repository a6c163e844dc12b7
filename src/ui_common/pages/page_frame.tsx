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
  /** What the buttons of its header do. */
  readonly exits: PageExits;
}

interface PageExits {
  /** 返回, before the title. */
  readonly back?: (() => void) | undefined;
  /** 关闭, after it. */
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
