import type { Device } from '../../src/platform/device.ts';
import type { DatabaseSchema } from '../../src/platform/sqlite.ts';

type Stores = Pick<Device, 'preferences' | 'files' | 'databases'>;

const schema: DatabaseSchema = {
  version: 1,
  upgrade: async runner => {
    await runner.execute('CREATE TABLE counts (half INTEGER, count INTEGER)');
  },
};

/** Counts up in every kind of store until it is killed, and confirms what was stored. */
export async function countUp(
  stores: Stores,
  first: number,
  confirm: (count: number) => void,
): Promise<never> {
  const { preferences, files, databases } = stores;
  const database = await databases.open('counts.db', schema);
  for (let count = first; ; count++) {
    const sql = 'INSERT INTO counts VALUES (?, ?)';
    await database.transaction(async runner => {
      await runner.execute(sql, [1, count]);
      await runner.execute(sql, [2, count]);
    });
    await preferences.write({ count, padding: 'x'.repeat(10_000) });
    await files.write('support', 'count', new TextEncoder().encode(String(count)));
    confirm(count);
  }
}

/** How far each store has come. In the database, no count may be there by half, nor be missing. */
export async function readCounts({ preferences, files, databases }: Stores): Promise<readonly number[]> {
  const database = await databases.open('counts.db', schema);
  const [rows] = await database.query('SELECT MAX(count) AS last, COUNT(*) AS number FROM counts');
  await database.close();
  const last = Number(rows?.last ?? 0);
  const file = new TextDecoder().decode((await files.read('support', 'count')) ?? new Uint8Array());
  return [rows?.number === 2 * last ? last : -1, preferences.getNumber('count') ?? 0, Number(file)];
}
