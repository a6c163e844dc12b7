import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { lastingId } from '../../base/csv/lasting_id.ts';
import { formatCalendarDateLabel, type PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { tellWhereHidden } from '../../events/operations/tell_where_hidden.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { changeSpecialDay, newSpecialDay } from '../../special_days/form/special_day_event.ts';
import { specialDayFieldsOf } from '../../special_days/form/special_day_fields.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

const name = '我的';

/** Asks whether the user's own birthday is to be on the calendar, unless it is. One that was put right moves there. */
export async function offerBirthdayEvent(services: Services, date: PickedDate): Promise<void> {
  const events = services.get(eventManagerKey);
  const { today } = services.get(deviceKey).clock;
  await events.whenLoaded();
  const id = await lastingId('birthday of the user');
  const event = newSpecialDay('birthday', { name: `${name}生日`, date }, today)?.copyWith({ id });
  const added = events.getEvent(id);
  const addedDate = added && specialDayFieldsOf(added, today.year).date;
  if (!event || (addedDate && formatCalendarDateLabel(addedDate) === formatCalendarDateLabel(date))) return;

  const isWanted = await services.get(presenterKey).showConfirmDialog({
    title: '添加生日日历',
    message: `要将「${name}」添加到日历的生日吗？\n每年生日将自动提醒。`,
    confirmLabel: '添加',
    cancelLabel: '不用了',
  });
  if (!isWanted) return;
  const isStored = await storedOrTold(services, () =>
    events.change(edit => {
      const moved = edit.saveEvent(id, stored => changeSpecialDay(stored, { date }, today) ?? stored);
      if (!moved) edit.addEvent(event);
      return true;
    }),
  );
  if (!isStored) return;
  services.get(toastCenterKey).showOverlayToast('生日日历已添加 ✨');
  tellWhereHidden(services, { categoryId: event.categoryId });
}
