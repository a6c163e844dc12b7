import { ServiceKey } from './services.ts';

/**
 * Names a page that a folder further up the system draws, and what it is opened with. It stands in the lowest folder
 * that opens the page.
 */
export class PageKey<Input = undefined> {
  declare readonly takes: (input: Input) => void;

  constructor(readonly name: string) {}
}

/** A key without a page yet does nothing, so what would open it can ask first and stay hidden. */
export interface PageOpener {
  canOpen<Input>(key: PageKey<Input>): boolean;
  open<Input>(key: PageKey<Input>, ...input: Input extends undefined ? [] : [input: Input]): void;
  /** The tabs that have a page. */
  readonly tabIds?: readonly string[];
  /** Shows a tab, in place of whatever lies over the tabs. The home page does it: without one there is none. */
  openTab?: ((id: string) => void) | undefined;
}

export const pageOpenerKey = new ServiceKey<PageOpener>('pageOpener');
