/*
 * Holds the key under which the time progress page is registered.
 */
import { PageKey } from '../../app_state/page_opener.ts';

export const timeProgressPageKey = new PageKey('time_progress');
