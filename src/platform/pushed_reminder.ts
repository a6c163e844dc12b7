import type { PlannedReminder } from './reminders.ts';

export interface PushedItem {
  readonly user_id: number;
  /** The id of the item on all devices. */
  readonly client_id: string;
  /** The item that a press opens; for one that repeats, the day of it. */
  readonly event_id?: string | undefined;
  readonly todo_id?: string | undefined;
  /** When the reminder is due, in milliseconds since 1970. */
  readonly trigger_time: number;
  /** The id of the reminder in the app. Earlier versions of the service do not send it. */
  readonly reminder_id?: string | undefined;
}

/** A reminder as the service pushes it to a phone's service worker. */
export interface PushedReminder extends PushedItem {
  readonly title: string;
  /** The text that is right when the push is sent. */
  readonly body: string;
  /** What a push that arrives late is told with, since the phone was off. */
  readonly told?: Pick<PlannedReminder, 'body' | 'begin'>;
  readonly is_silent?: boolean;
}

/**
 * The preference that names the user whose reminders are pushed to this device. A push for anybody else is shown
 * without its text.
 */
export const pushedUserKey = 'pushed_user';

/** The secret that holds the token of the session, in `text`, also for what runs while no page is open. */
export const sessionTokenKey = 'auth_token';

/** Stands in place of an item in a notice about the app itself. A press on it only opens the app. */
export const appNotice = ':app';

/** The tag of a notice. There is one for each item, so that the newest notice takes the place of earlier ones. */
export function noticeNameOf(pushName: string): string {
  return pushName.slice(0, pushName.lastIndexOf('@'));
}

/** Names a reminder in the same way whether it is pushed or this device rings by itself. */
export function pushNameOf(clientId: string, time: number): string {
  return `${clientId}@${time}`;
}
