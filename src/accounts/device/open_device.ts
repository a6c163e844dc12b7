/*
 * Each call builds a new client and a new sender for the device's calendars, sharing the given
 * services.
 */
import type { Services } from '../../app_state/services.ts';
import { DeviceSender } from './device_sender.ts';
import { SystemCalendarManager } from './system_calendar_manager.ts';

export function openDevice(services: Services) {
  return { client: new SystemCalendarManager(services), sender: new DeviceSender(services) };
}
