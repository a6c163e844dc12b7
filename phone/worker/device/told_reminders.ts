import { type BrowserStore, resultOf } from '../browser_store.ts';

/** Who tells a reminder: an open page, or a push. Both know of the same ones. */
type Teller = 'page' | 'push';

interface Telling {
  readonly by: Teller;
  readonly at: number;
}

type Tellings = ReadonlyMap<string, Telling>;

const key = 'told';
const keptFor = 100 * 24 * 60 * 60 * 1000;

/**
 * Notes who tells these reminders, and gives who has told them before: whoever comes first is heard. A push counts also
 * where the page was first, as it stays in sight when the page is gone.
 */
export async function noteTold(
  store: BrowserStore,
  names: readonly string[],
  by: Teller,
): Promise<ReadonlyMap<string, Teller>> {
  if (names.length === 0) return new Map();
  const at = Date.now();
  return store.change(
    'notes',
    async notes => {
      const before = readTellings(await resultOf(notes.get(key)));
      const after = new Map([...before].filter(([, telling]) => at - telling.at < keptFor));
      for (const name of names) if (by === 'push' || !after.has(name)) after.set(name, { by, at });
      notes.put(after, key);
      return tellersOf(before);
    },
    'relaxed',
  );
}

export async function readTellers(store: BrowserStore): Promise<ReadonlyMap<string, Teller>> {
  return tellersOf(readTellings(await store.read('notes', key)));
}

function tellersOf(tellings: Tellings): ReadonlyMap<string, Teller> {
  return new Map([...tellings].map(([name, { by }]) => [name, by]));
}

function readTellings(stored: unknown): Tellings {
  return stored instanceof Map ? stored : new Map();
}
