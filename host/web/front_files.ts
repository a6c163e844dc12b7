import { readdir, readFile } from 'node:fs/promises';
import { extname, join, relative, sep } from 'node:path';

const types: Readonly<Record<string, string>> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.mp3': 'audio/mpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.webmanifest': 'application/manifest+json',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

export interface FrontFile {
  readonly type: string;
  /** A new content gets a new name. */
  readonly isLasting: boolean;
  read(): Promise<Uint8Array>;
}

/** The built front end by path. Its files are listed once, so no path can reach any other. */
export async function listFrontFiles(folder: string): Promise<ReadonlyMap<string, FrontFile>> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const files = new Map<string, FrontFile>();
  for (const entry of entries) {
    if (!entry.isFile()) continue;
    const file = join(entry.parentPath, entry.name);
    const path = encodeURI(`/${relative(folder, file).replaceAll(sep, '/')}`);
    files.set(path, {
      type: types[extname(file)] ?? 'application/octet-stream',
      isLasting: path.startsWith('/assets/'),
      read: () => readFile(file),
    });
  }
  return files;
}
