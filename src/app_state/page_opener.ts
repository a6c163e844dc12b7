import { ServiceKey } from './services.ts';

/**
 * Names a page that a folder further up the system draws, and what it is opened with. It stands in the lowest folder
 * that opens the page.
 */
export class PageKey<Input = void> {
  declare readonly input: Input;

  constructor(readonly name: string) {}
}

/** A key without a page yet does nothing, so what would open it can ask first and stay hidden. */
export interface PageOpener {
  canOpen<Input>(key: PageKey<Input>): boolean;
  open<Input>(key: PageKey<Input>, ...input: Input extends void ? [] : [input: Input]): void;
}

export const pageOpenerKey = new ServiceKey<PageOpener>('pageOpener');
