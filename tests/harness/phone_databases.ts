import { readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { SqliteDatabases } from '../../device/databases/sqlite_databases.ts';
import { OpfsPool } from '../../phone/worker/databases/opfs_pool.ts';
import { PoolDatabases } from '../../phone/worker/databases/pool_databases.ts';
import { provideBrowserFiles } from './browser_files.ts';

type Load = typeof import('@sqlite.org/sqlite-wasm').default;

/**
 * Prepares the databases of a phone: its SQLite and all that is built on it, on files in memory. They outlast their
 * app.
 */
export async function preparePhoneDatabases(): Promise<(folder: string) => SqliteDatabases> {
  provideBrowserFiles();
  const program = createRequire(import.meta.url).resolve('@sqlite.org/sqlite-wasm/sqlite3.wasm');
  const compiled = await WebAssembly.compile(await readFile(program));
  // By its name, Node.js would get a build of SQLite that knows no such files.
  const script = pathToFileURL(join(dirname(program), 'index.mjs')).href;
  const load: (options: object) => ReturnType<Load> = (await import(script)).default;
  const disable = { vfs: { kvvfs: true, opfs: true, 'opfs-vfs': true, 'opfs-wl': true } };

  const notes = new Map<string, unknown>();

  return folder => {
    // SQLite forgets these settings each time.
    Object.assign(globalThis, { sqlite3ApiConfig: { disable } });
    const instantiateWasm = (imports: WebAssembly.Imports, use: (made: WebAssembly.Instance) => void) => {
      void WebAssembly.instantiate(compiled, imports).then(use);
      return {};
    };
    const pool = new OpfsPool(folder, load({ instantiateWasm }));
    const opened = pool.open();
    const withFiles = async <T>(work: () => T | Promise<T>) => {
      await opened;
      return work();
    };
    return new PoolDatabases(pool, withFiles, {
      read: async (_, key) => notes.get(folder + key),
      write: async (_, values) => {
        for (const [key, value] of Object.entries(values)) notes.set(folder + key, value);
      },
    });
  };
}
