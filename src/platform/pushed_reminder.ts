import type { PlannedReminder } from './reminders.ts';

export interface PushedItem {
  readonly user_id: number;
  /** The item, as all devices call it. */
  readonly client_id: string;
  /** What a press opens: that day of the item. */
  readonly event_id?: string | undefined;
  readonly todo_id?: string | undefined;
  /** Milliseconds since 1970. */
  readonly trigger_time: number;
  /** What the app calls the reminder. Earlier versions of the service do not say it. */
  readonly reminder_id?: string | undefined;
}

/** What the service pushes to a phone, for its service worker. */
export interface PushedReminder extends PushedItem {
  readonly title: string;
  /** As it is when the push leaves. */
  readonly body: string;
  /** For one that comes later: the phone was off. */
  readonly told?: Pick<PlannedReminder, 'body' | 'begin'>;
  readonly is_silent?: boolean;
}

/** Among the preferences: the user whose reminders are pushed to this device. What comes for others names nothing. */
export const pushedUserKey = 'pushed_user';

/** Among the secrets: an object whose `text` opens the account, also to what runs while no page does. */
export const sessionTokenKey = 'auth_token';

/** In place of an item: what is said of the app itself, which a press only opens. */
export const appNotice = ':app';

/** A phone shows one notice of each item: the newest takes the place of the others. */
export function noticeNameOf(pushName: string): string {
  return pushName.slice(0, pushName.lastIndexOf('@'));
}

/** The same for what is pushed and for what this device rings by itself. */
export function pushNameOf(clientId: string, time: number): string {
  return `${clientId}@${time}`;
}
