/*
 * Names the licenses page, so that code can refer to it without importing the page.
 */
import { PageKey } from '../../app_state/page_opener.ts';

export const licensesPageKey = new PageKey('licenses');
