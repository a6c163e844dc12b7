/*
 * Kills a writing process three times on the same data folder and opens the trackers after each
 * kill. An item that is found must have exactly three records.
 */
import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';
import { killWhileWriting } from '../../../host/testing/kill_while_writing.ts';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { openTrackers } from './fixtures/test_trackers.ts';

const writer = fileURLToPath(new URL('../../../tests/harness/record_writer.ts', import.meta.url));

test('whenever the app is killed, an item is there with all its records, or gone with them', async () => {
  let device = await createTestDevice();
  // Lives through all kills, so an item from the first round is still looked for after the third.
  const kept = new Set<string>();
  for (let kill = 0; kill < 3; kill++) {
    for (const line of await killWhileWriting(writer, device.dataFolder)) {
      // The name begins after two characters, the first of which tells a finished item (`3`) from
      // a deletion.
      const name = line.slice(2);
      if (line.startsWith('3')) kept.add(name);
      // A deletion is told before it is done.
      else kept.delete(name);
    }
    device = await device.reopen();
    const { trackers } = await openTrackers(device);
    for (const { name } of trackers.categories) {
      expect([trackers.hasCategory(name), trackers.recordsOfName(name).length]).toEqual([true, 3]);
    }
    // Checked in one direction only: an item may be there without being in `kept`, if the kill
    // came between its writing and its line, or between the line of a deletion and the deletion.
    expect([...kept].filter(name => !trackers.hasCategory(name))).toEqual([]);
  }
  await device.dispose();
});
