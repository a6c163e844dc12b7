import { SqlError } from '../../src/platform/sqlite.ts';

const stores = ['preferences', 'secrets', 'files', 'notes'] as const;
type StoreName = (typeof stores)[number];

/** What the browser keeps by key. Unlike the databases, all tabs and the service worker can read it at any time. */
export class BrowserStore {
  private database: Promise<IDBDatabase> | null = null;

  constructor(private readonly name: string) {
    // Whoever reads or writes hears of a failure.
    this.open().catch(() => {});
  }

  async read(store: StoreName, key: string): Promise<unknown> {
    return resultOf((await this.reading(store)).get(key));
  }

  async readAll(store: StoreName): Promise<readonly (readonly [key: string, value: unknown])[]> {
    const from = await this.reading(store);
    const [keys, values] = await Promise.all([resultOf(from.getAllKeys()), resultOf(from.getAll())]);
    return keys.map((key, index) => [String(key), values[index]]);
  }

  async keysFrom(store: StoreName, prefix: string): Promise<readonly string[]> {
    const keys = await resultOf((await this.reading(store)).getAllKeys(rangeOf(prefix)));
    return keys.map(String);
  }

  /** Undefined removes a key. All of them are stored, or none. */
  write(store: StoreName, values: Readonly<Record<string, unknown>>): Promise<void> {
    return this.change(store, async to => {
      for (const [key, value] of Object.entries(values)) {
        if (value === undefined) to.delete(key);
        else to.put(value, key);
      }
    });
  }

  /**
   * Changes a store in one transaction. `work` awaits nothing but the store itself: anything else would end the
   * transaction.
   */
  async change<T>(
    name: StoreName,
    work: (store: IDBObjectStore) => Promise<T>,
    durability: IDBTransactionDurability = 'strict',
  ): Promise<T> {
    const transaction = (await this.open()).transaction(name, 'readwrite', { durability });
    const stored = new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error ?? new Error('The change was taken back'));
    });
    try {
      const [result] = await Promise.all([work(transaction.objectStore(name)), stored]);
      return result;
    } catch (error) {
      throw saveErrorOf(error);
    }
  }

  private open(): Promise<IDBDatabase> {
    this.database ??= this.connect().catch(error => {
      this.database = null;
      throw error;
    });
    return this.database;
  }

  private async connect(): Promise<IDBDatabase> {
    const opening = indexedDB.open(this.name, 1);
    opening.onupgradeneeded = () => {
      for (const store of stores) opening.result.createObjectStore(store);
    };
    const database = await resultOf(opening);
    const forget = () => {
      this.database = null;
    };
    // iPhones close the database while the app is in the background.
    database.onclose = forget;
    // Another tab removes the database, and would wait for this one.
    database.onversionchange = () => {
      database.close();
      forget();
    };
    return database;
  }

  private async reading(store: StoreName): Promise<IDBObjectStore> {
    return (await this.open()).transaction(store).objectStore(store);
  }
}

/** All keys that begin with the prefix. */
export function rangeOf(prefix: string): IDBKeyRange {
  return IDBKeyRange.bound(prefix, `${prefix}\uffff`);
}

export function resultOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

/** Says by its kind that there is no room left. */
function saveErrorOf(error: unknown): unknown {
  const isFull = error instanceof DOMException && error.name === 'QuotaExceededError';
  return isFull ? new SqlError('full', error.message) : error;
}
