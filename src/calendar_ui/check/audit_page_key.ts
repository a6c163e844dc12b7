/*
 * Holds the key under which the schedule check is known as a page.
 */
import { PageKey } from '../../app_state/page_opener.ts';

export const scheduleAuditPageKey = new PageKey('schedule_audit');
