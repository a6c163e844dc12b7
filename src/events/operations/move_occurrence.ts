import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { changeByHand } from '../../ui_common/feedback/change_by_hand.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { ViewEntry } from '../range/view_entry.ts';
import { moveItem } from '../series/move_item.ts';
import type { SeriesItem } from '../series/series_item.ts';
import { eventManagerKey } from '../store/event_manager.ts';
import { editorDateLabel } from '../texts/item_time_text.ts';
import { thisItemText } from '../texts/this_item_text.ts';
import { withFittingReminders } from './default_reminders.ts';
import { movableTodosKey } from './movable_todos.ts';
import { changeEvent, type SaveOutcome } from './save_event.ts';

type MovedItem = Pick<ViewEntry, 'id' | 'kind' | 'start' | 'end' | 'allDay'>;

/**
 * Gives an item, or days of its series, another time: by drag, by its ends, by a date that was picked. `shown` is the item
 * as the user saw it. False when nothing was moved: the user has turned away, or has been told why.
 */
export async function moveOccurrenceWithScope(
  services: Services,
  shown: MovedItem,
  times: Parameters<typeof moveItem>[1],
): Promise<boolean> {
  const isTodo = shown.kind === 'todo';
  const thisItem = thisItemText(isTodo ? '待办' : '日程');
  const move = <Item extends SeriesItem<Item>>(item: Item): Item => {
    if (!isAsShown(item, shown)) throw new RefusedChangeError(`${thisItem}的时间刚刚变了，没有移动`);
    return withFittingReminders(services, item, moveItem(item, times));
  };
  const { start, end = null, allDay = shown.allDay } = times;
  const { today } = services.get(deviceKey).clock;
  const newTime = editorDateLabel({ start, end, allDay }, { currentYear: today.year });
  const outcome = await storedOrTold(services, () =>
    changeByHand(
      services,
      () =>
        isTodo
          ? services.get(movableTodosKey).changeTodo(shown.id, move)
          : moveEvent(services, shown.id, move),
      outcome => (outcome === 'saved' ? `已改到${newTime}` : null),
    ),
  );
  if (outcome === 'gone') services.get(toastCenterKey).showWarningToast(`${thisItem}已被删除`);
  return outcome === 'saved';
}

async function moveEvent(
  services: Services,
  id: string,
  move: Parameters<typeof changeEvent>[2],
): Promise<SaveOutcome> {
  const event = services.get(eventManagerKey).getEvent(id);
  if (!event) return 'gone';
  // A milestone follows its anniversary, and a draft would be stored by this.
  if (event.milestoneDays !== null || event.isDraft) return 'refused';
  return changeEvent(services, event, move);
}

/**
 * Whether the item still has the times that the user saw. Somebody else may have moved it while the user held it, or
 * was asked.
 */
function isAsShown(item: SeriesItem<unknown>, { start, end, allDay }: MovedItem): boolean {
  const [newStart, newEnd] = [item.deviceStart(), item.deviceEnd()];
  return item.allDay === allDay && Boolean(newStart?.equals(start)) && (newEnd ?? start).equals(end ?? start);
}
