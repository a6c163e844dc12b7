import type { JsonObject } from '../../src/base/text/json_object.ts';
import { BrowserStore, resultOf } from '../worker/browser_store.ts';
import { BrowserHttp } from '../worker/device/browser_http.ts';
import { BrowserSecrets } from '../worker/device/browser_secrets.ts';
import { sessionHeaders } from './session_headers.ts';

/** Comes as soon as there is a network. Few browsers have it. */
interface SyncEvent extends ExtendableEvent {
  readonly tag: string;
}

declare const self: ServiceWorkerGlobalScope & {
  readonly registration: { readonly sync?: { register(tag: string): Promise<void> } };
};

interface UnsentRequest {
  readonly path: string;
  readonly body: JsonObject;
}

/** The place among the notes for what a page has begun to tell the service of reminders. */
const key = 'unsent_reminders';
/** Milliseconds in which an open page may send this by itself. */
const headStart = 10_000;

/**
 * Sends what a page could not, so that reminders set without a network ring, though the app was closed before there was
 * one again.
 */
export function sendUnsentReminders(): void {
  const store = new BrowserStore('device');
  self.addEventListener('message', event => {
    const { unsentReminders } = Object(event.data);
    if (Array.isArray(unsentReminders)) event.waitUntil(keep(store, unsentReminders));
  });
  self.addEventListener('sync' as 'push', event => {
    if ((event as unknown as SyncEvent).tag === key) event.waitUntil(sendAll(store));
  });
}

async function keep(store: BrowserStore, requests: readonly UnsentRequest[]): Promise<void> {
  await store.write('notes', { [key]: requests.length > 0 ? requests : undefined });
  if (requests.length > 0) await self.registration.sync?.register(key);
}

/**
 * Sends all that was kept. When this fails, the browser tries it again later. Whatever the service answers, the next
 * page looks after it.
 */
async function sendAll(store: BrowserStore): Promise<void> {
  const pages = await self.clients.matchAll({ type: 'window', includeUncontrolled: true });
  if (pages.length > 0) await new Promise(resolve => setTimeout(resolve, headStart));
  const unsent = await store.read('notes', key);
  const headers = await sessionHeaders(new BrowserSecrets(store));
  if (!Array.isArray(unsent) || !headers) return;
  const http = new BrowserHttp();
  for (const { path, body } of unsent as readonly UnsentRequest[]) {
    const url = `${location.origin}/1.0/${path}`;
    await http.send({ method: 'POST', url, headers, body: JSON.stringify(body) });
  }
  await store.change('notes', async notes => {
    // A page may have begun with other requests since.
    if (JSON.stringify(await resultOf(notes.get(key))) === JSON.stringify(unsent)) notes.delete(key);
  });
}
