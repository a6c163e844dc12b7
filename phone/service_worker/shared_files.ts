import { BrowserStore } from '../worker/browser_store.ts';
import { keepHanded } from '../worker/device/handed_files.ts';

declare const self: ServiceWorkerGlobalScope;

/** Named in `assets/public/app.webmanifest`. */
const path = '/phone/shared';

/** The phone offers the app in the share sheet of others. What they hand over never reaches the service. */
export function takeSharedFiles(): void {
  const store = new BrowserStore('device');
  self.addEventListener('fetch', event => {
    const { request } = event;
    if (request.method !== 'POST' || new URL(request.url).pathname !== path) return;
    event.respondWith(keepFiles(store, request).then(() => Response.redirect('/', 303)));
  });
}

async function keepFiles(store: BrowserStore, request: Request): Promise<void> {
  const shared = (await request.formData()).getAll('file').filter(part => part instanceof File);
  const files = shared.map(async file => ({
    path: file.name,
    bytes: new Uint8Array(await file.arrayBuffer()),
  }));
  await keepHanded(store, await Promise.all(files));
}
