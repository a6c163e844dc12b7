/*
 * Turns a newly picked birthday into a calendar event, if the user agrees. It first looks up the
 * event under an id made from a fixed text and compares the dates. Then it notes the date as
 * offered, asks, and either moves the event or adds one.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { lastingId } from '../../base/csv/lasting_id.ts';
import { formatCalendarDateLabel, type PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { tellWhereHidden } from '../../events/operations/tell_where_hidden.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { changeSpecialDay, newSpecialDay } from '../../special_days/form/special_day_event.ts';
import { specialDayFieldsOf } from '../../special_days/form/special_day_fields.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

/** The preference that holds the date of the last offer. */
const offeredKey = 'user_birthday_offered';

/**
 * Asks, once for each date, whether the user's own birthday is to be on the calendar. If it is there already with
 * another date, it moves.
 */
export async function offerBirthdayEvent(
  services: Services,
  date: PickedDate,
  addedText = '生日日历已添加 ✨',
): Promise<void> {
  const events = services.get(eventManagerKey);
  const { clock, preferences } = services.get(deviceKey);
  const { today } = clock;
  const name = services.find(userManagerKey)?.currentUser?.nickname.trim() || '我的';
  // Looking up the id before the events are loaded could miss a birthday added earlier.
  await events.whenLoaded();
  const id = await lastingId('birthday of the user');
  const event = newSpecialDay('birthday', { name: `${name}生日`, date }, today)?.copyWith({ id });
  const added = events.getEvent(id);
  const addedDate = added && specialDayFieldsOf(added, today.year).date;
  const label = formatCalendarDateLabel(date);
  if (!event || (addedDate && formatCalendarDateLabel(addedDate) === label)) return;
  // Only the latest label is kept: after offers for one date and then another, the first would be
  // asked about again.
  if (preferences.getString(offeredKey) === label) return;
  // Written before the question, so that a refusal counts as an offer too and the same date does
  // not bring it up again.
  await storedOrTold(services, () => preferences.write({ [offeredKey]: label }));

  const isWanted = await services.get(presenterKey).showConfirmDialog({
    title: '添加生日日历',
    message: `要将「${name}」添加到日历的生日吗？\n每年生日将自动提醒。`,
    confirmLabel: '添加',
    cancelLabel: '不用了',
  });
  if (!isWanted) return;
  const isStored = await storedOrTold(services, () =>
    events.change(edit => {
      // Whether to move or add is settled inside the edit, from what is stored after the dialog,
      // not from `added`, which was read before it.
      const moved = edit.saveEvent(id, stored => changeSpecialDay(stored, { date }, today) ?? stored);
      if (!moved) edit.addEvent(event);
      return true;
    }),
  );
  if (!isStored) return;
  services.get(toastCenterKey).showOverlayToast(addedText);
  tellWhereHidden(services, { categoryId: event.categoryId });
}
