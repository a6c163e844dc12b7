import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { AgendaFilter } from '../../events/range/agenda_filter.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { builtinDayKey } from '../../events/range/builtin_day_key.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { findSeries } from '../day/find_series.ts';

/** How many days ahead to look: a lunar year has up to 384. */
const furthestDay = 400;

interface SearchedDays {
  readonly after: DateTime;
  readonly found: readonly ViewEntry[];
}

/**
 * Finds birthdays, series and festivals that return only after the searched days, each on its next day: nobody looks
 * for them by date.
 */
export function nextReturns(
  services: Services,
  filter: AgendaFilter,
  { after, found }: SearchedDays,
): readonly ViewEntry[] {
  const keyOf = (entry: ViewEntry) => {
    const series = findSeries(services, entry);
    return builtinDayKey(entry) ?? (series?.recurrence ? series.id : null);
  };
  const known = new Set(found.map(keyOf));
  const lastDay = services.get(deviceKey).clock.today.addDays(furthestDay);
  const returns: ViewEntry[] = [];
  for (const { first, entry } of services
    .get(agendaItemsKey)
    .placedEntriesOfRange(after.addDays(1), lastDay, filter)) {
    const key = first > after.epochDay ? keyOf(entry) : null;
    if (key === null || known.has(key)) continue;
    known.add(key);
    returns.push(entry);
  }
  return returns;
}
