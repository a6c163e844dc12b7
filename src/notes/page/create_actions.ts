import { ServiceKey } from '../../app_state/services.ts';

/** What 新建 of the home page calls, where a page in sight sees to it itself. */
export interface CreateActions {
  note: (() => void) | null;
}

export const createActionsKey = new ServiceKey<CreateActions>('createActions');
