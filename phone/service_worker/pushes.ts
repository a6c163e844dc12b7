import { isJsonObject } from '../../src/base/text/json_object.ts';
import { microsPerMinute } from '../../src/base/time/duration.ts';
import { ZoneRules } from '../../src/base/time/zone_rules.ts';
import { reminderLines } from '../../src/calendar_core/time/reminder_lines.ts';
import {
  noticeNameOf,
  type PushedReminder,
  pushedUserKey,
  pushNameOf,
} from '../../src/platform/pushed_reminder.ts';
import { BrowserStore } from '../worker/browser_store.ts';
import { BrowserHttp } from '../worker/device/browser_http.ts';
import { BrowserSecrets } from '../worker/device/browser_secrets.ts';
import { noteTold } from '../worker/device/told_reminders.ts';

import { renewSubscription } from './renew_subscription.ts';
import { tellShown } from './tell_shown.ts';

declare const self: ServiceWorkerGlobalScope;

type PushedText = Omit<PushedReminder, 'title'>;

interface ShownPush {
  /** A notice takes the place of an earlier one with the same tag. */
  readonly tag: string;
  readonly silent: boolean;
  readonly data: PushedText;
}

/** The place among the notes for what the user has pressed, until a page has opened it. */
const pressedKey = 'pressed';
const icon = '/icon_192.png';

/** The place among the notes for the zone by which the clock went when the service last heard of a push. */
const zoneKey = 'told_zone';

/** How many notices are about to be in sight. */
let coming = 0;

/** Shows what the service pushes, also while no page is open, and lets the page know which notice was pressed. */
export function takePushes(): void {
  const store = new BrowserStore('device');
  self.addEventListener('push', event => event.waitUntil(showPush(store, event.data).then(renewTexts)));
  self.addEventListener('notificationclick', event => {
    event.notification.close();
    event.waitUntil(openPressed(store, event.notification.data));
  });
  self.addEventListener('pushsubscriptionchange', event => event.waitUntil(renew(store)));
  // A page asks what was pressed.
  self.addEventListener('message', event => {
    if (event.data === pressedKey && event.source) {
      event.waitUntil(Promise.all([handOver(store, event.source), renewTexts()]));
    }
  });
}

/** Subscribes anew when the browser has ended the subscription. Whoever wants no pushes had none. */
async function renew(store: BrowserStore): Promise<void> {
  if (!(await store.read('preferences', pushedUserKey))) return;
  await renewSubscription({
    secrets: new BrowserSecrets(store),
    http: new BrowserHttp(),
    service: location.origin,
    subscribe: key =>
      self.registration.pushManager.subscribe({ userVisibleOnly: true, applicationServerKey: key }),
  });
}

/** Shows a notice for each push: the browser takes the right to push away from whoever shows nothing. */
async function showPush(store: BrowserStore, message: PushMessageData | null): Promise<void> {
  const reminder = readReminder(message);
  const isForUser =
    reminder !== null && reminder.user_id === (await store.read('preferences', pushedUserKey));
  if (!isForUser) {
    // The account has left this phone.
    const notice = { body: '登录后可以查看提醒', icon, tag: 'other', silent: true };
    return self.registration.showNotification('Corvel日历', notice);
  }
  const { title, is_silent = false, ...data } = reminder;
  const { client_id, trigger_time } = data;
  const name = pushNameOf(client_id, trigger_time);
  const before = await noteTold(store, [name], 'push');
  const timezone = new Intl.DateTimeFormat().resolvedOptions().timeZone;
  const needs = { secrets: new BrowserSecrets(store), http: new BrowserHttp(), service: location.origin };
  const tell = () => tellShown(reminder, { ...needs, timezone });
  // After a flight, a push may be too early by the clock here. Then it is heard when it comes again.
  const isElsewhere = (await store.read('notes', zoneKey)) !== timezone;
  const answer = isElsewhere ? await tell() : null;
  const silent = is_silent || before.has(name) || answer === 'early';
  // The notice takes the place of one that the page has shown, and of those of the days before.
  await show(title, { tag: noticeNameOf(name), silent, data });
  if ((answer ?? (await tell())) && isElsewhere) await store.write('notes', { [zoneKey]: timezone });
}

async function show(title: string, { tag, silent, data }: ShownPush): Promise<void> {
  const options = {
    ...{ tag, silent, icon, renotify: !silent, timestamp: data.trigger_time },
    body: textNow(data),
    data: { ...data, written_at: Date.now() },
  };
  coming++;
  await self.registration.showNotification(title, options).finally(() => coming--);
}

/** Writes the texts of notices anew, as "今天" is right for one day only. */
async function renewTexts(): Promise<void> {
  // Chromium forgets a notice that comes while it is asked for the others.
  if (coming > 0) return;
  const today = new Date().toDateString();
  for (const { title, tag, data } of await self.registration.getNotifications()) {
    if (!data?.told || new Date(data.written_at).toDateString() === today) continue;
    await show(title, { tag, silent: true, data });
  }
}

/** The text as it is right now: a push may come long after it left. */
function textNow({ body, told }: PushedText): string {
  if (!told) return body;
  const offset = -new Date(told.begin?.time ?? Date.now()).getTimezoneOffset() * microsPerMinute;
  return reminderLines(told, Date.now(), ZoneRules.fixed('', offset)).join('\n');
}

function readReminder(data: PushMessageData | null): PushedReminder | null {
  try {
    const json: unknown = data?.json();
    return isJsonObject(json) ? (json as unknown as PushedReminder) : null;
  } catch {
    return null;
  }
}

async function openPressed(store: BrowserStore, pressed: unknown): Promise<void> {
  // A page that is just being loaded hears of nothing yet, and asks later.
  if (pressed) await store.write('notes', { [pressedKey]: pressed });
  const pages = await self.clients.matchAll({ type: 'window', includeUncontrolled: true });
  const page = pages.find(({ url }) => new URL(url).pathname === '/');
  if (!page) {
    await self.clients.openWindow('/');
    return;
  }
  page.postMessage(pressedKey);
  await page.focus();
}

async function handOver(store: BrowserStore, page: Client | ServiceWorker | MessagePort): Promise<void> {
  const pressed = await store.read('notes', pressedKey);
  if (!pressed) return;
  await store.write('notes', { [pressedKey]: undefined });
  page.postMessage(pressed);
}
