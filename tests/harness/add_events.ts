import { FolderDatabases } from '../../host/device/folder_databases.ts';
import { SystemClock } from '../../src/base/time/clock.ts';
import type { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { openEventStore } from './open_stores.ts';

/** Puts events into a data folder. An open window shows them once it is loaded again. */
export async function addEvents(dataDir: string, events: readonly CalendarEvent[]): Promise<void> {
  const databases = new FolderDatabases(dataDir);
  const store = await openEventStore({ databases, clock: new SystemClock() });
  await store.addEventList(events, { sync: false });
  await store.finishWrites();
}
