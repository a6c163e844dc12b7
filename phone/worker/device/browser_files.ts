/*
 * Keeps files as byte arrays in the `files` store, where a folder is nothing but the common
 * beginning of some keys. `keyOf` builds each key from folder and path. What has to read before it
 * writes, or touches several keys, does so within one `change` of the store.
 */
import { namesOfPath } from '../../../device/files/path_names.ts';
import type { AppFiles, FileFolder } from '../../../src/platform/files.ts';
import { joinBytes } from '../../../src/platform/join_bytes.ts';
import { type BrowserStore, rangeOf, resultOf } from '../browser_store.ts';

/** The app's files, each under its path. */
export class BrowserFiles implements AppFiles {
  constructor(private readonly store: BrowserStore) {}

  async read(folder: FileFolder, path: string): Promise<Uint8Array | null> {
    return bytesOf(await this.store.read('files', keyOf(folder, path)));
  }

  async write(folder: FileFolder, path: string, bytes: Uint8Array): Promise<void> {
    // `bytes` may be a part of a message, which would be stored with all of it.
    await this.store.write('files', { [keyOf(folder, path)]: bytes.slice() });
  }

  async append(folder: FileFolder, path: string, bytes: Uint8Array): Promise<void> {
    const key = keyOf(folder, path);
    await this.store.change('files', async store => {
      const before = bytesOf(await resultOf(store.get(key)));
      // A file that does not exist yet begins with these bytes.
      store.put(joinBytes(before ? [before, bytes] : [bytes]), key);
    });
  }

  /** Renames a file, or a folder with all that is in it. */
  async rename(folder: FileFolder, from: string, to: string): Promise<void> {
    const [oldKey, newKey] = [keyOf(folder, from), keyOf(folder, to)];
    await this.store.change('files', async store => {
      // The slash keeps `a/bc` out when `a/b` is renamed. Renamed to `a/d`, the key `a/b/x`
      // becomes `a/d` + `/x`, and `a/b` itself, with nothing left after the cut, becomes `a/d`.
      const keys = [...(await resultOf(store.getAllKeys(rangeOf(`${oldKey}/`)))), oldKey].map(String);
      for (const key of keys) {
        const content = bytesOf(await resultOf(store.get(key)));
        if (!content) continue;
        store.put(content, newKey + key.slice(oldKey.length));
        store.delete(key);
      }
    });
  }

  async remove(folder: FileFolder, path: string): Promise<void> {
    const key = keyOf(folder, path);
    await this.store.change('files', async store => {
      // The path may be a file or a folder, so both its own key and those below it go.
      store.delete(key);
      store.delete(rangeOf(`${key}/`));
    });
  }

  async list(folder: FileFolder, path?: string): Promise<readonly string[]> {
    const start = `${keyOf(folder, path)}/`;
    const keys = await this.store.keysFrom('files', start);
    // Of keys below the folder only the next name counts: `b/x` and `b/y` give `b` once.
    return [...new Set(keys.map(key => key.slice(start.length).split('/')[0] ?? ''))].sort();
  }
}

function keyOf(folder: FileFolder, path?: string): string {
  return namesOfPath(folder, path).join('/');
}

function bytesOf(stored: unknown): Uint8Array | null {
  return stored instanceof Uint8Array ? stored : null;
}
