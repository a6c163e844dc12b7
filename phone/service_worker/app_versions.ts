/** The version of the app to which this script belongs. The service sends both together. */
interface AppVersion {
  readonly name: string;
  /** What each file must hash to, by its path. */
  readonly files: Readonly<Record<string, string>>;
  /** Pictures and tones: those that the user has chosen are kept, too. */
  readonly chosen: readonly string[];
}

declare const self: ServiceWorkerGlobalScope & { readonly version: AppVersion };

const { name, files, chosen } = self.version;
/** The cache of what the user has chosen, whatever the version. */
const chosenCache = 'chosen';
/** Seconds before a file that was lost on its way is fetched again. */
const pauses = [1, 2, 4, 8, 16];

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
    const answer = chosen.includes(path)
      ? findChosen(path)
      : findFile(path, version).then(file => file ?? fetch(request));
    event.respondWith(answer);
    if (isPage) event.waitUntil(removeOthers());
  });
}

async function fetchVersion(): Promise<void> {
  const cache = await caches.open(cacheOf(name));
  await Promise.all(
    Object.entries(files).map(async ([path, integrity]) => {
      // Most are the same as in the version before, or came when this was last tried.
      const known = isNamedByContent(path) ? await caches.match(path) : undefined;
      await cache.put(path, known ?? (await fetchSurely(path, integrity)));
    }),
  );
}

async function fetchSurely(path: string, integrity: string): Promise<Response> {
  // At this address the browser finds what the page has fetched already.
  const address = isNamedByContent(path) ? path : `${path}?${name}`;
  for (const pause of pauses) {
    try {
      // What the page itself asks for meanwhile comes first.
      return await fetch(address, { integrity, priority: 'low' });
    } catch {
      await new Promise(resolve => setTimeout(resolve, pause * 1_000));
    }
  }
  return fetch(address, { integrity });
}

async function findChosen(path: string): Promise<Response> {
  const cache = await caches.open(chosenCache);
  const kept = await cache.match(path);
  if (kept) return kept;
  // Earlier versions have kept all pictures and tones.
  const file = (await caches.match(path)) ?? (await fetch(path));
  // It is shown also where there is no room for it.
  if (file.ok) await cache.put(path, file.clone()).catch(error => console.info(String(error)));
  return file;
}

async function findFile(path: string, version: string): Promise<Response | undefined> {
  return (await caches.match(path, { cacheName: cacheOf(version) })) ?? caches.match(path);
}

/** Removes other versions, as soon as no page is open that may need them. */
async function removeOthers(): Promise<void> {
  const open = await self.clients.matchAll({ type: 'window', includeUncontrolled: true });
  // Another version may be a newer one that is just being fetched.
  if (open.length > 0 || self.registration.installing) return;
  const others = (await caches.keys()).filter(key => key.startsWith(cacheOf('')) && key !== cacheOf(name));
  await Promise.all(others.map(key => caches.delete(key)));
  const cache = await caches.open(chosenCache);
  const gone = (await cache.keys()).filter(({ url }) => !chosen.includes(new URL(url).pathname));
  await Promise.all(gone.map(request => cache.delete(request)));
}

function cacheOf(version: string): string {
  return `app ${version}`;
}

function isNamedByContent(path: string): boolean {
  return /^\/(phone\/)?assets\//.test(path);
}
