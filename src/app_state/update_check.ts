import { ServiceKey } from './services.ts';

/**
 * Looks for a new version of the app. It exists only when the app has the address of a service, which knows of them.
 */
export interface UpdateCheck {
  /** Checks at the user's wish and tells the result, unless the user has left the page by then. */
  checkForUpgradeManually(page: { readonly isGone: boolean }): Promise<void>;
}

export const updateCheckKey = new ServiceKey<UpdateCheck>('updateCheck');
