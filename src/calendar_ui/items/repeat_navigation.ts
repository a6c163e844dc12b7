import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import {
  highlightedOccurrenceKey,
  type OccurrenceHighlight,
} from '../../events/range/highlighted_occurrence.ts';
import { daysOfSeries } from '../../events/series/series_days.ts';
import { showsAllDays } from '../../events/special_days/anniversary_milestones.ts';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { calendarPagesKey } from '../page/calendar_pages.ts';
import { type FoundItem, findItem, isMilestone } from '../panel/find_item.ts';
import type { ItemRef } from '../panel/item_panels.ts';

/** How far from a day of a series its neighbours are looked for, in days. */
const daysBack = 730;
const daysAhead = 1_825;

interface NeighbourDays {
  readonly next: OccurrenceHighlight | null;
  readonly previous: OccurrenceHighlight | null;
}

/** The days of a series, or of a festival, beside the one that is shown. */
export function neighbourDays(services: Services, found: FoundItem): NeighbourDays {
  const shown = found.item.deviceStart();
  if (!shown) return { next: null, previous: null };
  const days = daysAround(services, found, shown);
  return {
    next: days.find(({ day }) => day.epochDay > shown.epochDay) ?? null,
    previous: days.findLast(({ day }) => day.epochDay < shown.epochDay) ?? null,
  };
}

function daysAround(
  services: Services,
  { item, series }: FoundItem,
  shown: DateTime,
): readonly OccurrenceHighlight[] {
  const [from, to] = [shown.addDays(-daysBack), shown.addDays(daysAhead)];
  const other = services.get(agendaItemsKey).otherItem(item.id);
  if (other) {
    const days = other.daysBetween?.(from, to) ?? [];
    return days.flatMap(({ id, start }) => (start ? { seriesId: id, day: start } : []));
  }
  if (isMilestone(item) || !showsAllDays(series)) return [];
  const starts = daysOfSeries(services.get(recurrenceExpanderKey), series, from, to);
  return starts.flatMap(start => {
    const day = series.deviceStart(start);
    return day ? { seriesId: series.id, day } : [];
  });
}

/** Shows the next or the previous day of a series on the calendar, where it lights up for a moment. */
export function goToNeighbour(services: Services, ref: ItemRef, side: keyof NeighbourDays): void {
  const found = findItem(services, ref);
  const neighbour = found && neighbourDays(services, found)[side];
  const calendar = services.get(calendarPagesKey).top;
  if (!calendar || !neighbour) return;
  // The dialog or page in which the item was pressed may lie over the calendar.
  const layers = services.get(openLayersKey);
  layers.closeDownTo(layers.stepsBack - layers.depth);
  calendar.showDate(neighbour.day.date);
  services.get(highlightedOccurrenceKey).show(neighbour);
}
