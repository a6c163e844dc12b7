import { PageKey } from '../../app_state/page_opener.ts';

/** Opened with the id of the note. */
export const notePageKey = new PageKey<string>('note');
