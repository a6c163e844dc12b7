import { ServiceKey } from './services.ts';

/**
 * Opens a page that a folder further up the system draws. A key without a page yet does nothing, so what would
 * open it can ask first and stay hidden.
 */
export interface PageOpener {
  canOpen(key: string): boolean;
  open(key: string, input?: unknown): void;
}

export const pageOpenerKey = new ServiceKey<PageOpener>('pageOpener');
