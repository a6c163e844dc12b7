import { ServiceKey, type Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { type AuditInstance, instanceKey } from './schedule_analysis.ts';

export interface DeviceOccurrence {
  readonly calendarId: string;
  /** Id of the event on the device. */
  readonly eventId: string;
  readonly start: DateTime;
  readonly end: DateTime;
}

/** The calendars of the device itself, provided where they can be reached. */
export interface DeviceEventDeleter {
  /** Deletes this day of a series; later ones stay. False when the device refuses. */
  deleteEventInstance(occurrence: DeviceOccurrence): Promise<boolean>;
}

export const deviceEventDeleterKey = new ServiceKey<DeviceEventDeleter>('deviceEventDeleter');

/** Deletes days on the device and gives those that are gone there. One that is refused does not hold up the others. */
export async function deleteOnDevice(
  services: Services,
  instances: readonly AuditInstance[],
): Promise<readonly AuditInstance[]> {
  const deleted: AuditInstance[] = [];
  for (const instance of instances) {
    try {
      const isDeleted = await services
        .find(deviceEventDeleterKey)
        ?.deleteEventInstance(occurrenceOf(instance));
      if (isDeleted) deleted.push(instance);
    } catch (error) {
      console.error(`Delete system calendar occurrence failed: ${instanceKey(instance)},`, error);
    }
  }
  return deleted;
}

function occurrenceOf({ event, entry }: AuditInstance): DeviceOccurrence {
  const { start, end, allDay } = entry;
  const leastEnd = allDay ? start.addDays(1) : start.add(microsPerMinute);
  return {
    calendarId: event.categoryId,
    eventId: event.remoteId,
    start,
    end: end?.isAfter(start) ? end : leastEnd,
  };
}
