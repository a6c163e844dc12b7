import type { SyncDataType } from '../../app_state/enumerations.ts';

/** What a reminder is about, for the service, which mails and pushes what is due. */
export interface RemindedItem {
  /** The same for all reminders of the item, and on all devices. */
  readonly clientId: string;
  readonly type: Extract<SyncDataType, 'event' | 'todo' | 'course' | 'cycle'>;
  /** Empty until the service has given one. */
  readonly remoteId: string;
  /** In which an event lies: what is hidden on one device is silent on all. */
  readonly calendarId?: string;
  readonly description: string;
  /** Its own one, where it has one. */
  readonly timezone: string;
  /** Another one after each change, also of what is not told: the service forgets what others have changed. */
  readonly version: string;
}
