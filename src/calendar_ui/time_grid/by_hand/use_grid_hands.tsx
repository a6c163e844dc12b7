/*
 * Connects the pointer events of the grid with what they do to items. A press becomes at most one
 * gesture, chosen by what lies under it: the edge of the upper area, an item or its handle, or
 * free room. Clicks, hovering, menus and drops have their own paths, but use the same lookup of a
 * place and the same GridHands, whose selection and hasLetGo carry over from a press to the click
 * after it.
 */
import { type RefObject, useContext, useEffect, useEffectEvent } from 'react';
import type { Services } from '../../../app_state/services.ts';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { createTimedFromRange } from '../../../editing/create/draw_event.ts';
import { calendarAccountManagerKey } from '../../../events/calendars/calendar_account_manager.ts';
import { canEditOccurrence } from '../../../events/operations/calendar_rights.ts';
import type { AgendaFilter } from '../../../events/range/agenda_filter.ts';
import { agendaItemsKey } from '../../../events/range/agenda_items.ts';
import type { ViewEntry } from '../../../events/range/view_entry.ts';
import { calendarItemDrag } from '../../../month_grid/by_hand/grabbed_item.ts';
import { stretchItem } from '../../../month_grid/by_hand/stretched_item.ts';
import { itemAround } from '../../../month_grid/by_hand/take_hold.tsx';
import type { MonthPageActions } from '../../../month_grid/grid/month_page_options.ts';
import { dragGesture, fade } from '../../../ui_common/drag/drag_item.tsx';
import { dragLayerKey } from '../../../ui_common/drag/drag_layer.ts';
import type { Gesture } from '../../../ui_common/drag/pointer_press.ts';
import { useDropTarget } from '../../../ui_common/drag/use_drop_target.tsx';
import { pointOf, useGestures } from '../../../ui_common/drag/use_gestures.tsx';
import { useCompactScreen } from '../../../ui_common/look/use_screen.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import type { TimeGridState } from '../time_grid.ts';
import { isAboveHours } from '../timed_tiles.ts';
import { drawTime } from './draw_time.ts';
import { dropInGrid } from './drop_in_grid.ts';
import { edgeDayInGrid, hoursAnchor, type PlaceInGrid, placeInGrid } from './place_in_grid.ts';
import { stretchTime } from './stretch_time.ts';
import { pressedTimes } from './times_by_hand.ts';

interface HandsInput {
  readonly grid: RefObject<HTMLElement | null>;
  readonly state: TimeGridState;
  readonly filter: AgendaFilter;
  readonly actions: MonthPageActions;
}

/**
 * What one event works with. The element is read from the ref as the event arrives, so the
 * functions below need no check for null.
 */
interface Hands extends Omit<HandsInput, 'grid'> {
  readonly services: Services;
  readonly isCompact: boolean;
  readonly element: HTMLElement;
}

