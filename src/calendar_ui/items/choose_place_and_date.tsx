import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { dayText } from '../../calendar_core/days/date_texts.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { canMoveAnywhere, isMoveAway } from '../../events/operations/move_away.ts';
import { moveOccurrenceWithScope } from '../../events/operations/move_occurrence.ts';
import { moveToCategory } from '../../events/operations/move_to_category.ts';
import { showPlaceChooser } from '../../events/operations/place_chooser.tsx';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { showDateSheet } from '../../form_parts/date_section/date_sheet.tsx';
import { rescheduleTodo } from '../../todos/actions/reschedule_todo.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { changeByHand } from '../../ui_common/feedback/change_by_hand.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';

/** An item for which a menu was opened. */
export interface PressedItem {
  readonly entry: ViewEntry;
  /** The day on which the item was pressed. */
  readonly day: DateTime;
  /** The place where a further menu or sheet opens. */
  readonly anchor: Anchor;
}

/** Moves an event, with all its days, to another calendar. */
export async function chooseCalendar(services: Services, { entry }: PressedItem): Promise<void> {
  const calendars = services.get(calendarAccountManagerKey);
  const toasts = services.get(toastCenterKey);
  const current = entry.categoryId;
  const groups = calendars.accounts
    .map(account => ({
      title: account.displayName,
      places: account.calendars.filter(category => canMoveAnywhere(services, current, category)),
    }))
    .filter(({ places }) => places.length > 0);
  // `every` is true for an empty list too, so the toast covers both no place at all and only the
  // calendar the event is already in.
  if (groups.flatMap(({ places }) => places).every(({ id }) => id === current)) {
    toasts.showOverlayToast('没有可移动的日历分类');
    return;
  }
  const presenter = services.get(presenterKey);
  const chosen = await showPlaceChooser(presenter, { title: '移动到日历分类', groups, current });
  const name = chosen && calendars.findCalendarCategory(chosen)?.name;
  // Worked out before the move, from the calendar the event still has. Where it is true, the
  // closing toast is left out.
  const isTold = chosen !== null && isMoveAway(services, current, chosen);
  // Ends here when nothing was chosen and also when the chosen id no longer has a calendar with a
  // name.
  if (!name) return;
  const move = () => moveToCategory(services, entry.id, chosen);
  await changeByHand(services, move, isMoved => (isMoved && !isTold ? `已移动到「${name}」` : null));
}

/** Moves an item to another day. It keeps its time of day and its length. */
export async function chooseDate(services: Services, { entry, anchor }: PressedItem): Promise<void> {
  const { id, kind, start } = entry;
  const canClear = kind === 'todo';
  const chosen = await showDateSheet(services.get(presenterKey), { date: start, canClear, anchor });
  if (!chosen) return;
  const { day } = chosen;
  if (kind === 'todo') {
    await rescheduleTodo(services, id, day);
    return;
  }
  // The difference is added to the start, which keeps the time: from 1 March 9:00 to 4 March gives
  // 3, so the start becomes 4 March 9:00. A difference of 0, the same day, ends without a change.
  const days = day?.daysSince(start);
  if (!day || !days) return;
  const other = services.get(agendaItemsKey).otherItem(id);
  if (other)
    await changeByHand(
      services,
      async () => other.setDate?.(day),
      () => `已改到${dayText(day)}`,
    );
  else await moveOccurrenceWithScope(services, entry, { start: start.addDays(days) });
}
