/*
 * Makes the key under which the world clock page is registered.
 */
import { PageKey } from '../../app_state/page_opener.ts';

export const worldClockPageKey = new PageKey('world_clock');
