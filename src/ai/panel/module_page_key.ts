import { PageKey } from '../../app_state/page_opener.ts';

/** A page that shows a whole tab over the conversation. */
export const modulePageKey = new PageKey<'todo' | 'note' | 'record'>('assistant_module');
