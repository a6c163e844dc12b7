/*
 * Runs against a real server, where one is installed: losing the connection in mid-transaction
 * fails that transaction, and the same pool serves the next.
 */
import { expect, test } from 'vitest';
import { PostgresServer } from '../../tests/servers/postgres_server.ts';
import { PostgresDatabase } from './postgres_database.ts';

test.skipIf(!PostgresServer.isInstalled)('a restart of PostgreSQL costs what is under way', async () => {
  await using postgres = await PostgresServer.start();
  const database = new PostgresDatabase(await postgres.makeDatabase());
  const work = database.transaction(async sql => {
    await sql.run('SELECT 1');
    await postgres.restart();
    await sql.run('SELECT 1');
  }, 1);
  await expect(work).rejects.toThrow();
  // The same user number as before, so this also needs the turn that the failed work held.
  expect(await database.transaction(sql => sql.run('SELECT 1 AS one'), 1)).toEqual([{ one: 1 }]);
  await database.close();
});
