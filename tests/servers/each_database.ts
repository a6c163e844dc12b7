import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe } from 'vitest';
import { PostgresServer } from './postgres_server.ts';

/**
 * Runs the same tests on SQLite and, where it is installed, on PostgreSQL. `makeDatabase` gives the place of a new one.
 */
export function onEachDatabase(tests: (makeDatabase: () => Promise<string>) => void): void {
  describe('on SQLite', () => {
    let folder: string;
    let count = 0;
    beforeAll(async () => {
      folder = await mkdtemp(join(tmpdir(), 'databases-'));
    });
    afterAll(() => rm(folder, { recursive: true }));
    tests(async () => join(folder, `${++count}.db`));
  });

  const isMissing = !PostgresServer.isInstalled;
  if (isMissing) console.warn('Left out: PostgreSQL is not installed');
  describe.skipIf(isMissing)('on PostgreSQL', () => {
    let postgres: PostgresServer;
    beforeAll(async () => {
      postgres = await PostgresServer.start();
    });
    afterAll(() => postgres[Symbol.asyncDispose]());
    tests(() => postgres.makeDatabase());
  });
}
