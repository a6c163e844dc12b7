import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';
import { killWhileWriting } from './kill_while_writing.ts';
import { createTestDevice } from './test_device.ts';

test('a killed process loses nothing that it had confirmed', async () => {
  await using device = await createTestDevice();
  const writer = fileURLToPath(new URL('./crash_writer.ts', import.meta.url));
  const confirmed = await killWhileWriting(writer, device.dataFolder);
  const last = Number(confirmed.at(-1));

  const { preferences, files, databases } = await device.reopen();
  const database = await databases.open('counts.db', { version: 1, upgrade: async () => {} });
  const [rows] = await database.query('SELECT MAX(count) AS last, COUNT(*) AS number FROM counts');
  expect(rows?.last).toBeGreaterThanOrEqual(last);
  expect(rows?.number).toBe(2 * Number(rows?.last));
  expect(preferences.getNumber('count')).toBeGreaterThanOrEqual(last);
  expect(Number(Buffer.from((await files.read('support', 'count')) ?? []))).toBeGreaterThanOrEqual(last);
});
