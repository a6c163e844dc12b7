import { BrowserStore } from '../worker/browser_store.ts';
import { keepHanded } from '../worker/device/handed_files.ts';

declare const self: ServiceWorkerGlobalScope;

/** The path for shared files, also named in `assets/public/app.webmanifest`. */
const path = '/phone/shared';

/** Takes files from the share sheet of other apps, where the phone offers this one. They never reach the service. */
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
