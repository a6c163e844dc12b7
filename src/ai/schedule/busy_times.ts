import type { Services } from '../../app_state/services.ts';
import { nextTurn } from '../../base/async/in_turns.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { busyEntries } from '../items/busy_entries.ts';

export type BusyTimes = readonly ViewEntry[];

/** How many days are worked out before the window may draw and answer. */
const daysPerTurn = 7;

/** Reads all that takes time between two moments. The window answers meanwhile, also for a whole year. */
export async function readBusyTimes(services: Services, start: DateTime, end: DateTime): Promise<BusyTimes> {
  await services.get(agendaItemsKey).whenLoaded();
  const found = new Map<string, ViewEntry>();
  for (let from = start; from.isBefore(end); from = from.date.addDays(daysPerTurn)) {
    await nextTurn();
    const until = from.date.addDays(daysPerTurn);
    for (const entry of busyEntries(services, from, until.isBefore(end) ? until : end))
      found.set(entry.id, entry);
  }
  return [...found.values()];
}
