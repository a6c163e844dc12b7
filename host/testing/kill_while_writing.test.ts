/*
 * Kills a process amid its writes, then reads its stores through a reopened device.
 */
import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';
import { readCounts } from './count_up.ts';
import { killWhileWriting } from './kill_while_writing.ts';
import { createTestDevice } from './test_device.ts';

test('a killed process loses nothing that it had confirmed', async () => {
  await using device = await createTestDevice();
  const writer = fileURLToPath(new URL('./crash_writer.ts', import.meta.url));
  const confirmed = await killWhileWriting(writer, device.dataFolder);
  const last = Number(confirmed.at(-1));
  const counts = await readCounts(await device.reopen());
  // A store may be ahead, as the kill can fall before the confirmation: after 7, [8, 8, 7] passes.
  // Half a count gives -1.
  expect(counts.filter(count => count < last)).toEqual([]);
});
