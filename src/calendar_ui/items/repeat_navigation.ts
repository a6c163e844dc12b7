import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { isBuiltinDayItem } from '../../events/range/builtin_day_key.ts';
import { highlightedOccurrenceKey } from '../../events/range/highlighted_occurrence.ts';
import { daysOfSeries } from '../../events/series/series_days.ts';
import { showsAllDays } from '../../events/special_days/anniversary_milestones.ts';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { calendarPagesKey } from '../page/calendar_pages.ts';
import { type FoundItem, findItem, isMilestone } from '../panel/find_item.ts';
import type { ItemRef } from '../panel/item_panels.ts';

/** How far a day of a series looks for the ones beside it. */
const daysBack = 730;
const daysAhead = 1_825;

interface NeighbourDays {
  readonly next: DateTime | null;
  readonly previous: DateTime | null;
}

/** The days of a series beside the one that is shown, on the clock of the series. */
export function neighbourDays(services: Services, { item, series }: FoundItem): NeighbourDays {
  const { start } = item;
  // Each year's festival is an item of its own.
  const standsAlone = isMilestone(item) || isBuiltinDayItem(item) || !showsAllDays(series);
  if (!start || standsAlone) return { next: null, previous: null };
  const expander = services.get(recurrenceExpanderKey);
  const days = daysOfSeries(expander, series, start.addDays(-daysBack), start.addDays(daysAhead));
  return {
    next: days.find(day => day.epochDay > start.epochDay) ?? null,
    previous: days.findLast(day => day.epochDay < start.epochDay) ?? null,
  };
}

/** Shows the next or the previous day of a series on the calendar, where it lights up for a moment. */
export function goToNeighbour(services: Services, ref: ItemRef, side: keyof NeighbourDays): void {
  const found = findItem(services, ref);
  const day = found && neighbourDays(services, found)[side];
  const shown = day && found.series.deviceStart(day);
  const calendar = services.get(calendarPagesKey).top;
  if (!calendar || !shown) return;
  // What the item was pressed in may lie over the calendar.
  const layers = services.get(openLayersKey);
  layers.closeDownTo(layers.stepsBack - layers.depth);
  calendar.showDate(shown.date);
  services.get(highlightedOccurrenceKey).show({ seriesId: found.series.id, day: shown });
}
