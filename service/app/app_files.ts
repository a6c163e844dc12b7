import { createHash } from 'node:crypto';
import { readdir, readFile } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';

/** A build of the app, as its service worker reads it, which keeps all these files on the phone. */
interface AppVersion {
  /** Differs from build to build. */
  readonly name: string;
  /** What each file must hash to, by its path. */
  readonly files: Readonly<Record<string, string>>;
  /** Pictures and tones, of which a phone only keeps those that its user has chosen. */
  readonly chosen: readonly string[];
}

interface AppFiles {
  readonly version: string;
  readonly files: ReadonlyMap<string, Buffer>;
  /** Hash of the only script that stands in the page itself. */
  readonly firstScriptHash: string;
}

const page = '/index.html';
const firstScript = '/first_moment.js';
const serviceWorker = '/phone/service_worker.js';

/** Reads the built app for a phone's browser. It stays in memory: the next build takes nothing of it away. */
export async function readAppFiles(build: string): Promise<AppFiles> {
  const files = new Map([
    ...(await readFolder(join(build, 'front'), '/')),
    ...(await readFolder(join(build, 'phone'), '/phone/')),
  ]);
  const worker = files.get(serviceWorker);
  const first = files.get(firstScript)?.toString() ?? '';
  const html = files.get(page)?.toString();
  if (!worker || !html) throw new Error('The app is not built');
  files.delete(serviceWorker);
  const contents = [...files].map(([path, content]) => path + hashOf(content));
  const name = createHash('sha256').update(contents.join()).digest('hex').slice(0, 12);
  const sqlite = [...files.keys()].find(path => path.endsWith('.wasm')) ?? '';
  // `data-device` tells the page that there is no host, `data-version` tells its first script which version it belongs
  // to, and `theme-color` is for the bar above the page. The first script comes within the page, since it sees to
  // whatever gets lost on its way.
  const marked = html
    .replace('<html', `<html data-device="browser" data-version="${name}" data-sqlite="${sqlite}"`)
    .replace('<head>', '<head><meta name="theme-color" content="#f7f8fa">')
    .replace(`<script src="${firstScript}">`, () => `<script>${first}`);
  files.delete(firstScript);
  files.set(page, Buffer.from(marked));
  const paths = [...files.keys()];
  const kept = [...files].filter(([path]) => !isOfGallery(path) && !isChosen(path));
  const version: AppVersion = {
    name,
    files: Object.fromEntries(kept.map(([path, content]) => [path, `sha256-${hashOf(content)}`])),
    chosen: paths.filter(isChosen),
  };
  // Browsers notice a new version by the changed text of this script.
  const script = `self.version = ${JSON.stringify(version)};\n${worker}`;
  files.set('/service_worker.js', Buffer.from(script)).set('/', Buffer.from(marked));
  return { version: name, files, firstScriptHash: `sha256-${hashOf(Buffer.from(first))}` };
}

function isChosen(path: string): boolean {
  return /\.(webp|wav|ogg)$/.test(path);
}

/** The gallery has nearly a hundred files, which nobody looks at without a network. */
function isOfGallery(path: string): boolean {
  return path.includes('.screen-');
}

async function readFolder(folder: string, path: string): Promise<readonly (readonly [string, Buffer])[]> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const names = entries
    .filter(entry => entry.isFile())
    .map(entry => relative(folder, join(entry.parentPath, entry.name)))
    .sort();
  return Promise.all(
    names.map(async name => {
      const address = encodeURI(path + name.replaceAll(sep, '/'));
      return [address, await readFile(join(folder, name))] as const;
    }),
  );
}

function hashOf(content: Buffer): string {
  return createHash('sha256').update(content).digest('base64');
}
