import { JoinedEffects } from '../src/app_state/effects.ts';
import { noUsageEvents } from '../src/app_state/usage_events.ts';
import { allScopes } from '../src/cloud/queue/fixtures/wishing_app.ts';
import { SyncQueueManager } from '../src/cloud/queue/sync_queue_manager.ts';
import { CalendarCategory } from '../src/events/calendars/calendar_category.ts';
import { EventDatabase } from '../src/events/store/event_database.ts';
import { EventManager } from '../src/events/store/event_manager.ts';
import { manyEvents } from '../src/events/store/fixtures/many_events.ts';
import { syncedEvents } from '../src/events/store/synced_events.ts';
import type { Device } from '../src/platform/device.ts';
import { DayChanges } from '../src/storage/day_changes.ts';
import { openAppWindow } from './app_window.ts';
import { type Bench, longestPause, printMedian } from './harness.ts';

const calendars = {
  isLoaded: true,
  findCalendarCategory: (id: string) =>
    new CalendarCategory({ id, name: id, accountId: 'default_account', remoteId: '1' }),
  findAccount: () => null,
};

/** The store of events that are meant for the cloud, and their queue, while nobody is signed in. */
async function openStores(device: Device) {
  const { clock } = device;
  const effects = new JoinedEffects();
  const events = new EventManager({
    changes: new DayChanges(clock),
    storage: new EventDatabase(device.databases),
    calendars,
    clock,
    effects,
    usage: noUsageEvents,
  });
  const openQueue = async () => {
    const queue = new SyncQueueManager({ device, settings: allScopes, effects, usage: noUsageEvents });
    queue.addKind(syncedEvents(events, calendars));
    await queue.init();
    await queue.persistQueue();
    return queue;
  };
  await events.load();
  return { events, effects, openQueue };
}

export const bench: Bench = async measure => {
  await using window = await openAppWindow();
  const { events, effects, openQueue } = await openStores(window.device);
  const change = () => events.saveEvent('event-5000', event => event.copyWith({ star: !event.star }));
  await events.addEventList(manyEvents(10_000));
  await measure('one event changed, without a queue', change);

  const queue = await openQueue();
  const leave = effects.join({ queue: changes => queue.queue(changes) });
  await measure('the queue opened, with 10,000 waiting', openQueue);
  await measure('one event changed, with 10,000 waiting', change);
  await measure('one event changed, until the queue is stored', async () => {
    await change();
    await queue.persistQueue();
  });

  leave();

  const imported = manyEvents(34_000).slice(10_000);
  for (const isQueued of [false, true]) {
    const stop = isQueued ? effects.join({ queue: changes => queue.queue(changes) }) : () => {};
    const times: number[] = [];
    const pauses: number[] = [];
    for (let run = 0; run < 3; run++) {
      const begun = performance.now();
      const importEvents = async () => {
        await events.addEventList(imported);
        times.push(performance.now() - begun);
        await queue.persistQueue();
      };
      pauses.push(await longestPause(importEvents));
      await events.deleteEvents(imported.map(({ id }) => id));
    }
    stop();
    printMedian(`24,000 events imported, ${isQueued ? 'and queued' : 'without a queue'}`, times);
    printMedian('the longest that a frame waited for it', pauses);
  }
};
