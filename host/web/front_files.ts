import { createHash } from 'node:crypto';
import { readdir, readFile } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import { contentTypeOf } from '../../src/platform/content_types.ts';

export const pageType = contentTypeOf('index.html');

export interface FrontFile {
  readonly type: string;
  read(): Promise<Uint8Array>;
}

/** The built front end. */
export interface FrontEnd {
  /** The files by path. They are listed once, so no path can reach any other. */
  readonly files: ReadonlyMap<string, FrontFile>;
  /** What each script must hash to. A page whose app has ended then loads none from a stranger at its address. */
  readonly importMap: string;
}

export async function readFrontEnd(folder: string): Promise<FrontEnd> {
  const files = await listFiles(folder);
  const scripts = [...files].filter(([path]) => path.endsWith('.js'));
  const integrity = await Promise.all(
    scripts.map(async ([path, file]) => [path, hashForBrowser(await file.read())] as const),
  );
  return { files, importMap: JSON.stringify({ integrity: Object.fromEntries(integrity) }) };
}

export function hashForBrowser(content: string | Uint8Array): string {
  return `sha256-${createHash('sha256').update(content).digest('base64')}`;
}

async function listFiles(folder: string): Promise<ReadonlyMap<string, FrontFile>> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const files = new Map<string, FrontFile>();
  for (const entry of entries) {
    if (!entry.isFile()) continue;
    const file = join(entry.parentPath, entry.name);
    const path = encodeURI(`/${relative(folder, file).replaceAll(sep, '/')}`);
    files.set(path, {
      type: contentTypeOf(file),
      read: () => readFile(file),
    });
  }
  return files;
}
