/*
 * Connects the element of a list of months with presses, drops, hovering and context menus.
 * Listeners sit on the list and find the bar from the event's target, so bars need none of their
 * own. What is selected or hovered goes into the shared `hands`, while the work on items is left
 * to the actions; without the matching action, dropping, hovering or the menu does nothing.
 */
import { type RefObject, useContext, useEffect, useEffectEvent } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import type { AgendaFilter } from '../../events/range/agenda_filter.ts';
import { useDropTarget } from '../../ui_common/drag/use_drop_target.tsx';
import { useGestures } from '../../ui_common/drag/use_gestures.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import type { DaySelection } from '../grid/day_selection.ts';
import type { MonthPageActions } from '../grid/month_page_options.ts';
import { beginDrawing } from './begin_drawing.tsx';
import { calendarItemDrag, dropOnDay } from './grabbed_item.ts';
import type { MonthHands } from './month_hands.ts';
import { cellAt, cellsOf } from './place_in_months.tsx';
import { itemAround, openMenu, takeHold } from './take_hold.tsx';
import styles from './use_month_hands.module.css';

interface HandsInput {
  readonly list: RefObject<HTMLElement | null>;
  readonly hands: MonthHands;
  readonly selection: DaySelection;
  readonly filter: AgendaFilter | undefined;
  readonly actions: MonthPageActions;
}

/** Lets items be moved and stretched, and new ones be drawn, as far as there are actions for it. */
export function useMonthHands({ list, hands, selection, filter, actions }: HandsInput): void {
  const services = useContext(ServicesContext);
  const { onItemMoved, onItemMenu } = actions;

  useGestures(list, press => {
    const months = list.current;
    if (!months || !(press.target instanceof Element)) return null;
    const bar = itemAround(press);
    // Must come before the gesture is made. A press on an end keeps the selection, which
    // `stretchItem` clears when it finishes.
    if (bar && !bar.dataset.edge) hands.selectedItemId.value = null;
    const gesture = bar
      ? takeHold({ services, months, hands, filter, actions }, bar, press)
      : beginDrawing({ months, hands, selection, actions }, press.target, press);
    return gesture && hands.whileBusy(gesture);
  });

  useDropTarget(list, calendarItemDrag, (item, point) => {
    // Null on a place that the month leaves empty, so nothing can be dropped there.
    const cell = list.current && cellAt(list.current, point);
    if (!cell || !onItemMoved) return null;
    return dropOnDay(item, DateTime.ofEpochDay(Number(cell.dataset.day)), {
      onItemMoved,
      show: days => mark(cellsOf(list.current, days)),
    });
  });

  const hover = useEffectEvent((event: PointerEvent) => {
    // Entering a day outside any bar also fires `pointerover` and so clears the id. Touch and pen
    // count as no hover.
    const id = onItemMoved && event.pointerType === 'mouse' ? itemAround(event)?.dataset.item : null;
    hands.hoveredItemId.value = id ?? null;
  });
  const showMenu = useEffectEvent((event: MouseEvent) => {
    const [months, bar] = [list.current, itemAround(event)];
    if (!months || !bar || !onItemMenu) return;
    // Called after the checks, so that the browser's own menu still opens away from the bars.
    event.preventDefault();
    openMenu({ services, months, hands, filter, actions }, bar, event);
  });
  // The effect events see the latest props, so the listeners need not be attached again when
  // actions or filter change. One abort removes all three.
  useEffect(() => {
    const months = list.current;
    const listening = new AbortController();
    const { signal } = listening;
    months?.addEventListener('pointerover', event => hover(event), { signal });
    months?.addEventListener('pointerleave', event => hover(event), { signal });
    months?.addEventListener('contextmenu', event => showMenu(event), { signal });
    return () => listening.abort();
  }, [list]);
}

function mark(cells: readonly HTMLElement[]): () => void {
  const name = styles.landing ?? '';
  for (const cell of cells) cell.classList.add(name);
  // Keeps the same cells, so the class is taken from exactly those that got it, even if the list
  // has changed meanwhile.
  return () => {
    for (const cell of cells) cell.classList.remove(name);
  };
}
