/*
 * Turns a press on a bar into a gesture that stretches one end of an item or drags the whole of
 * it. Bars carry just an id and perhaps an edge, so the item is looked up anew: the bar's corner
 * gives a day, and the items of that day are searched for the id. A hold during a drag and a
 * context menu both end in the same menu call.
 */
import type { Services } from '../../app_state/services.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { canEditOccurrence } from '../../events/operations/calendar_rights.ts';
import type { AgendaFilter } from '../../events/range/agenda_filter.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { dragGesture, fade } from '../../ui_common/drag/drag_item.tsx';
import { dragLayerKey } from '../../ui_common/drag/drag_layer.ts';
import type { Gesture } from '../../ui_common/drag/pointer_press.ts';
import { pointOf } from '../../ui_common/drag/use_gestures.tsx';
import type { MonthPageActions } from '../grid/month_page_options.ts';
import { calendarItemDrag } from './grabbed_item.ts';
import type { MonthHands } from './month_hands.ts';
import { dateAtPosition, edgeDayAt, placeInMonths } from './place_in_months.tsx';
import { stretchItem } from './stretched_item.ts';

/** A list of months, and what can be done with the items on it. */
export interface ItemsByHand {
  readonly services: Services;
  readonly months: HTMLElement;
  readonly hands: MonthHands;
  readonly filter: AgendaFilter | undefined;
  readonly actions: MonthPageActions;
}

/** The element that shows an item, or one of its ends. */
export function itemAround({ target }: Event): HTMLElement | null {
  // An end that bears the id itself is found before the bar around it, so its `data-edge` can be
  // read.
  return target instanceof Element ? target.closest<HTMLElement>('[data-item]') : null;
}

/** What becomes of a press on a bar, or on one of its ends. Null: the item cannot be moved. */
export function takeHold(items: ItemsByHand, bar: HTMLElement, press: PointerEvent): Gesture | null {
  const { services, months, hands, actions } = items;
  const { onItemMoved } = actions;
  const entry = entryOfBar(items, bar);
  const point = pointOf(press);
  const day = dateAtPosition(months, point);
  const calendars = services.get(calendarAccountManagerKey);
  if (!entry || !day || !onItemMoved || !canEditOccurrence(calendars, entry)) return null;

  // An item may have several bars, one in each row it crosses; all turn faint together. The id is
  // escaped because quotes in it would break the selector.
  const pieces = months.querySelectorAll<HTMLElement>(`[data-item="${CSS.escape(entry.id)}"]`);
  const { edge } = bar.dataset;
  if (edge === 'start' || edge === 'end') {
    // Measured once from the bar, not the pointer: with rows of 100 pixels, a bar 230 below the
    // table's top gives 30.
    const top = placeInMonths(months, { left: point.left, top: bar.getBoundingClientRect().top })?.top ?? 0;
    return stretchItem(hands, {
      ...{ entry, edge },
      show(entry) {
        hands.stretched.value = entry && { entry, top };
      },
      // Rounds to the nearest border between days: column 2.6 gives border 3, so a start falls on
      // the row's fourth day and an end on its third.
      dayAt: place => edgeDayAt(months, place, edge),
      fade: () => fade(pieces),
      onStretched: times => onItemMoved(entry, times),
    });
  }
  return dragGesture(
    services.get(dragLayerKey),
    {
      ...{ kind: calendarItemDrag, payload: { entry, day }, label: entry.title, element: bar, pieces },
      onHeld() {
        // Only all-day items have ends to take hold of.
        if (entry.allDay) hands.selectedItemId.value = entry.id;
        openMenu(items, bar, press);
      },
    },
    point,
  );
}

/**
 * The day is the one under the pointer, which may be later than the item's first.
 */
export function openMenu(items: ItemsByHand, bar: HTMLElement, press: MouseEvent): void {
  const entry = entryOfBar(items, bar);
  const day = dateAtPosition(items.months, pointOf(press));
  if (entry && day) items.actions.onItemMenu?.(entry, day, pointOf(press));
}

function entryOfBar(items: ItemsByHand, bar: HTMLElement): ViewEntry | undefined {
  const day = firstDayOf(items, bar);
  const entries = day ? items.services.get(agendaItemsKey).viewEntriesOfRange(day, day, items.filter) : [];
  return entries.find(({ id }) => id === bar.dataset.item);
}

function firstDayOf({ months }: ItemsByHand, bar: HTMLElement) {
  // One pixel inwards, so that a bar at 199.9 with columns of 100 counts as column 2, not 1.
  const { left, top } = bar.getBoundingClientRect();
  return dateAtPosition(months, { left: left + 1, top });
}
