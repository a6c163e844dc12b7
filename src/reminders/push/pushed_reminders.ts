import { syncDataTypeCodes } from '../../app_state/enumerations.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { parseInteger, textForm } from '../../base/text/stored_values.ts';
import type { Device } from '../../platform/device.ts';
import { appNotice } from '../../platform/pushed_reminder.ts';
import type { PlannedReminder } from '../../platform/reminders.ts';
import type { RemindedItem } from '../cloud/reminded_item.ts';
import type { NotificationManager } from '../plan/notification_manager.ts';
import { findReminderExtras, pushClientId } from './reminder_extras.ts';

interface PushedReminderNeeds {
  readonly device: Pick<Device, 'clock' | 'reminders'>;
  readonly notifications: Pick<NotificationManager, 'upcoming' | 'ownerId'>;
  /** Sees to it that these reminders neither ring nor show any more. */
  readonly close: (ids: readonly string[]) => void;
  readonly openItem: (id: string, feature: 'todo' | 'schedule' | 'other') => Promise<void>;
}

/** So far apart the same reminder may come on two ways. */
const nearby = 60_000;

/** Opens the item of a push that was pressed, and sees to it that it does not ring a second time. */
export class PushedReminders {
  constructor(private readonly needs: PushedReminderNeeds) {}

  open(message: JsonObject): void {
    const extras = findReminderExtras(message);
    if (!extras) return;
    const clientId = this.resolveSourceId(pushClientId(extras));
    if (clientId === appNotice) return;
    const id = [extras.event_id, extras.todo_id, clientId, extras.payload].map(textForm).find(Boolean);
    if (!id) return;
    this.silenceTwins(clientId ?? id, parseInteger(extras.trigger_time));
    const feature = textForm(extras.todo_id) ? 'todo' : textForm(extras.event_id) ? 'schedule' : 'other';
    this.needs.openItem(id, feature).catch(error => console.error('处理远端通知异常:', error));
  }

  /**
   * Silences the same reminder on this device. The later ones of the item go on: it may be told a day and ten minutes
   * before.
   */
  private silenceTwins(id: string, due: number | null): void {
    const { device, notifications } = this.needs;
    const isNear = ({ time }: PlannedReminder) => Math.abs(time - (due ?? device.clock.instant)) <= nearby;
    const planned = (notifications.upcoming ?? []).filter(({ item }) => item?.clientId === id);
    const told = device.reminders.told.value
      .map(({ reminder }) => reminder)
      .filter(reminder => [reminder.payload, notifications.ownerId(reminder).split('__')[0]].includes(id));
    const twins = [...planned, ...told].filter(isNear).map(({ id }) => id);
    if (twins.length > 0) this.needs.close(twins);
  }

  private resolveSourceId(id: string | null): string | null {
    if (!id?.startsWith('source:')) return id;
    const isMeant = ({ type, remoteId }: RemindedItem) =>
      id === `source:${syncDataTypeCodes[type]}:${remoteId}`;
    return (
      this.needs.notifications.upcoming?.find(({ item }) => item && isMeant(item))?.item?.clientId ?? null
    );
  }
}
