import { ServiceKey } from './services.ts';

/**
 * Names a page, with the type of what it is opened with. The page itself is drawn by a folder further up; its key
 * stands in the lowest folder that opens it.
 */
export class PageKey<Input = undefined> {
  declare readonly takes: (input: Input) => void;

  constructor(readonly name: string) {}
}

/**
 * Opens pages by their keys. A key without a page does nothing: a control that would open it can ask first and stay
 * hidden.
 */
export interface PageOpener {
  canOpen<Input>(key: PageKey<Input>): boolean;
  open<Input>(key: PageKey<Input>, ...input: Input extends undefined ? [] : [input: Input]): void;
  /** The ids of tabs that have a page. */
  readonly tabIds?: readonly string[];
  /** Shows a tab and closes whatever lies over the tabs. Missing while there is no home page, which does this. */
  openTab?: ((id: string) => void) | undefined;
}

export const pageOpenerKey = new ServiceKey<PageOpener>('pageOpener');
