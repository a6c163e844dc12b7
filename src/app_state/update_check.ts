import { ServiceKey } from './services.ts';

/** It is there only when the app has the address of a service, which knows of new versions. */
export interface UpdateCheck {
  /** Tells the user what came of it, unless they have left the page where they asked. */
  checkForUpgradeManually(page: { readonly isGone: boolean }): Promise<void>;
}

export const updateCheckKey = new ServiceKey<UpdateCheck>('updateCheck');
