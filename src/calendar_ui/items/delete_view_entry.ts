import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { deleteEventWithScope } from '../../events/operations/delete_event.ts';
import { confirmItemDeletion } from '../../events/operations/series_scope.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { OtherItem } from '../../events/range/item_source.ts';
import { deleteTodoWithScope } from '../../todos/actions/delete_todo.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { upcomingLabel } from '../day/item_labels.ts';
import { findItem } from '../panel/find_item.ts';
import type { ItemRef } from '../panel/item_panels.ts';

/**
 * Deletes any item of the calendar, after asking which days are meant and whether they are to go. False when nothing
 * was deleted: the user has turned back, or has been told why.
 */
export async function deleteViewEntry(services: Services, ref: ItemRef): Promise<boolean> {
  const isDeleted = await deleteByKind(services, ref);
  if (isDeleted) services.get(toastCenterKey).showOverlayToast('已删除');
  return isDeleted;
}

function deleteByKind(services: Services, ref: ItemRef): Promise<boolean> {
  if (ref.kind === 'todo') return deleteTodoWithScope(services, ref.id);
  // The special data only serves the wording of the label, so an item that isn't found goes on
  // with null instead of stopping here.
  const specialData = findItem(services, ref)?.item.specialData ?? null;
  const kindLabel = upcomingLabel({ ...ref, specialData });
  const other = services.get(agendaItemsKey).otherItem(ref.id);
  return other ? deleteOther(services, other, kindLabel) : deleteEventWithScope(services, ref.id, kindLabel);
}

async function deleteOther(services: Services, other: OtherItem, kindLabel: string): Promise<boolean> {
  const { item, goneText } = other;
  // Two refusals share this exit: an item that is gone shows the source's `goneText`, one that
  // exists but has no `delete` is named by its kind as not deletable. Neither asks a question.
  if (!item || !other.delete) {
    services.get(toastCenterKey).showOverlayToast(item ? `${kindLabel}不支持删除` : goneText);
    return false;
  }
  const title = item.displayTitle(services.get(deviceKey).clock.today.year);
  const isMeant = await confirmItemDeletion(services.get(presenterKey), { title, kindLabel });
  const remove = async () => void (await other.delete?.());
  // `remove` is only started after a yes. A result other than true from `storedOrTold` counts as
  // not deleted, which keeps the success toast away.
  return isMeant && (await storedOrTold(services, remove)) === true;
}
