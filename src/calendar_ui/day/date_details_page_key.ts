import { PageKey } from '../../app_state/page_opener.ts';
import type { DateTime } from '../../base/time/date_time.ts';

/** The page that tells all about a day. */
export const dateDetailsPageKey = new PageKey<DateTime>('date_details');
