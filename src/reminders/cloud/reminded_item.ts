import type { SyncDataType } from '../../app_state/enumerations.ts';

/** What a reminder is about, for the service, which mails and pushes what is due. */
export interface RemindedItem {
  /** An id that is the same for all reminders of the item, and on all devices. */
  readonly clientId: string;
  readonly type: Extract<SyncDataType, 'event' | 'todo' | 'course' | 'cycle'>;
  /** The service's own id; empty until it has given one. */
  readonly remoteId: string;
  /** The calendar of an event: what is hidden on one device is silent on all. */
  readonly calendarId?: string;
  readonly description: string;
  /** The time zone of the item itself; empty without one. */
  readonly timezone: string;
  /** Differs after each change of the item, also of what is not told: the service forgets what others have changed. */
  readonly version: string;
}
