import type { Services } from '../../app_state/services.ts';
import { nextTurn } from '../../base/async/in_turns.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { agendaForAi } from '../conversation/private_items.ts';

const mostFound = 2000;

/**
 * All that is on the calendar from one day to another, both included. It is read week by week, so that the window
 * answers meanwhile, also for a whole year.
 */
export async function agendaOfDays(
  services: Services,
  firstDay: DateTime,
  lastDay: DateTime,
): Promise<readonly AgendaItem[]> {
  const found = new Map<string, AgendaItem>();
  for (let day = firstDay.date; !day.isAfter(lastDay) && found.size < mostFound; day = day.addDays(7)) {
    await nextTurn();
    const end = day.addDays(6);
    for (const item of agendaForAi(services, day, end.isAfter(lastDay) ? lastDay : end))
      found.set(item.id, item);
  }
  return [...found.values()];
}
