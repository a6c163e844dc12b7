import { syncDataTypeCodes } from '../../app_state/enumerations.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import type { OpenItemById } from '../../events/range/item_opener.ts';
import type { Device } from '../../platform/device.ts';
import type { PlannedReminder } from '../../platform/reminders.ts';
import type { RemindedItem } from '../cloud/reminded_item.ts';
import type { NotificationManager } from '../plan/notification_manager.ts';
import { findReminderExtras, pushClientId } from './reminder_extras.ts';

interface PushedReminderNeeds {
  readonly device: Pick<Device, 'clock' | 'reminders'>;
  readonly notifications: Pick<NotificationManager, 'upcoming' | 'ownerId'>;
  readonly openItemById: OpenItemById;
}

/** So far apart may the same reminder come on two ways. */
const nearby = 5 * 60_000;

/** What the service pushes does not ring a second time, and opens its item when it is pressed. */
export class PushedReminders {
  constructor(private readonly needs: PushedReminderNeeds) {}

  async take(message: JsonObject, isOpened: boolean): Promise<void> {
    const extras = findReminderExtras(message);
    if (!extras) return;
    const clientId = this.resolveSourceId(pushClientId(extras));
    // The user is waiting.
    const id = [extras.event_id, extras.todo_id, clientId, extras.payload].map(textForm).find(Boolean);
    if (isOpened && id) void this.needs.openItemById(id);
    if (clientId) await this.silenceTwins(clientId);
  }

  /** The later reminders of the item go on: it may be told a day and ten minutes before. */
  private async silenceTwins(clientId: string): Promise<void> {
    const { device, notifications } = this.needs;
    const isNear = ({ time }: PlannedReminder) => Math.abs(time - device.clock.instant) <= nearby;
    const planned = (notifications.upcoming ?? []).filter(({ item }) => item?.clientId === clientId);
    const told = device.reminders.told.value
      .map(({ reminder }) => reminder)
      .filter(reminder => notifications.ownerId(reminder).split('__')[0] === clientId);
    const twins = [...planned, ...told].filter(isNear).map(({ id }) => id);
    if (twins.length > 0) await device.reminders.settle(twins);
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
