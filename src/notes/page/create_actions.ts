import { ServiceKey } from '../../app_state/services.ts';

/** What the create button of the home page does while a page sees to it itself. */
export interface CreateActions {
  note: (() => void) | null;
}

export const createActionsKey = new ServiceKey<CreateActions>('createActions');
