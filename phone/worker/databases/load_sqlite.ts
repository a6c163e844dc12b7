import init, { type Sqlite3Static } from '@sqlite.org/sqlite-wasm';

/** What SQLite is told before it starts: there is one way to the files, and no look for others. */
Object.assign(globalThis, {
  sqlite3ApiConfig: { disable: { vfs: { kvvfs: true, opfs: true, 'opfs-vfs': true, 'opfs-wl': true } } },
});

/** The types leave out that `init` takes options. */
const start: (options?: object) => Promise<Sqlite3Static> = init;

/** Loads SQLite. As a rule the page compiles it while this worker is being loaded, and says so by the worker's name. */
export async function loadSqlite(): Promise<Sqlite3Static> {
  const program = name.startsWith('SQLite follows') ? await followingProgram() : null;
  if (!program) return start();
  return new Promise((resolve, reject) => {
    const instantiateWasm = (imports: WebAssembly.Imports, use: (made: WebAssembly.Instance) => void) => {
      WebAssembly.instantiate(program, imports).then(use).catch(reject);
      return {};
    };
    start({ instantiateWasm }).then(resolve, reject);
  });
}

/** SQLite as the page has compiled it. Null when the page could not do that. */
function followingProgram(): Promise<WebAssembly.Module | null> {
  return new Promise(resolve => {
    addEventListener('message', ({ data }) => {
      if (data === null || data instanceof WebAssembly.Module) resolve(data);
    });
  });
}
