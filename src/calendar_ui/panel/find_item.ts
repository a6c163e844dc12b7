import type { Services } from '../../app_state/services.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import { occurrencesOf } from '../../events/range/occurrences.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { findSeries } from '../day/find_series.ts';
import type { ItemRef } from './item_panels.ts';

export interface FoundItem {
  /** The item or, of a series, the day that was opened. */
  readonly item: AgendaItem;
  /** The item or series as it is stored. */
  readonly series: AgendaItem;
}

/** The item as it is now; null when it is gone, or its series has no such day any more. */
export function findItem(services: Services, ref: ItemRef): FoundItem | null {
  const series = findSeries(services, ref) ?? services.get(agendaItemsKey).otherItem(ref.id)?.item ?? null;
  if (!series || series.id === ref.id) return series && { item: series, series };
  const item =
    ref.kind === 'todo'
      ? services.get(todoManagerKey).getTodo(ref.id)
      : services.get(eventManagerKey).getEvent(ref.id);
  const day = item?.deviceStart()?.epochDay;
  if (!item || day === undefined) return null;
  const days = occurrencesOf(series, { first: day, last: day }, services.get(recurrenceExpanderKey));
  return isMilestone(item) || days.some(({ id }) => id === ref.id) ? { item, series } : null;
}

/** Whether an item is a round number of days of an anniversary, such as the hundredth. */
export function isMilestone(item: AgendaItem): boolean {
  return item instanceof CalendarEvent && item.milestoneDays !== null;
}
