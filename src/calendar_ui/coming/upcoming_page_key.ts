import { PageKey } from '../../app_state/page_opener.ts';

export const upcomingPageKey = new PageKey('upcoming_events');
