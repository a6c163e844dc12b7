import type { SyncDataType } from '../../app_state/enumerations.ts';

/** What a reminder is about, for the service: it mails what is due while no device is on. */
export interface RemindedItem {
  /** The same for all reminders of the item, and on all devices. */
  readonly clientId: string;
  readonly type: Extract<SyncDataType, 'event' | 'todo' | 'course' | 'cycle'>;
  /** Empty until the service has given one. */
  readonly remoteId: string;
  readonly title: string;
  readonly description: string;
  readonly location: string;
  /** Its own one, where it has one. */
  readonly timezone: string;
  /** The moment in which it begins. */
  readonly start: number | null;
  readonly allDay: boolean;
  /** Another one after each change, also of what is not told: the service forgets what others have changed. */
  readonly version: string;
}
