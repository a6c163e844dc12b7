import { PageKey } from '../../app_state/page_opener.ts';

/** Opens a note in a page of its own, by its id. */
export const notePageKey = new PageKey<string>('note');
