/** Comes with this script from the service. */
interface AppVersion {
  readonly name: string;
  /** What each file must hash to, by its path. */
  readonly files: Readonly<Record<string, string>>;
}

declare const self: ServiceWorkerGlobalScope & { readonly version: AppVersion };

const { name, files } = self.version;

/**
 * Keeps the app on the phone, where it starts without a network. A new version counts for the pages that are opened once
 * all its files are here. Those that are open go on with their own.
 */
export function keepApp(): void {
  self.addEventListener('install', event => event.waitUntil(fetchVersion().then(() => self.skipWaiting())));
  self.addEventListener('activate', event => event.waitUntil(self.clients.claim()));
  self.addEventListener('fetch', event => {
    const { request } = event;
    const { origin, pathname, search } = new URL(request.url);
    const path = pathname === '/' ? '/index.html' : pathname;
    // All else at this address is the service's own.
    if (origin !== self.location.origin || !(path in files || isNamedByContent(path))) return;
    const isPage = request.mode === 'navigate';
    // What a page asks for at its start, it asks for with the name of its version.
    const version = isPage ? name : search.slice(1) || name;
    event.respondWith(findFile(path, version).then(file => file ?? fetch(request)));
    if (isPage) event.waitUntil(removeOthers());
  });
}

async function fetchVersion(): Promise<void> {
  const cache = await caches.open(cacheOf(name));
  await Promise.all(
    Object.entries(files).map(async ([path, integrity]) => {
      // Most are the same as in the version before, or came when this was last tried.
      const known = isNamedByContent(path) ? await caches.match(path) : undefined;
      await cache.put(path, known ?? (await fetch(path, { integrity })));
    }),
  );
}

async function findFile(path: string, version: string): Promise<Response | undefined> {
  return (await caches.match(path, { cacheName: cacheOf(version) })) ?? caches.match(path);
}

/** Other versions, as soon as no page is open that may need them. */
async function removeOthers(): Promise<void> {
  const open = await self.clients.matchAll({ type: 'window', includeUncontrolled: true });
  if (open.length > 0) return;
  const others = (await caches.keys()).filter(key => key.startsWith(cacheOf('')) && key !== cacheOf(name));
  // One of them may be a newer one that is just being fetched.
  if (!self.registration.installing) await Promise.all(others.map(key => caches.delete(key)));
}

function cacheOf(version: string): string {
  return `app ${version}`;
}

function isNamedByContent(path: string): boolean {
  return /^\/(phone\/)?assets\//.test(path);
}
