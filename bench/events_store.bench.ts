/*
 * Times an event store without a page: opening it with 10,000 events, changing one event, and
 * replacing 5,000.
 */
import { manyEvents } from '../src/events/store/fixtures/many_events.ts';
import { openEventStore } from '../tests/harness/open_stores.ts';
import { openAppWindow } from './app_window.ts';
import { type Bench, longestPause } from './harness.ts';

export const bench: Bench = async measure => {
  await using window = await openAppWindow();
  const openStore = () => openEventStore(window.device);

  const events = await openStore();
  const stored = manyEvents(10_000);
  await events.addEventList(stored, { sync: false });
  await measure('10,000 events read, without a page', openStore);
  await measure('one event changed, until it is stored', () =>
    events.saveEvent('event-5000', event => event.copyWith({ star: true }), { sync: false }),
  );

  // The last 5,000 of a longer series, which leaves out its first 10,000.
  const imported = manyEvents(15_000).slice(10_000);
  const pauses: number[] = [];
  await measure('5,000 events deleted and imported again', async () => {
    await events.deleteEvents(imported.map(({ id }) => id));
    // Only the import is watched for pauses, while the printed time includes the deletion. The
    // unmeasured first call of measure adds a pause too, so 16 are compared.
    pauses.push(await longestPause(() => events.addEventList(imported, { sync: false })));
  });
  console.log(
    `${Math.max(...pauses)
      .toFixed(1)
      .padStart(9)} ms             the longest that a frame waited for it`,
  );
};