/** Lets the user move, stretch and draw items, as far as there are actions for it. */
export function useGridHands({ grid, state, filter, actions }: HandsInput): void {
  const services = useContext(ServicesContext);
  const isCompact = useCompactScreen();
  const { hands } = state;
  const withGrid = <T,>(use: (on: Hands) => T): T | null =>
    grid.current && use({ services, isCompact, element: grid.current, state, filter, actions });

  useGestures(grid, press =>
    withGrid(on => {
      const gesture = gestureOf(on, press);
      return gesture && hands.whileBusy(gesture);
    }),
  );

  useDropTarget(grid, calendarItemDrag, (item, point) =>
    withGrid(on => {
      const { onItemMoved } = actions;
      if (!onItemMoved) return null;
      // The day comes from the pointer, but the minute from the upper edge of the dragged card. An
      // item held at its middle therefore starts where its top is seen, not where the pointer is.
      const { top } = services.get(dragLayerKey).cardPlace.value;
      const place = placeInGrid(on.element, state, point);
      const { minute } = placeInGrid(on.element, state, { left: point.left, top });
      return dropInGrid(item, { hands, place, minute, onItemMoved });
    }),
  );

  const hover = useEffectEvent((event: PointerEvent) => {
    // A finger does not hover, and without onItemMoved nothing could be done with handles, so both
    // leave the id null.
    const id = actions.onItemMoved && event.pointerType === 'mouse' ? itemAround(event)?.dataset.item : null;
    hands.hoveredItemId.value = id ?? null;
  });
  const openMenu = useEffectEvent((event: MouseEvent) => {
    const tile = itemAround(event);
    // The bars above the hours open their menus themselves.
    if (event.defaultPrevented) return;
    // The menu of the browser is kept away from free room too, not only from items.
    event.preventDefault();
    const found = tile && withGrid(on => itemAt(on, tile, event));
    if (!tile || !found) return;
    hands.selectedItemId.value = null;
    const day = DateTime.ofEpochDay(found.place.day);
    actions.onItemMenu?.(found.entry, day, pointOf(event));
  });
  /** Creates an event where the mouse has pressed. In a small window a press has to rest for that. */
  const click = useEffectEvent((event: MouseEvent) => {
    // Exactly one kind of event passes: with the setting on, the dblclick, and the single clicks
    // before it are ignored; with it off, the click. A press that only let go of a selection
    // creates nothing.
    const wantsTwo = services.get(appSettingsKey).weekViewDoubleTapToCreate;
    if (isCompact || hands.hasLetGo || wantsTwo !== (event.type === 'dblclick') || !isFree(event.target))
      return;
    withGrid(on => createAt(on, placeInGrid(on.element, state, pointOf(event))));
  });
  // The effect events see the latest props, so the listeners need not be attached again when
  // actions or the filter change. One abort removes them all.
  useEffect(() => {
    const element = grid.current;
    const listening = new AbortController();
    const { signal } = listening;
    element?.addEventListener('pointerover', event => hover(event), { signal });
    // pointerover bubbles from the tiles, but leaving the grid needs its own event, or the last
    // item would stay hovered.
    element?.addEventListener('pointerleave', event => hover(event), { signal });
    element?.addEventListener('contextmenu', event => openMenu(event), { signal });
    element?.addEventListener('click', event => click(event), { signal });
    element?.addEventListener('dblclick', event => click(event), { signal });
    return () => listening.abort();
  }, [grid]);
}

/** The gesture that a press may become. */
function gestureOf(on: Hands, press: PointerEvent): Gesture | null {
  const { element, state, actions } = on;
  const { hands } = state;
  const { target } = press;
  if (!(target instanceof Element)) return null;
  const item = itemAround(press);
  const { edge } = target instanceof HTMLElement ? target.dataset : {};
  // Only this edge belongs to no item. The edges "start" and "end" go on to takeHold.
  if (edge === 'above') return resizeAbove(state, press.clientY);
  if (item) return takeHold(on, item, press);
  // Has to be read before the selection is cleared in the next line. The click that follows this
  // press looks at it.
  hands.hasLetGo = hands.selectedItemId.value !== null;
  hands.selectedItemId.value = null;
  const place = placeInGrid(element, state, pointOf(press));
  if (!actions.onDaysDrawn || !isFree(target)) return null;
  if (place.area === 'hours') {
    // Only the minute follows the pointer. The day stays that of the press, even when the pointer
    // strays into another column.
    return drawTime(hands, {
      ...place,
      minuteAt: point => placeInGrid(element, state, point).minute,
      onDrawn: times => createTimed(on, place.day, times),
    });
  }
  // In a larger window a mouse creates by one or two clicks, not by resting.
  const isClick = press.pointerType === 'mouse' && !on.isCompact;
  if (place.area === 'days' || isClick || hands.hasLetGo) return null;
  // A press that has rested creates when it ends, through the same createAt as a click. Moving and
  // cancelling have nothing to undo.
  return {
    ...{ rest: 500, mouseRests: true },
    begin() {},
    move() {},
    cancel() {},
    end: () => createAt(on, place),
  };
}

