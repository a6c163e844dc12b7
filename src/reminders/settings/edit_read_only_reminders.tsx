import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { EventReminder } from '../../events/model/event_reminder.ts';
import { builtInEventReminderStoreKey } from '../../events/range/built_in_event_reminder_store.ts';
import { type ItemIdentity, isBuiltinDayItem } from '../../events/range/builtin_day_key.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { backgroundRingingKey } from './background_ringing.ts';

/** Lets the user change the reminders of a festival, a solar term, or an event of a subscription. */
export async function editOwnReminders(services: Services, item: ItemIdentity): Promise<void> {
  await (isBuiltinDayItem(item)
    ? editBuiltInDayReminders(services, item)
    : editSubscribedEventReminders(services, item));
}

/** These reminders belong to the whole series, and stay when the subscription is read again. */
async function editSubscribedEventReminders(services: Services, { id }: ItemIdentity): Promise<void> {
  const events = services.get(eventManagerKey);
  const toasts = services.get(toastCenterKey);
  const [seriesId = id] = id.split('__');
  const series = events.getEvent(seriesId);
  if (!series) {
    toasts.showToast('找不到订阅日程');
    return;
  }
  if (series.recurrence && seriesId !== id) toasts.showToast('将修改整个系列的提醒');
  const { reminders, allDay } = series;
  const chosen = await chooseReminders(services, {
    reminders: reminders ?? [],
    allDay,
  });
  if (!chosen) return;
  const isSaved = await storedOrTold(services, async () => {
    const change = { reminders: chosen, hasLocalReminderOverride: true };
    return (await events.saveEvent(seriesId, event => event.copyWith(change))) !== null;
  });
  if (isSaved) toasts.showSuccessToast('提醒已更新');
}

async function editBuiltInDayReminders(services: Services, item: ItemIdentity): Promise<void> {
  const store = services.get(builtInEventReminderStoreKey);
  const toasts = services.get(toastCenterKey);
  const chosen = await chooseReminders(services, {
    reminders: store.remindersFor(item),
    allDay: true,
  });
  if (!chosen) return;
  try {
    await store.save(item, chosen);
    // The service knows nothing of these reminders, and nobody else reaches a phone whose app is closed.
    const { ringsWhenClosed } = services.get(deviceKey).abilities;
    const updated = ringsWhenClosed
      ? '提醒已更新，将按每年实际日期通知'
      : '提醒已更新，打开Corvel日历时才会响';
    toasts.showSuccessToast(chosen.length > 0 ? updated : '提醒已关闭');
    if (chosen.length > 0) services.get(backgroundRingingKey).reminderSaved();
  } catch (error) {
    console.error('[BuiltInEventReminderStore]', error);
    toasts.showErrorToast('没有保存，请重试');
  }
}

/** Opens the form for reminders. It is fetched only here, as this file is part of the first page. */
async function chooseReminders(
  services: Services,
  current: { readonly reminders: readonly EventReminder[]; readonly allDay: boolean },
): Promise<readonly EventReminder[] | null> {
  const { showReminderChooser } = await import('../../form_parts/reminders/show_reminder_chooser.tsx');
  return showReminderChooser(services.get(presenterKey), current);
}
