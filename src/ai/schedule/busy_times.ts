import type { Services } from '../../app_state/services.ts';
import { nextTurn } from '../../base/async/in_turns.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { busyEntries } from '../items/busy_entries.ts';

export type BusyTimes = readonly ViewEntry[];

/** So many days are worked out within a frame. */
const daysPerTurn = 7;

/** All that takes time between two moments, also of a year: the window answers meanwhile. */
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