function takeHold(on: Hands, item: HTMLElement, press: PointerEvent): Gesture | null {
  const { services, element, state, actions } = on;
  const { hands } = state;
  const { onItemMoved } = actions;
  const found = itemAt(on, item, press);
  // Null also when the item is not found on the pressed day, so a press never takes hold of
  // something that cannot be stored.
  if (!found || !onItemMoved || !canEditOccurrence(services.get(calendarAccountManagerKey), found.entry)) {
    return null;
  }
  const { entry, place } = found;
  // An item over several days has a piece on each, and all of them fade together. Asking for li
  // leaves out the handles, which carry the same id on a span.
  const pieces = element.querySelectorAll<HTMLElement>(`li[data-item="${CSS.escape(entry.id)}"]`);
  const { edge } = item.dataset;
  const isEnd = edge === 'start' || edge === 'end';
  // Items above the hours are stretched by days, the others by minutes.
  if (isEnd && isAboveHours(entry)) {
    return stretchItem(hands, {
      ...{ entry, edge, fade: () => fade(pieces) },
      dayAt: point => edgeDayInGrid(element, state, point, edge),
      show(entry) {
        hands.preview.value = entry && { entry };
      },
      onStretched: times => onItemMoved(entry, times),
    });
  }
  if (isEnd) {
    const box = item.parentElement?.getBoundingClientRect();
    const edgeTop = (edge === 'start' ? box?.top : box?.bottom) ?? press.clientY;
    // How far from the edge the handle was hit. With the edge at 300 and a press at 304 the grip
    // is 4, and a pointer at 340 later counts as 336, so the edge does not jump to the pointer at
    // first.
    const grip = press.clientY - edgeTop;
    // The text "1 1 2" gives the second of two lanes. Without the attribute the empty text becomes
    // lane 0, and the defaults fill in the full width.
    const [lane = 0, laneSpan = 1, laneCount = 1] = (item.dataset.lanes ?? '').split(' ').map(Number);
    return stretchTime(hands, {
      ...{ entry, edge, day: place.day, onStretched: onItemMoved, fade: () => fade(pieces) },
      lanes: { lane, laneSpan, laneCount },
      minuteAt: ({ left, top }) => placeInGrid(element, state, { left, top: top - grip }).minute,
    });
  }
  // Pressing another item lets go of the selected one, while pressing the selected item keeps its
  // handles.
  if (hands.selectedItemId.value !== entry.id) hands.selectedItemId.value = null;
  return dragGesture(
    services.get(dragLayerKey),
    {
      ...{ kind: calendarItemDrag, payload: { entry, day: DateTime.ofEpochDay(place.day) } },
      ...{ label: entry.title, element: item, pieces },
      onHeld() {
        // The selection is what brings up the handles for a finger, which has no hover.
        hands.selectedItemId.value = entry.id;
      },
    },
    pointOf(press),
  );
}

function itemAt({ services, element, state, filter }: Hands, item: HTMLElement, press: MouseEvent) {
  const { left, width } = item.getBoundingClientRect();
  // A finger may hit a handle from the day beside it, so the day is that of the handle.
  const point = item.dataset.edge ? { left: left + width / 2, top: press.clientY } : pointOf(press);
  const place = placeInGrid(element, state, point);
  const day = DateTime.ofEpochDay(place.day);
  // Searches just the one day under the press, with the filter of the grid, so the entry found is
  // one that can be shown there.
  const entry = services
    .get(agendaItemsKey)
    .viewEntriesOfRange(day, day, filter)
    .find(({ id }: ViewEntry) => id === item.dataset.item);
  return entry ? { entry, place } : null;
}

/** Lets the lower edge of the room for what lasts all day follow the pointer. */
function resizeAbove(state: TimeGridState, y: number): Gesture {
  // The height at the press is kept, and each move counts from it: at 80, a pointer that went from
  // 200 to 230 gives 110. Cancelling returns to 80, and ending leaves the last height.
  const height = state.allDayHeight;
  return {
    cursor: 'ns-resize',
    begin() {},
    move: ({ top }) => state.setAllDayHeight(height + top - y),
    end() {},
    cancel: () => state.setAllDayHeight(height),
  };
}

function createAt(on: Hands, place: PlaceInGrid): void {
  const { element, state, actions } = on;
  // Clicks arrive here without the checks of gestureOf, so they are repeated.
  if (!actions.onDaysDrawn || place.area === 'days') return;
  if (place.area === 'hours') {
    void createTimed(on, place.day, pressedTimes(place.day, place.minute));
    return;
  }
  const day = DateTime.ofEpochDay(place.day);
  void actions.onDaysDrawn(day, day, hoursAnchor(element, state, { day: place.day, from: 0, to: 0 }));
}

function createTimed(
  { services, element, state }: Hands,
  day: number,
  times: { readonly start: DateTime; readonly end: DateTime },
): Promise<void> {
  // Minutes count from midnight of the given day, not of the time's own day. An hour from 23:30
  // runs from 1410 to 1470, so the end stays below the start.
  const minuteOf = (time: DateTime) =>
    time.daysSince(DateTime.ofEpochDay(day)) * 1440 + time.timeOfDay / 60_000;
  const hours = { day, from: minuteOf(times.start), to: minuteOf(times.end) };
  return createTimedFromRange(services, times, hoursAnchor(element, state, hours));
}

/** Whether a press hits neither an item nor anything else that can be pressed. */
function isFree(target: EventTarget | null): boolean {
  // Looks at the ancestors as well, so that text inside a tile counts as the tile.
  return target instanceof Element && !target.closest('li, button, td, [data-edge]');
}
