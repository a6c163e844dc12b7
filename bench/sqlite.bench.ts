/*
 * Compares the database used directly in the host with the same database used by a window over its
 * connection. Each place gets the same table of 10,000 rows, then one small query, a full read and
 * a full write are timed.
 */
import { startTestHost } from '../host/testing/test_host.ts';
import type { DatabaseSchema } from '../src/platform/sqlite.ts';
import type { Bench } from './harness.ts';

const schema: DatabaseSchema = {
  version: 1,
  async upgrade(runner) {
    await runner.execute('CREATE TABLE rows (id INTEGER PRIMARY KEY, title TEXT, start INTEGER, note TEXT)');
  },
};
const insert = 'INSERT INTO rows (title, start, note) VALUES (?, ?, ?)';
/**
 * The id is left out, so SQLite numbers the rows of the empty table from 1 to 10,000, and the
 * query for 5000 finds one.
 */
const statements = Array.from({ length: 10_000 }, (_, row) => ({
  sql: insert,
  values: [`event ${row}`, row * 60_000, 'a note of usual length, as people write them'],
}));

export const bench: Bench = async measure => {
  await using host = await startTestHost();
  const window = await host.openWindow();
  for (const [place, { databases }] of [
    ['within the host', host.device],
    ['over a connection', window],
  ] as const) {
    const database = await databases.open('bench.db', schema);
    await database.batch(statements);
    await measure(`one statement ${place}`, () => database.query('SELECT * FROM rows WHERE id = ?', [5000]));
    await measure(`10,000 rows of four columns read ${place}`, () =>
      database.query('SELECT * FROM rows LIMIT 10000'),
    );
    // Writing comes last, since each round adds another 10,000 rows to the table.
    await measure(`10,000 rows of four columns written ${place}`, () => database.batch(statements));
    await database.close();
    // Removed so that the next place starts with an empty table.
    await databases.remove('bench.db');
  }
};
